// Any picture that the game paints, as a PNG, for people who work on it.
#pragma once
#include <string>

// Kinds: art (a cached key), icon (a number), app (an AppId's name), wall (a number). "" = there is none.
std::string PaintedPicture(const std::string& kind, const std::string& key);
