// Pages: what the gallery shows. A page builds itself in the theme of its builder.
#pragma once
#include <span>

#include "UI/Ui.h"

struct GalleryPage {
    const char* title;
    void (*build)(Ui&);
    void (*visit)(const Theme&) = nullptr;  // what a visitor does before the picture is taken
};

std::span<const GalleryPage> DashboardPages();
std::span<const GalleryPage> MetalPages();  // of the metal skin's own widgets, the same in every theme
std::span<const GalleryPage> ItemPages();   // of the inventory, the same in every theme
std::span<const GalleryPage> RacePages();   // of the tracks, the same in every theme
