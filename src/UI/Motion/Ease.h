// Ease: how a movement from 0 to 1 spends its time. Nothing is clamped; overshooting is part of OutBack.
#pragma once

namespace Ease {

inline float OutCubic(float t) {
    float u = 1 - t;
    return 1 - u * u * u;
}
inline float OutQuint(float t) {
    float u = 1 - t;
    return 1 - u * u * u * u * u;
}
inline float InOut(float t) {
    float u = 2 - 2 * t;
    return t < 0.5f ? 4 * t * t * t : 1 - u * u * u / 2;
}
inline float OutBack(float t, float overshoot) {
    float u = t - 1;
    return 1 + (overshoot + 1) * u * u * u + overshoot * u * u;
}

}  // namespace Ease
