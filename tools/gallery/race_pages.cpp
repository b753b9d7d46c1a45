// The maps of all race tracks.
#include "Apps/Race/RacePath.h"
#include "Game/Race/Tracks.h"
#include "pages.h"

using namespace Engine;

static void Maps(Ui& ui) {
    // Two maps share a row, so the number of tracks must be even: i + 1 is used without a check.
    for (int32_t i = 0; i < int32_t(Race::Tracks.size()); i += 2) {
        auto row = ui.Row(146, 8);
        for (int32_t track : {i, i + 1})
            U::LE(U::Sprite(row, RacePath::Map(track), {}, "Map", false), {.h = 146, .w = 195, .flexW = 0});
    }
}

std::span<const GalleryPage> RacePages() {
    // Static, because the returned span only points at this array.
    static constexpr GalleryPage pages[] = {{"Трассы", Maps}};
    return pages;
}
