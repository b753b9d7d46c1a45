// Filling: a graphic and its effects make their triangles.
#include <cmath>

#include "Engine/Drawing/Letters.h"
#include "Engine/Drawing/Plan.h"
#include "Engine/Drawing/TextureStore.h"
#include "Engine/Image.h"
#include "Engine/Log.h"
#include "Engine/Object.h"
#include "Engine/Text.h"

namespace Engine {
namespace {

// Counted up before use, so 0 remains the mark of a mesh that was never filled.
uint32_t lastSerial = 0;

// What is thrown ends the filling; what was added before stays.
template <class F>
void Guarded(const char* where, F run) {
    try {
        run();
    } catch (const std::exception& e) {
        Log::Exception(where, e.what());
    } catch (...) {
        Log::Exception(where, "unknown exception");
    }
}

// Knows just one order of corners, such as (0,0), (0,5), (8,5), (8,0), and compares exactly; the
// same rectangle begun at another corner or in the other direction may not count.
bool IsBox(const VertexList& list) {
    const auto& v = list.vertices;
    if (v.size() != 4 || list.indices.size() != 6) return false;
    return v[0].position.x == v[1].position.x && v[1].position.y == v[2].position.y &&
           v[3].position == Vec2{v[2].position.x, v[0].position.y};
}

// Works out what packing asks about a mesh: visible if any vertex has some alpha, opaque if all
// have full alpha. It has to run after the last change to the list.
void Measure(Mesh& mesh) {
    mesh.visible = false;
    mesh.opaque = true;
    mesh.box = IsBox(mesh.list);
    if (mesh.list.vertices.empty()) {
        mesh.bounds = {};
        return;
    }
    Vec2 min = mesh.list.vertices[0].position, max = min;
    for (const Vertex& v : mesh.list.vertices) {
        min = {std::min(min.x, v.position.x), std::min(min.y, v.position.y)};
        max = {std::max(max.x, v.position.x), std::max(max.y, v.position.y)};
        mesh.visible |= v.color.a != 0;
        mesh.opaque &= v.color.a == 255;
    }
    mesh.bounds = {min.x, min.y, max.x - min.x, max.y - min.y};
    // A broken graphic must not break the others.
    if (!std::isfinite(min.x + min.y + max.x + max.y)) mesh.list.Clear();
    // Packing reads vertices through the indices without checking them, so a single index out of
    // range empties the whole list.
    const size_t count = mesh.list.vertices.size();
    for (uint32_t i : mesh.list.indices)
        if (i >= count) return mesh.list.Clear();
}

template <class F>
void ForEachEffect(Object& object, F visit) {
    if (!(object.Hooks() & Component::Effects)) return;
    for (auto& c : object.Components())
        if (c->Awake() && c->Hooks() & Component::Effects) visit(*c->As<VertexEffect>());
}

// Another number when an effect came or went.
uint32_t EffectsOn(Object& object) {
    // The order of effects counts, through the factor 31, and the generation tells a new effect
    // from an old one in the same slot. Sleeping effects are not visited, so switching one off
    // changes the number too.
    uint32_t sum = 0;
    ForEachEffect(object, [&](VertexEffect& e) {
        const auto [slot, generation] = e.GetHandle();
        sum = sum * 31 + slot * 1000003 + generation;
    });
    return sum;
}

// Texture coordinates outside of the picture: its edges go on there, which a place in the atlas cannot show.
bool ShowsBeyond(const VertexList& list) {
    // Forgives rounding: 1.0005 still counts as inside, 1.002 does not.
    constexpr float slack = 0.001f;
    for (const Vertex& v : list.vertices)
        if (std::min(v.uv.x, v.uv.y) < -slack || std::max(v.uv.x, v.uv.y) > 1 + slack) return true;
    return false;
}

void Fill(Graphic& graphic, Mesh& mesh) {
    mesh.list.Clear();
    Guarded("Graphic::Fill", [&] { graphic.Fill(mesh.list); });
    // Remembered to see whether an effect added or removed vertices; if so, the mesh no longer
    // counts as `separate` below.
    const size_t filled = mesh.list.vertices.size();
    ForEachEffect(graphic.object(),
                  [&](VertexEffect& e) { Guarded("VertexEffect::Change", [&] { e.Change(mesh.list); }); });

    mesh.texture = graphic.GetTexture();
    mesh.textureBox = graphic.TextureBox();
    // Must come before the age is read, since the store of a dead texture is not to be asked. The
    // triangles go too, or they would appear as plain colour.
    if (mesh.texture && !mesh.texture->Alive()) {
        mesh.texture = nullptr;
        mesh.list.Clear();
    }
    if (mesh.texture) mesh.textureAge = TextureAccess::Store(*mesh.texture).age;
    const bool image = graphic.As<Image>();
    mesh.separate = image && mesh.list.vertices.size() == filled;
    mesh.beyond = mesh.texture && !image && ShowsBeyond(mesh.list);
    // The looks are stored per triangle and belong to the old list; LookUnder only fills them when
    // they are empty.
    mesh.looks.clear();
    mesh.serial = ++lastSerial;
    Measure(mesh);
}

bool SamePicture(const Mesh& mesh) {
    return !mesh.texture ||
           (mesh.texture->Alive() && TextureAccess::Store(*mesh.texture).age == mesh.textureAge);
}

}  // namespace

// Refills only when something that the triangles depend on has changed: the graphic itself, its
// rectangle, its effects or its texture, and for texts also the scale and the age of the letters.
// Other graphics keep their mesh while zooming. A new mesh marks the graphic dirty, so the first
// call always fills.
Mesh& FilledMesh(Graphic& graphic, float pixelsPerUnit, float natural, int lettersAge, Counts& work) {
    auto& held = GraphicAccess::MeshOf(graphic);
    if (!held) {
        held = std::make_shared<Mesh>();
        held->lettering = graphic.As<Text>() != nullptr;
        GraphicAccess::Dirty(graphic) = true;
    }
    Mesh& mesh = *held;
    float& scale = GraphicAccess::PixelsPerUnit(graphic);
    const float wanted = mesh.lettering ? Letters::ScaleFor(pixelsPerUnit, natural, scale) : pixelsPerUnit;
    const Box rect = graphic.object().rect.Local();
    const uint32_t effects = EffectsOn(graphic.object());
    const bool fits = !GraphicAccess::Dirty(graphic) && rect == mesh.rect && effects == mesh.effects &&
                      SamePicture(mesh) &&
                      (!mesh.lettering || (wanted == scale && mesh.lettersAge == lettersAge));
    if (fits) return mesh;
    GraphicAccess::Dirty(graphic) = false;  // first: Fill may ask for another filling
    // Stored before Fill, so the graphic already has the new scale while it makes its triangles.
    scale = wanted;
    mesh.rect = rect;
    mesh.effects = effects;
    mesh.lettersAge = lettersAge;
    Fill(graphic, mesh);
    work.meshes++;
    return mesh;
}

void FillWithBox(Mesh& mesh, Box box) {
    // The serial is checked as well, because a fresh mesh could have the same rectangle by default
    // and still hold no triangles.
    if (mesh.serial && mesh.rect == box) return;
    mesh.rect = box;
    mesh.list.Clear();
    mesh.list.AddQuad(box, White);
    mesh.serial = ++lastSerial;
    mesh.looks.clear();
    Measure(mesh);
}

}  // namespace Engine
