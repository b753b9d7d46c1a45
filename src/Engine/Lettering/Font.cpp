/*
 * Finds and opens fonts by path, by family name among the system's files, or by a short list of
 * common families. FromSystem looks names up in a map that is filled once, and hands the path to
 * Load, which gives null when the file does not open. BuiltIn tries its families in order and ends
 * with the plain face, so it has a font to give on every machine.
 */
#include "Engine/Font.h"

#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <map>

#include "Engine/Lettering/FontFace.h"
#include "Engine/Log.h"

namespace Engine {
namespace {

// "Noto Color Emoji" and "NotoColorEmoji.ttf" both become "notocoloremoji".
std::string Simplified(std::string_view name) {
    std::string simple;
    // The casts matter: the functions of cctype are undefined for a negative char.
    for (char c : name)
        if (std::isalnum(static_cast<unsigned char>(c)))
            simple += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    return simple;
}

// Every font file of the system by the simplified name of its file.
const std::map<std::string, std::string>& SystemFonts() {
    // Folders are walked at the first call only, so fonts installed later are not seen.
    static const auto fonts = [] {
        namespace fs = std::filesystem;
        std::map<std::string, std::string> found;
        std::vector<std::string> folders = {"/usr/share/fonts", "/usr/local/share/fonts", "/system/fonts"};
        if (const char* home = std::getenv("HOME"))
            folders.push_back(std::string(home) + "/.local/share/fonts");
        for (const std::string& folder : folders) {
            // With an error code, a folder that does not exist ends its own loop instead of
            // throwing.
            std::error_code error;
            for (fs::recursive_directory_iterator
                     i(folder, fs::directory_options::skip_permission_denied, error),
                 end;
                 !error && i != end; i.increment(error)) {
                const std::string ending = i->path().extension().string();
                // When two files have the same simplified name, emplace keeps the first one found.
                if (ending == ".ttf" || ending == ".otf" || ending == ".ttc")
                    found.emplace(Simplified(i->path().stem().string()), i->path().string());
            }
        }
        return found;
    }();
    return fonts;
}

}  // namespace

FontPtr FontAccess::Make(std::unique_ptr<FontFace> face) {
    FontPtr font(new Font);
    font->impl_->face = std::move(face);
    return font;
}

Font::Font() : impl_(std::make_unique<Impl>()) {}
Font::~Font() = default;

std::shared_ptr<Font> Font::Load(const std::string& path) {
    auto face = FontFace::Open(path);
    if (!face) return nullptr;
    return FontAccess::Make(std::move(face));
}

std::shared_ptr<Font> Font::FromSystem(const std::string& family) {
    const std::string name = Simplified(family);
    // "Noto Sans" is sought as "notosansregular", "notosans" and "notosansbook"; a file that fails
    // to load lets the next one try.
    for (const char* style : {"regular", "", "book"})
        if (auto file = SystemFonts().find(name + style); file != SystemFonts().end())
            if (auto font = Load(file->second)) return font;
    return nullptr;
}

std::shared_ptr<Font> Font::BuiltIn() {
    static const FontPtr font = [] {
        for (const char* family : {"Inter", "Roboto", "DejaVu Sans", "Noto Sans", "Liberation Sans"})
            if (auto found = FromSystem(family)) return found;
        Log::Warning("[Text] no font on this machine: texts show as plain boxes");
        return FontAccess::Make(FontFace::Plain());
    }();
    return font;
}

float Font::LineHeight(int size) const {
    const FontFace& face = *impl_->face;
    // With an ascent of 0.97, a descent of 0.24 and no gap, size 20 gives 24.2.
    return (face.ascent + face.descent + face.gap) * float(size);
}

}  // namespace Engine
