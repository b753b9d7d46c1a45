// PhotoSource: finds photos of cars and houses in an encyclopedia and its media library.
//
// Their addresses are settings: "photos_ru" and "photos_en" for the encyclopedia in both languages,
// "photos_media" for the library. Without them there are no photos. Plain http is only used where a setting
// itself says so.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "Engine/Http.h"
#include "Engine/Task.h"
#include "Game/Tables/Data.h"

namespace PhotoSource {

using Addresses = std::shared_ptr<std::vector<std::string>>;

bool Ready();                               // an address is set
void SetAddresses(const std::string& all);  // "RU,EN,MEDIA", or one address that serves all three

// Adds addresses of pictures, `width` pixels wide, until there are `want`. `spec` names pages and files:
// "VAZ-2106|ru:ВАЗ-2106|File:GAZ-3110.jpg", or is a search text after a "?". `search` is what to look for
// when they show nothing.
Engine::Task Resolve(std::string spec, std::string search, int width, size_t want, Addresses found);
std::string SearchFor(const CarModel& model);

// Null when the address is not allowed; an answer of more bytes is an error.
Engine::Http::CallPtr Send(const std::string& url, double timeout, size_t limit = 20 << 20);
bool BadName(const std::string& picture);  // a logo, a map, an interior: no photo to show a car by

}  // namespace PhotoSource
