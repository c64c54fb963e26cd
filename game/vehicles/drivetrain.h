// Five forward gears, each a fifth of the top speed, and how fast the engine turns. An upshift takes the power away for a
// breath.
#pragma once

#include "base/math.h"

struct Drivetrain {
    static constexpr int GEARS = 5;
    static constexpr float SHIFT_S = 0.22f;

    int gear = 1;                        // 0: reverse
    float rpm = 0.12f;                   // 0..1
    float shift_left = 0;                // seconds without power
    float since_up = 10, stay_left = 0;  // uphill a gear that was too high is not tried again at once

    // speed: m/s ahead; throttle 0..1.
    void turn(float speed, float throttle, float top, float delta_s) {
        const auto toward = [&](float target, float rate) { rpm = lerp(rpm, target, std::min(rate * delta_s, 1.0f)); };
        shift_left = std::max(shift_left - delta_s, 0.0f);
        stay_left = std::max(stay_left - delta_s, 0.0f);
        since_up += delta_s;
        if (speed < -0.5f) {
            gear = 0;
            return toward(clamp(0.25f - speed / (0.4f * top), 0.0f, 0.9f), 6);
        }
        const float pace = std::fabs(speed), span = top / GEARS;
        const int fitting = clamp(static_cast<int>(pace / span) + 1, 1, GEARS);
        if (gear == 0) {
            gear = fitting;
        } else if (fitting > gear && stay_left == 0) {
            gear = fitting;
            shift_left = SHIFT_S;
            since_up = 0;
        } else if (fitting < gear && pace < span * (static_cast<float>(gear) - 1.15f)) {
            gear = fitting;
            if (throttle > 0.05f && since_up < 1) stay_left = 2;
        }
        const float in_gear = clamp(pace / span - static_cast<float>(gear - 1), 0.0f, 1.0f);
        const float target = shift_left > 0 ? 0.35f : throttle > 0.05f ? 0.28f + 0.67f * in_gear : 0.12f + 0.33f * in_gear;
        toward(target, throttle > 0.05f ? 9 : 4);
    }
};
