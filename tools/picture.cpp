// picture KIND KEY FILE    saves a painted picture as PNG:  picture app Bank bank.png
// picture KIND FILE        all pictures of a kind on one sheet, in the order of their keys
// picture                  the kinds and their keys
#include <algorithm>
#include <cstdio>
#include <fstream>

#include "Core/PictureByName.h"

namespace {

int Save(const Painter& picture, const char* file) {
    std::ofstream out(file, std::ios::binary);
    out << Engine::Pictures::EncodePng(picture.ToPixels());
    if (out.flush()) return 0;
    std::fprintf(stderr, "%s cannot be written\n", file);
    return 1;
}

void List() {
    for (const std::string& kind : PictureKinds()) {
        std::printf("%s:", kind.c_str());
        for (const std::string& key : PictureKeys(kind)) std::printf(" %s", key.c_str());
        std::printf("\n");
    }
}

// Light pictures and dark ones both show on grey.
Painter Sheet(const std::string& kind) {
    std::vector<Painter> pictures;
    int32_t w = 0, h = 0;
    for (const std::string& key : PictureKeys(kind)) {
        pictures.push_back(PictureOf(kind, key)->Canvas());
        w = std::max(w, pictures.back().W + 8), h = std::max(h, pictures.back().H + 8);
    }
    auto columns = int32_t(std::ceil(std::sqrt(double(pictures.size()) * h / std::max(w, 1))));
    int32_t rows = (int32_t(pictures.size()) + columns - 1) / std::max(columns, 1);
    Painter sheet(columns * w, rows * h);
    sheet.Clear(Painter::Hex("#5A6068"));
    for (int32_t i = 0; i < int32_t(pictures.size()); i++) {
        const Painter& p = pictures[size_t(i)];
        int32_t left = i % columns * w + 4, bottom = (rows - 1 - i / columns) * h + 4;
        for (int32_t at = 0; at < int32_t(p.Px.size()); at++) {
            Engine::Color c = p.Px[size_t(at)];
            sheet.Blend(left + at % p.W + (bottom + at / p.W) * sheet.W, c, c.a);
        }
    }
    return sheet;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc == 3) return Save(Sheet(argv[1]), argv[2]);
    if (argc != 4) {
        List();
        return argc == 1 ? 0 : 2;
    }
    auto picture = PictureOf(argv[1], argv[2]);
    if (picture) return Save(picture->Canvas(), argv[3]);
    std::fprintf(stderr, "no picture %s %s\n", argv[1], argv[2]);
    return 1;
}
