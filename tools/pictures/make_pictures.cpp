// make_pictures FOLDER    writes all that pictures.h has, vehicles in all colours, and the plans of cities
#include <atomic>
#include <cstdio>
#include <functional>
#include <thread>

#include "Core/CustomArt.h"
#include "Core/Walls.h"
#include "Engine/Files.h"
#include "Game/Cars/PhotoKey.h"
#include "Game/Cases/LootCase.h"
#include "Game/Map/City.h"
#include "Game/Map/CityPicture.h"
#include "Game/Tables/Data.h"
#include "pictures.h"

namespace {

using Engine::Color;

// This holds only while Limousine is the last body and they are numbered from 0 without gaps; a
// body added after it would get no pictures.
constexpr int32_t Bodies = int32_t(Art::CarLook::Limousine) + 1;

// The picture is taken by value because the grain changes its pixels. `transparent` also picks the
// format, as JPEG can't keep alpha.
void Save(const std::string& file, Painter picture, bool transparent = false) {
    constexpr int quality = 94;                  // less shows steps in the dark
    if (!transparent) picture.Noise(0.012f, 7);  // and so would none of this
    Engine::Pixels pixels = picture.ToPixels();
    std::string path = file + (transparent ? ".png" : ".jpg");
    if (Engine::Files::Write(path, transparent ? Engine::Pictures::EncodePng(pixels)
                                               : Engine::Pictures::EncodeJpeg(pixels, quality)))
        return;
    std::fprintf(stderr, "%s cannot be written\n", path.c_str());
    // One failed write ends the whole run, with the jobs of the other threads.
    std::exit(1);
}

void SaveWall(const std::string& file, float aspect, Painter (*paint)(int32_t w, int32_t h)) {
    constexpr int32_t height = 2400;
    // The height is fixed and the width follows from it: an aspect of 0.5 gives 1200 by 2400.
    Save(file, paint(int32_t(std::nearbyint(float(height) * aspect)), height));
}

// What a picture shows is fixed light and a share of the paint: black and white give all other colours.
void SaveColours(const std::string& file, const std::function<Painter(Color paint)>& picture,
                 bool transparent) {
    // Two paintings are enough for all colours, as long as each channel of the picture grows
    // evenly with the same channel of the paint. A pixel of 0.1 in black and 0.7 in white becomes
    // 0.1 + 0.6 * 0.5 = 0.4 for a paint of 0.5. Alpha is taken from the black one, so the outline
    // must not depend on the paint.
    Painter black = picture(Engine::Black), white = picture(Engine::White);
    for (size_t i = 0; i < Art::CarColorHex.size(); i++) {
        Color paint = Art::H(Art::CarColorHex[i]);
        Painter colored = black;
        for (size_t at = 0; at < colored.Px.size(); at++) {
            Color &c = colored.Px[at], full = white.Px[at];
            c = {c.r + (full.r - c.r) * paint.r, c.g + (full.g - c.g) * paint.g,
                 c.b + (full.b - c.b) * paint.b, c.a};
        }
        // The number in the name is the place in CarColorHex: a new order there changes which
        // colour each file shows.
        Save(file + std::to_string(i), std::move(colored), transparent);
    }
}

void RunAll(const std::vector<std::function<void()>>& jobs) {
    std::atomic<size_t> next = 0;
    auto work = [&] {
        // The counter is read and raised in one step, so no two threads get the same job. Jobs run
        // side by side in no fixed order and must not rely on one another.
        for (size_t i; (i = next++) < jobs.size();) jobs[i]();
    };
    // Declared after the counter and `work`, so it is destroyed first: the threads are joined
    // there, while what they refer to still exists. RunAll thus returns only when they are done.
    std::vector<std::jthread> threads;
    for (unsigned i = 0; i < std::thread::hardware_concurrency(); i++) threads.emplace_back(work);
}

}  // namespace

int main(int count, char** values) {
    if (count != 2) return 2;
    std::string folder = values[1], brand = folder + "/VendaroBrand/", cars = folder + "/VendaroCars/",
                bodies = folder + "/VendaroBodies/", maps = folder + "/VendaroMaps/",
                frames = folder + "/VendaroFrames/", loops = folder + "/VendaroGif/";
    // The folders come before any job, since the jobs write into them in whatever order they run.
    for (const std::string& each : {brand, cars, bodies, maps, frames, loops})
        Engine::Files::MakeFolder(each);
    std::vector<std::function<void()>> jobs{
        [=] { SaveWall(brand + "home_wall", Art::ImageWallAspect, PaintEvening); },
        [=] { SaveWall(brand + "wall_waves", Art::WavesAspect, PaintWaves); },
        [=] { Save(brand + "app_Sto", PaintServiceIcon(), true); },
        [=] { Save(brand + "app_Cases", PaintCasesIcon(), true); },
        [=] { Save(brand + "case_qel26", PaintCase(), true); },
        [=] {
            for (auto& [name, face] : PaintMentor()) Save(brand + name, face, true);
        },
        [=] {
            for (auto& [name, tile] : PaintStreet()) Save(brand + name, tile, true);
        },
        [=] { Save(brand + "vip_card", PaintVipCard(), true); },
        [=] {
            for (auto& [name, frame] : PaintFrames()) Save(frames + name, frame, true);
        },
        [=] {
            for (auto& [id, sheet] : PaintLoops()) Save(loops + id, sheet);
        }};
    // The jobs run after these loops have ended, so each keeps its own copy of the counter and of
    // the folder.
    for (int32_t depot = 0; depot < int32_t(Data::Depots().size()); depot++)
        jobs.push_back([=] { Save(cars + "d" + std::to_string(depot) + "_0", PaintDepot(depot)); });
    for (size_t prize = 0; prize < LootCase::Table().size(); prize++)
        jobs.push_back([=] {
            const auto name = LootCase::Name(LootCase::Table()[prize].model);
            Save(cars + CarPhotos::KeyOf(name), PaintPrize(prize, 800, 568));
        });
    for (int32_t body = 0; body < Bodies; body++)
        jobs.push_back([=] {
            // Cars keep a clear background and become PNG files; the studio pictures below are
            // opaque and become JPEG.
            SaveColours(
                cars + "car" + std::to_string(body) + "_",
                [=](Color paint) { return PaintVehicle(body, paint, 896, 504); }, true);
        });
    for (int32_t style = 0; style < int32_t(CustomArt::Styles.size()); style++)
        jobs.push_back([=] {
            SaveColours(
                bodies + "b" + std::to_string(style) + "_",
                [=](Color paint) { return PaintInStudio(style, paint, 960, 540); }, false);
        });
    for (int32_t variant = 0; variant < MapView::CityPlans; variant++)
        jobs.push_back([=] {
            Painter city(1600, 1360);
            MapView::PaintCity(city, variant);
            Save(maps + "city_" + std::to_string(variant), std::move(city));
        });
    RunAll(jobs);
}
