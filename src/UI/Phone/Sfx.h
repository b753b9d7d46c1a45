// Sfx: the five short sounds of the interface. They are synthesised once and silent while the player has
// switched sound off.
#pragma once
#include <string>
#include <vector>

#include "Engine/Audio.h"
#include "Engine/Object.h"

namespace Sfx {

bool On();  // whether the player wants to hear the phone at all

void Init(Engine::ObjectArg host);  // makes the clips and puts their player on the host

void Click();
void Cash();
void Notify();
void Win();  // vibrates too, when the player wants it
void Error();

void Play(const Engine::ClipPtr& clip, float volume);
// All notes at once, or one after another. Each fades by e^(-decay × seconds).
Engine::ClipPtr Tone(const std::string& name, const std::vector<float>& notes, float seconds, float amplitude,
                     float decay, bool sequence);

}  // namespace Sfx
