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

bool IsBox(const VertexList& list) {
    const auto& v = list.vertices;
    if (v.size() != 4 || list.indices.size() != 6) return false;
    return v[0].position.x == v[1].position.x && v[1].position.y == v[2].position.y &&
           v[3].position == Vec2{v[2].position.x, v[0].position.y};
}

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
    const size_t count = mesh.list.vertices.size();
    for (uint32_t i : mesh.list.indices)
        if (i >= count) return mesh.list.Clear();
}

void Fill(Graphic& graphic, Mesh& mesh) {
    mesh.list.Clear();
    Guarded("Graphic::Fill", [&] { graphic.Fill(mesh.list); });
    const size_t filled = mesh.list.vertices.size();
    Object& object = graphic.object();
    if (object.Hooks() & Component::Effects)
        for (auto& c : object.Components())
            if (c->Awake() && c->Hooks() & Component::Effects)
                Guarded("VertexEffect::Change", [&] { c->As<VertexEffect>()->Change(mesh.list); });
    mesh.separate = graphic.As<Image>() && mesh.list.vertices.size() == filled;
    mesh.texture = graphic.GetTexture();
    mesh.textureBox = graphic.TextureBox();
    if (mesh.texture && mesh.texture->Alive()) mesh.textureAge = TextureAccess::Store(*mesh.texture).age;
    mesh.serial = ++lastSerial;
    mesh.looks.clear();
    mesh.beyond = false;
    if (mesh.texture && !graphic.As<Image>())
        for (const Vertex& v : mesh.list.vertices)
            mesh.beyond |= std::min(v.uv.x, v.uv.y) < -0.001f || std::max(v.uv.x, v.uv.y) > 1.001f;
    Measure(mesh);
}

bool SamePicture(const Mesh& mesh) {
    return !mesh.texture ||
           (mesh.texture->Alive() && TextureAccess::Store(*mesh.texture).age == mesh.textureAge);
}

}  // namespace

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
    const bool fits = !GraphicAccess::Dirty(graphic) && rect == mesh.rect && SamePicture(mesh) &&
                      (!mesh.lettering || (wanted == scale && mesh.lettersAge == lettersAge));
    if (fits) return mesh;
    GraphicAccess::Dirty(graphic) = false;  // first: Fill may ask for another filling
    scale = wanted;
    mesh.rect = rect;
    mesh.lettersAge = lettersAge;
    Fill(graphic, mesh);
    if (mesh.texture && !mesh.texture->Alive()) {
        mesh.list.Clear();
        mesh.texture = nullptr;
    }
    work.meshes++;
    return mesh;
}

void FillWithBox(Mesh& mesh, Box box) {
    if (mesh.serial && mesh.rect == box) return;
    mesh.rect = box;
    mesh.list.Clear();
    mesh.list.AddQuad(box, White);
    mesh.serial = ++lastSerial;
    mesh.looks.clear();
    Measure(mesh);
}

}  // namespace Engine
