// RadioPlayer: the phone's radio, whichever app is open. It remembers the station over a restart, tries a
// station's other streams when one fails, and falls silent beside voices.
//
//     RadioPlayer::Toggle(station);
//     if (RadioPlayer::State == RadioPlayer::St::Playing) …
//
// The app is Apps/Radio. The player's own music (MyMusic.h) and the radio never play together.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Net/Wire/WireRadio.h"

namespace RadioPlayer {

enum class St { Off, Connecting, Playing, Failed };
inline St State = St::Off;
inline std::optional<NRadioStation> Current;  // also the last one, while it is off
inline std::string Note;                      // what the player is told of a stream that fails

const std::vector<NRadioStation>& Stations();  // the built-in ones until the server has sent its own
void LoadList(bool force = false);
const NRadioStation* Find(const std::string& id);
void Play(const NRadioStation& station);
void Toggle(const NRadioStation& station);
void Stop();
bool Muted();  // it plays, but a voice is heard instead

void Install();

}  // namespace RadioPlayer
