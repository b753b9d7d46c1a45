// The studio's film: a car wakes up in the dark, and its light becomes the studio's name.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Engine/Texture.h"

namespace Film {

constexpr int Width = 1080, Height = 608;  // pixels; black at the edges, so that it suits every screen
constexpr int FramesPerSecond = 30, SoundRate = 48000;
constexpr float Seconds = 2.9f;

// When what happens, for the pictures and the sound alike.
constexpr float FirstFlash = 0.25f, LampsOn = 0.45f, HighBeam = 1.15f, Peak = 1.45f, NameStands = 2.05f;

// 0 before `from`, 1 after `to`, and a soft way between.
inline float Ramp(float t, float from, float to) {
    float x = Engine::Clamp01((t - from) / (to - from));
    return x * x * (3 - 2 * x);
}

using Line = std::vector<Engine::Vec2>;
float Distance(const std::vector<Line>& lines, Engine::Vec2 point);  // to the nearest of them

// The car seen from the front, 580 wide; between its lamps lies the origin.
struct CarFront {
    std::vector<Line> lamps, outline;
    CarFront();
};

class Scene {
  public:
    Scene();
    Engine::Pixels Paint(float t) const;

  private:
    // What a lamp or a line gives to every pixel: itself, and the air around it.
    struct Light {
        std::vector<float> core, halo;
    };
    struct Moment;
    Engine::Color Lit(const Moment& now, int column, int row) const;
    Light lamps_, outline_, name_;
};

Engine::Pixels PaintLogo();  // the same car as the game's emblem

std::vector<float> PlaySound();  // left and right in turn

// Writes a WebM file: all pictures in their order, then the sound.
class Writer {
  public:
    explicit Writer(const std::string& file);  // throws what went wrong, as all here
    ~Writer();
    void Add(const Engine::Pixels& picture);
    void Finish(const std::vector<float>& sound);

  private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Film
