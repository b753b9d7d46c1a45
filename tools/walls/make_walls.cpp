// make_walls FOLDER    writes home_wall.jpg and wall_waves.jpg
#include <cstdio>

#include "Core/Walls.h"
#include "Engine/Files.h"
#include "walls.h"

namespace {

constexpr int32_t Height = 1800;
constexpr int Quality = 94;  // less shows steps in the dark

// The height is fixed and the width follows from the aspect, rounded to a whole pixel: an aspect
// of 2 gives 3600 by 1800.
bool Save(const std::string& file, float aspect, Painter (*paint)(int32_t w, int32_t h)) {
    Painter picture = paint(int32_t(std::nearbyint(float(Height) * aspect)), Height);
    return Engine::Files::Write(file, Engine::Pictures::EncodeJpeg(picture.ToPixels(), Quality));
}

}  // namespace

int main(int count, char** values) {
    if (count != 2) return 2;
    std::string folder = values[1];
    // Stops at the first failure, so home_wall.jpg may already be written when the result is 1. A
    // wrong argument count gives 2.
    if (Engine::Files::MakeFolder(folder) &&
        Save(folder + "/home_wall.jpg", Art::ImageWallAspect, PaintEvening) &&
        Save(folder + "/wall_waves.jpg", Art::WavesAspect, PaintWaves))
        return 0;
    std::fprintf(stderr, "The wallpapers cannot be written to %s\n", folder.c_str());
    return 1;
}
