// What a driven player's frames cost, in time and memory.
#include "base/memory.h"
#include "tools/drive/player.h"

#include <algorithm>
#include <cstdio>
#include <span>

namespace {

// Works on its own copy, since sorting changes the order; both callers move their lists in. An
// empty list gives 0 for all four figures.
Json spread(std::vector<float> values) {
    Json out = Json::object();
    std::sort(values.begin(), values.end());
    // The share becomes an index into the sorted values, cut down to a whole one: of 200 values,
    // 0.99 * 199 = 197.01 reads index 197, and share 1 reads the last. Emptiness is tested first
    // because size() - 1 would wrap round to a huge number.
    auto at = [&](double share) {
        return values.empty()
            ? 0.0
            : round_half_away(values[static_cast<size_t>(share * static_cast<double>(values.size() - 1))] * 100.0) / 100.0;
    };
    // The browser's clock is coarse: there only the mean tells short times apart.
    double sum = 0;
    for (const float value : values) sum += value;
    // Keeps three decimals where the other figures keep two.
    out.set("mean",
            values.empty() ? 0.0 : static_cast<double>(round_half_away(sum * 1000.0 / static_cast<double>(values.size()))) / 1000.0);
    out.set("median", at(0.5));
    out.set("p99", at(0.99));
    out.set("max", at(1));
    return out;
}

}  // namespace

// Empties the record at the end, so each call tells of the frames since the call before.
// tell_costs() reads the same record but leaves it alone.
std::string DrivenPlayer::costs() {
    const std::pair<const char*, float Cost::*> rows[] = {
        {"frame", &Cost::frame_ms}, {"work", &Cost::work_ms}, {"drawing", &Cost::draw_work_ms}, {"all cores", &Cost::cores_ms}};
    double sum_ms = 0;
    for (const Cost& cost : _costs) sum_ms += cost.frame_ms;
    char head[100];
    std::snprintf(head, sizeof head, "%zu frames in %.1f s, ms (median, 99 of 100, longest):", _costs.size(), sum_ms / 1000);
    std::string out = head;
    for (const auto& [name, value] : rows) {
        std::vector<float> all;
        for (const Cost& cost : _costs) all.push_back(cost.*value);
        const Json s = spread(std::move(all));
        char text[100];
        std::snprintf(text, sizeof text, "  %s %.1f %.1f %.1f", name, s["median"].number(), s["p99"].number(), s["max"].number());
        out += text;
    }
    _costs.clear();
    return out + "  memory " + std::to_string(memory_mb()) + " MB";
}

void DrivenPlayer::tell_costs(Json& out) const {
    std::vector<float> frames, works, plans;
    double sum_ms = 0;
    // The smaller of the two counts is needed: last() with more than the span holds is undefined.
    const auto last = std::span<const Cost>(_costs).last(std::min(_costs.size(), LAST_COSTS));
    for (const Cost& cost : last) {
        frames.push_back(cost.frame_ms);
        works.push_back(cost.work_ms);
        plans.push_back(cost.plan_ms);
        // Feeds the rate below: 120 frames in 2000 ms give 1e5 * 120 / 2000 = 6000, and a
        // hundredth of that is 60 a second.
        sum_ms += cost.frame_ms;
    }
    // Frames that nobody drew say nothing about those.
    out.set("fps", _settings.draw && sum_ms > 0 ? Json(round_half_away(1e5 * static_cast<double>(last.size()) / sum_ms) / 100.0) : Json());
    out.set("frame_ms", _settings.draw ? spread(std::move(frames)) : Json());
    out.set("work_ms", spread(std::move(works)));
    out.set("plan_ms", spread(std::move(plans)));
    out.set("memory_mb", memory_mb());
    const RenderFigures& figures = _client->renderer().figures();
    out.set("draw_calls", figures.draw_calls);
    out.set("triangles", figures.triangles + figures.shadow_triangles);
}
