// Font: one weight of one family. Characters that it lacks come from the fallbacks.
#pragma once
#include <memory>
#include <string>

namespace Engine {

class Font {
  public:
    static std::shared_ptr<Font> Load(const std::string& path);  // none when it is no font
    static std::shared_ptr<Font> FromSystem(const std::string& family);
    static std::shared_ptr<Font> BuiltIn();  // always there, if plain
    ~Font();

    float LineHeight(int size) const;

  private:
    friend struct FontAccess;  // the text engine's own view
    Font();
    struct Impl;
    std::unique_ptr<Impl> impl_;
};
using FontPtr = std::shared_ptr<Font>;

}  // namespace Engine
