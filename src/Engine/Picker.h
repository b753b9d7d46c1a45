// Picker: lets the player choose a picture or music files of the device.
// It works through files that the caller polls: a picture is written to path, then path + ".done" or
// path + ".cancel" appears (".done" without a picture: it could not be read); music gives "list.txt" (path, tab,
// name) in the folder, then "done" or "cancel".
#pragma once
#include <string>

namespace Engine::Picker {

// Both answer false, and write nothing, where no file chooser can be shown.
bool Picture(const std::string& path);
bool Music(const std::string& folder);
void Offer(std::string file);  // the next choice, made by a script instead of a person

}  // namespace Engine::Picker
