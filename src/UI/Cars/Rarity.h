// Rarity: a few car models are rarer than all others. Their pictures have a glowing edge and a tag, and their
// pages tell where they came from.
#pragma once
#include <optional>
#include <string>

#include "Game/Cars/CarStory.h"
#include "UI/U.h"

class Ui;
struct Car;

namespace Rarity {

enum Kind { None, Limited, Gold };

int Of(int32_t model);  // index in the catalogue
Color ColorOf(int kind);
void Frame(ObjectArg holder, int kind, float h);  // h is the height of the picture

std::optional<CarStory> StoryOf(const Car& car);
void StoryCard(Ui& ui, const Car& car);                   // nothing for an ordinary car
std::string Date(double unix, std::string_view pattern);  // in Moscow, "" = not known

}  // namespace Rarity
