/*
 * Keeps place, tint, hidden flag and row number of each instance in lists of equal length. Changes
 * to a single instance are stored first and then go through place_row(), which makes the row in
 * the draw world if need be and sends its matrix, tint and visibility. Without a draw world the
 * lists just wait until place_rows() is called. A row number of -1 means that there is none.
 */
#include "engine/render/instance_store.h"

#include "engine/render/draw_world.h"

InstanceStore::InstanceStore(MeshPtr mesh, std::vector<MeshPtr> coarser, std::string name)
    : Drawn3D(std::move(name)), _mesh(std::move(mesh)), _coarser(std::move(coarser)) {}

void InstanceStore::set_material(const Material& material) {
    // A row takes its material when it is made, so this is reported as a change of rows and not of
    // places.
    _material = share_material(material);
    rows_changed();
}

void InstanceStore::set_settings(const DrawSettings& settings) {
    _settings = settings;
    rows_changed();
}

void InstanceStore::set_count(int count) {
    count = std::max(count, 0);
    while (static_cast<int>(_rows.size()) > count) {
        if (_draw && _rows.back() >= 0) _draw->remove_row(_rows.back());
        _rows.pop_back();
    }
    _places.resize(count);
    _tints.resize(count, pack_tint({}));
    _hidden.resize(count);
    // The row list still has its old length here and so tells which instances are new: going from
    // 3 to 5 places 3 and 4.
    for (int i = static_cast<int>(_rows.size()); i < count; ++i) {
        _rows.push_back(-1);
        place_row(i);
    }
}

int InstanceStore::add_place(const Transform& t, const Color& tint) {
    _places.push_back(t);
    _tints.push_back(pack_tint(tint));
    _hidden.push_back(false);
    _rows.push_back(-1);
    // All four lists must have grown by now, since count() reads the places and place_row() the
    // others.
    place_row(count() - 1);
    return count() - 1;
}

void InstanceStore::expect(int count) {
    _places.reserve(count);
    _tints.reserve(count);
    _rows.reserve(count);
}

void InstanceStore::set_place(int index, const Transform& t) {
    if (index < 0 || index >= count() || !finite(t.position)) return;
    _places[index] = t;
    place_row(index);
}

void InstanceStore::set_tint(int index, const Color& tint) {
    if (index < 0 || index >= count()) return;
    _tints[index] = pack_tint(tint);
    place_row(index);
}

void InstanceStore::show(int index, bool on) {
    if (index < 0 || index >= count()) return;
    _hidden[index] = !on;
    place_row(index);
}

void InstanceStore::place_row(int index) {
    if (!_draw || !_mesh || _mesh->indices.empty()) return;
    if (_rows[index] < 0) _rows[index] = _draw->add_row({_mesh, _coarser, _material, {}, false}, _settings);
    // A hidden instance keeps its row and is merely placed as not visible.
    _draw->place_row(_rows[index], world_matrix() * _places[index].matrix(), _tints[index], shown() && !_hidden[index]);
}

void InstanceStore::make_rows() {}  // place_row makes them as needed

void InstanceStore::drop_rows() {
    for (int& row : _rows)
        if (row >= 0) _draw->remove_row(std::exchange(row, -1));
}

void InstanceStore::place_rows() {
    for (int i = 0; i < count(); ++i) place_row(i);
}
