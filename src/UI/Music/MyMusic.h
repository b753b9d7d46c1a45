// MyMusic: the player's own tracks. They are copied into the game's folder and play on in every app; voices make
// them quieter, the radio takes their place.
//
//     MyMusic::Play(0);
//     MyMusic::Pick([] { Phone::I->RefreshNow(); });  // lets him choose files of the device
//
// The app is Apps/MyMusic.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Engine/Audio.h"
#include "Engine/Json.h"

struct MTrack {
    int64_t id = 0;
    std::string title, file;
    float len = 0;  // seconds; 0 until it was opened once
    double added = 0;
    FIELDS(id, title, file, len, added)
};

namespace MyMusic {

inline int32_t Current = -1;  // the selected track, -1 = none
inline bool Paused = false, Loading = false, Shuffle = false;
inline bool Busy = false;   // files are being chosen or copied
inline int32_t Repeat = 0;  // 0 no, 1 the whole list, 2 the track

const std::vector<MTrack>& Tracks();
const MTrack* Now();
bool Playing();
bool Sounds();      // and something is heard
double Position();  // seconds
double Length();

void Play(int32_t index);
void Toggle();
void Next(bool byItself = false);
void Prev();
void Seek(float share);
void Stop();

void Remove(int64_t id);
void Pick(std::function<void()> done);

void Install();
void Forget();  // reads the library anew, as the next start does

}  // namespace MyMusic
