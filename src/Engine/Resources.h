// Resources: what is shipped with the game, by path without extension: "VendaroAudio/ban_music".
// A missing one is none, never an error; misses are remembered, so asking again costs nothing.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {
class AudioClip;
class Font;
class Texture;
}  // namespace Engine

namespace Engine::Resources {

std::shared_ptr<Texture> Picture(std::string_view path);     // png, jpg
std::optional<std::string> TextFile(std::string_view path);  // txt, json, bytes
std::shared_ptr<AudioClip> Sound(std::string_view path);     // ogg, wav; takes a moment: ask on a worker
std::shared_ptr<Font> FontFile(std::string_view path);  // ttf, otf; the system's own fonts of that name too
std::string PicturePath(std::string_view path);         // its file; "" when missing
std::string VideoPath(std::string_view path);           // mp4, webm; "" when missing

// Only this one from now on; "" = as at first: the folders assets/ beside the program and above it, where the
// nearest holds what the build made.
void SetFolder(const std::string& folder);

}  // namespace Engine::Resources
