// NuiAndroidHost: pages in the phone's web view. That belongs to the game's Java class com.tillbrook.nui.NuiJs, which is
// spoken to by one channel of short texts: a command, a line break, and what belongs to it. The view reads its pages from
// files, so they are copied out of the packaged data into the player's folder, once for each version of the game.
#pragma once

#include "game/overlay/nui_host.h"

// The Java class. Both calls may come before it has finished booting.
class NuiJs {
public:
    virtual ~NuiJs() = default;
    virtual void boot() = 0;                                       // on the phone's UI thread
    virtual std::string go(const std::string& message) = 0;        // here and now, with its answer
    virtual void go_on_ui_thread(const std::string& message) = 0;  // soon, without one
};

class NuiAndroidHost : public NuiHost {
public:
    // `version`: of the game, since a newer one brings newer pages.
    NuiAndroidHost(std::unique_ptr<NuiJs> view, std::string version);
    ~NuiAndroidHost() override;

    bool open(const Page& page) override;
    bool waits_for_pages() const override { return true; }
    void tell(const std::string& json) override;
    void hide(bool pointer_back) override;
    std::string take() override;

private:
    bool booted();
    bool load(const Page& page);
    void unpack();
    void show(const std::string& command, const std::string& with = "");

    std::unique_ptr<NuiJs> _view;
    std::string _version, _loaded;  // the page that the view holds
    bool _booted = false, _unpacked = false, _waits = false, _visible = false;
};
