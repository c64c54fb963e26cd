// WorldMapView: the whole valley, north up, as its recipe has drawn it, and oneself in it. M opens and closes it; it is
// moved by dragging.
#pragma once

#include "engine/resources/load.h"
#include "game/ui_kit/game_window.h"

#include <array>

class MapMarker;
class PinThreads;
class ValleyPicture;

class WorldMapView : public GameWindow {
public:
    WorldMapView();

private:
    void build(ColumnBox& body) override;
    void on_open() override;
    void on_close() override;
    Task follow();
    Panel* add_pin(ImagePtr icon);
    void show_now();
    void show_pins(std::vector<Rect>& taken);  // adds where something stands now
    void show_names(std::vector<Rect>& taken);
    Vec2 on_area(Vec2 point) const;
    bool drag(const PointerEvent& event);
    float metres_a_unit() const;
    Vec2 nearest_middle() const;

    Loading<Image> _drawn;
    Control* _area = nullptr;
    ValleyPicture* _picture = nullptr;
    PinThreads* _threads = nullptr;
    MapMarker* _marker = nullptr;
    Panel *_task = nullptr, *_home = nullptr, *_vehicle = nullptr;
    std::array<Panel*, 2> _machines{};  // a tractor and a harvester left standing
    Label* _place = nullptr;
    std::vector<Label*> _names;  // in the order of the places
    Vec2 _middle{0};             // what the middle of the map shows
    bool _held = false;
};
