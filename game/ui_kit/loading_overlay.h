// LoadingOverlay: the full-screen picture while the game loads: logo in a glass that fills, message, percentage, and
// how a download fares. Its owner feeds it; what is shown eases toward that. Hidden until show_loading(); whoever
// made it hides it with set_shown(false) or frees it.
#pragma once

#include "engine/gui/containers.h"
#include "engine/gui/shapes.h"
#include "engine/gui/text_controls.h"

class LoadingOverlay : public Control {
public:
    explicit LoadingOverlay(std::string name = "LoadingOverlay");

    void show_loading(Text message = "ui.loading.farm");
    void set_message(Text message);
    void bump_target(float percent);  // never lowers it
    void set_progress(float percent);
    void set_download_progress(int64_t loaded, int64_t total);
    void set_download_stats(int64_t loaded, int64_t total);
    void pause_download_speed();
    void clear_download_stats();
    void complete();

    float shown_percent() const { return _value; }
    float target_percent() const { return _target; }
    std::string download_text() const;  // "3 MB / 50 MB  ·  1 MB/s  ·  38s left", "" without a download

private:
    void frame(float delta_s) override;
    void draw_values();

    Picture* _bubble;
    Label *_message, *_percent, *_stats;
    Text _msg_base;
    float _target = 0, _value = 0, _t = 0;
    int64_t _dl_loaded = 0, _dl_total = 0, _dl_last_loaded = 0;
    double _dl_speed = 0, _dl_last_t = 0;  // bytes a second, seconds; 0: not known
    int _dots = -1;
};

std::string byte_text(int64_t bytes);        // "1023 B", "1 KB", "12 MB"
std::string time_left_text(double seconds);  // "1h 2m", "2m 5s", "38s"
