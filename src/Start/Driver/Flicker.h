// Flicker: finds frames that hurt the eye. In a movement much of the screen changes a little with each frame; what
// jumps changes much in one frame alone, and what blinks is back as it was with the next.
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "Engine/Texture.h"

class Driver;

class Flicker {
  public:
    // The next picture of the screen. Tells of the frame before it, "" = all was well there.
    std::string Add(const Engine::Pixels& screen);

    static void Watch(Driver& driver, double seconds);  // prints what Add finds in every frame

  private:
    std::deque<std::vector<uint8_t>> frames_;  // the last four, as brightness of small squares
};
