// The two halves of packing. Engine-internal.
#pragma once
#include "Engine/Drawing/Plan.h"
#include "Engine/Drawing/TextureStore.h"

namespace Engine {

enum class Part : uint8_t {
    All,
    Seen,    // what is not clear
    White,   // of a picture: plain colour will do
    Mixed,   // neither clear nor white
    OfPage,  // letters of one page of the atlas
};

// Some triangles of an item, on their way into a batch.
struct Piece {
    uint32_t item, batch;
    Part part;
    int page;
    Box uv{0, 0, 1, 1};  // where the item's whole texture lies in that of the batch
};

// A turned rectangle would show steps along its sides: it gets a rim that fades out over a pixel.
inline bool HasSoftEdge(const Mesh& mesh, const Affine& toScreen) { return mesh.box && !Upright(toScreen); }

// Second half: the triangles, batch after batch.
void WriteTriangles(CanvasStore& store, const std::vector<Piece>& pieces);

void LookUnder(Mesh& mesh);  // finds the mesh's looks
inline Textures::Look LookAt(const Mesh& mesh, size_t triangle) {
    return Textures::Look(mesh.looks[triangle]);
}

}  // namespace Engine
