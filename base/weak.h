// Weak<T>: a handle to an object that may be destroyed at any time. Main thread only.
// A class takes part by deriving from Tracked.
#pragma once

#include <cstdint>
#include <utility>

class Tracked;

struct WeakBlock {
    Tracked* object;
    uint32_t holders;
};

class Tracked {
public:
    Tracked() = default;
    Tracked(const Tracked&) {}
    Tracked& operator=(const Tracked&) { return *this; }

    WeakBlock* weak_block() const {
        if (!_block) _block = new WeakBlock{const_cast<Tracked*>(this), 1};
        return _block;
    }

protected:
    ~Tracked() { forget_handles(); }

    // All handles answer "gone" from now on. Called early by whoever dies in steps.
    void forget_handles() {
        if (!_block) return;
        _block->object = nullptr;
        if (--_block->holders == 0) delete _block;
        _block = nullptr;
    }

private:
    mutable WeakBlock* _block = nullptr;
};

template <class T> class Weak {
public:
    Weak() = default;
    Weak(std::nullptr_t) {}
    Weak(T* object) : _block(object ? static_cast<const Tracked*>(object)->weak_block() : nullptr) { hold(); }
    Weak(const Weak& o) : _block(o._block) { hold(); }
    Weak(Weak&& o) noexcept : _block(std::exchange(o._block, nullptr)) {}
    ~Weak() { drop(); }
    Weak& operator=(Weak o) noexcept {
        std::swap(_block, o._block);
        return *this;
    }

    T* get() const { return _block && _block->object ? static_cast<T*>(_block->object) : nullptr; }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const T* other) const { return get() == other; }

private:
    void hold() {
        if (_block) ++_block->holders;
    }
    void drop() {
        if (_block && --_block->holders == 0) delete _block;
        _block = nullptr;
    }
    WeakBlock* _block = nullptr;
};
