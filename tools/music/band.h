// Band: plays notes into a loop. What rings past the end of the loop goes on at its beginning.
#pragma once
#include <string_view>
#include <vector>

#include "Engine/Random.h"

constexpr int SoundRate = 48000;
using Sound = std::vector<float>;  // left and right in turn

// How an instrument sounds.
struct Voice {
    float loud = 0.1f;
    float attack = 0.01f, release = 0.1f;  // seconds
    float fade = 0;                        // a held note grows quieter by e^(-fade × seconds)
    int players = 1;                       // a hair out of tune, spread from left to right
    float filter = 0;                      // Hz up to which a sawtooth is let through; 0 = a pure tone
    float opening = 0;                     // how many times higher the filter stands when a note begins
    float bell = 0;                        // overtones of metal in a pure tone
    float hall = 0.3f;                     // how much of it comes back from the walls
};

class Band {
  public:
    Band(double beatsPerMinute, int beats);

    // Notes one after another, with their lengths: "A4 C5:2 -:0.5 E5:1.5". A beat when nothing is said; "-"
    // is a rest. Returns the beat after the last one.
    double Play(const Voice& voice, double beat, std::string_view notes);
    void Together(const Voice& voice, double beat, double beats, std::string_view notes);
    void Kick(double beat, float loud = 1);
    void Snare(double beat, float loud = 1);
    void Hat(double beat, float loud = 1);

    Sound Finish(float loud);  // with the hall; its peaks stand at nine tenths of this

  private:
    struct Stereo {
        float left = 0, right = 0;
    };
    void Note(const Voice& voice, double beat, double beats, double hz);
    void Add(double seconds, size_t sample, Stereo sound, float hall);

    double beat_;  // seconds
    std::vector<Stereo> near_, far_;
    Engine::Random random_{5};
};
