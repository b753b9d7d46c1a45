// make_intro FOLDER    writes lv_intro.webm and logo.png
#include <cstdio>
#include <exception>

#include "Engine/Files.h"
#include "film.h"

// The try covers the whole body: wrong usage gives 2, any failure 1, success 0.
int main(int count, char** values) try {
    if (count != 2) return 2;
    const std::string folder = values[1], unfinished = folder + "/lv_intro.part";
    Engine::Files::MakeFolder(folder);
    {
        // This block ends the writer's life before its file is renamed. The film gets its final
        // name only after it and the logo are written.
        Film::Writer film(unfinished);
        Film::Scene scene;
        // 2.9 seconds make 87 pictures, numbered 0 to 86.
        for (int i = 0; i < int(Film::Seconds * Film::FramesPerSecond); i++)
            film.Add(scene.Paint(float(i) / Film::FramesPerSecond));
        film.Finish(Film::PlaySound());
    }
    const bool written =
        Engine::Files::Write(folder + "/logo.png", Engine::Pictures::EncodePng(Film::PaintLogo()));
    return written && Engine::Files::Rename(unfinished, folder + "/lv_intro.webm") ? 0 : 1;
} catch (const std::exception& e) {
    std::fprintf(stderr, "The intro cannot be made: %s\n", e.what());
    return 1;
}
