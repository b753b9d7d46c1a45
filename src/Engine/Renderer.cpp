/*
 * Draws the scene's root canvases, and only when something may look different. Notices of change
 * mark the store of a canvas as stale and raise a flag; Refresh then brings the stores up to date,
 * and Draw sends them to the GPU and lowers the flag. Refresh has to come first, since Draw uses
 * the stores and the size it left behind.
 */
#include "Engine/Renderer.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <utility>

#include "Engine/Drawing/Draw.h"
#include "Engine/Drawing/Gpu.h"
#include "Engine/Drawing/Letters.h"
#include "Engine/Drawing/Plan.h"
#include "Engine/Scene.h"
#include "Engine/Window.h"

namespace Engine {
namespace {

Renderer::Work work;
Color background = Black;
bool changed = true;  // something may look different from the last picture
int age = 0;          // grows when what canvases remember may be wrong
int lettersAge = 0;
Vec2 lastSize;
Tracked::Handle lastMoved;  // the canvas around this object's children is marked already

// Off the screen, the picture is drawn into a buffer of any size.
struct Buffer {
    uint32_t framebuffer = 0, texture = 0;
    Vec2 size;
};
Buffer buffer;

uint32_t BufferOf(Vec2 size) {
    if (buffer.size == size) return buffer.framebuffer;
    // Storage made by glTexStorage2D cannot change its size, so a new size needs a new texture.
    // The framebuffer is kept and gets the new one attached.
    if (buffer.texture) glDeleteTextures(1, &buffer.texture);
    if (!buffer.framebuffer) glGenFramebuffers(1, &buffer.framebuffer);
    glGenTextures(1, &buffer.texture);
    glBindTexture(GL_TEXTURE_2D, buffer.texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, int(size.x), int(size.y));
    glBindFramebuffer(GL_FRAMEBUFFER, buffer.framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, buffer.texture, 0);
    buffer.size = size;
    return buffer.framebuffer;
}

// --- Canvases ---

struct Root {
    Canvas* canvas;
    Object* object;
};

std::vector<Root> RootsInOrder() {
    std::vector<Root> roots;
    for (auto& object : Scene::Roots()) {
        if (!object->Active() || !(object->Hooks() & Component::Canvases)) continue;
        auto canvas = object->Get<Canvas>();
        if (canvas && canvas->IsRoot() && canvas->Awake()) roots.push_back({canvas.Get(), object.get()});
    }
    // Stable, so canvases of equal order keep the order of the scene's roots.
    std::stable_sort(roots.begin(), roots.end(),
                     [](const Root& a, const Root& b) { return a.canvas->Order() < b.canvas->Order(); });
    return roots;
}

void RefreshCanvas(CanvasStore& store, Object& top, const Space& inherited, const View& view, Counts& done) {
    // Raising one counter thus reaches every store, each when it is next visited, without a list
    // of them.
    if (std::exchange(store.age, age) != age) store.stale = store.flagsStale = true;
    Walk(store, top, inherited, view, done);
    // Nested canvases come after Walk because they start from a space of this store, which has to
    // be current by then.
    for (auto& nested : store.nested)
        RefreshCanvas(*nested.store, *nested.top, store.spaces[nested.space], view, done);
    if (view.seen) Pack(store, done);
}

Canvas* CanvasOn(const Object& object) {
    if (!(object.Hooks() & Component::Canvases)) return nullptr;
    return object.Get<Canvas>().Get();
}

void MarkStale(Canvas& canvas) {
    CanvasStore& store = *CanvasAccess::StoreOf(canvas);
    store.stale = store.flagsStale = true;
    changed = true;
}

void AllStale() {
    age++;
    changed = true;
}

// The canvas on which the object lies.
void MarkAround(const Object& object) {
    // The search starts at the parent, so a canvas on the object itself is not marked. It ends at
    // the nearest canvas above.
    for (const Object* o = object.Parent().Get(); o; o = o->Parent().Get())
        if (Canvas* canvas = CanvasOn(*o)) return MarkStale(*canvas);
}

}  // namespace

// --- The frame ---

void Renderer::SetBackground(Color color) {
    background = color;
    changed = true;
}

void Renderer::DrawAnew() { changed = true; }

void Renderer::Refresh(bool seen) {
    work.meshes = work.batches = 0;
    work.drawn = false;
    // Stores marked before may be brought up to date now, so the next move has to mark its canvas
    // again.
    lastMoved = {};
    const Vec2 size = Window::PixelSize();
    // Size and letters are compared before the flag is tested, because a difference in either
    // raises it.
    if (size != lastSize) AllStale();
    const int letters = Letters::Age();
    if (letters != lettersAge) AllStale();
    if (!changed) return;
    lastSize = size;
    // Noted before the walk: should the walk itself alter the age of the letters, the next Refresh
    // sees the difference.
    lettersAge = letters;
    const View view{{0, 0, size.x, size.y}, seen, lettersAge};
    Counts done;
    for (const Root& root : RootsInOrder()) {
        const float scale = root.canvas->ScaleFactor();
        Space space;
        // From UI units to pixels: at a scale factor of 2, a point at 100 lands on pixel 200.
        space.place = Affine{scale, 0, 0, scale, 0, 0} * root.object->rect.ToParent();
        space.natural = scale;
        RefreshCanvas(*CanvasAccess::StoreOf(*root.canvas), *root.object, space, view, done);
    }
    work.meshes = done.meshes;
    work.batches = done.batches;
}

void Renderer::Draw() {
    work.drawCalls = 0;
    // When the GPU cannot start, the flag stays up and the next Draw tries again.
    work.drawn = changed && Gpu::Start();
    if (!work.drawn) return;
    changed = false;
    // Shared ownership keeps the stores alive until the drawing is done.
    std::vector<std::shared_ptr<CanvasStore>> roots;
    for (const Root& root : RootsInOrder()) roots.push_back(CanvasAccess::StoreOf(*root.canvas));
    work.drawCalls = DrawCanvases(roots, Window::OnScreen() ? 0 : BufferOf(lastSize), lastSize, background);
}

Pixels Renderer::Read() {
    if (!Gpu::Ready()) return {};
    if (Window::OnScreen()) {  // what was shown may be gone from the window's own buffer
        changed = true;
        Draw();
        // Draw has just lowered the flag; raised again, it makes the next frame draw and not skip.
        changed = true;
    }
    Pixels pixels{int(lastSize.x), int(lastSize.y), {}};
    pixels.rgba.resize(size_t(pixels.width) * size_t(pixels.height) * 4);
    glBindFramebuffer(GL_FRAMEBUFFER, Window::OnScreen() ? 0 : BufferOf(lastSize));
    glReadPixels(0, 0, pixels.width, pixels.height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.rgba.data());
    // Every fourth byte is alpha, and the picture is handed out fully opaque. The rows run from
    // bottom to top, as OpenGL delivers them.
    for (size_t i = 3; i < pixels.rgba.size(); i += 4) pixels.rgba[i] = 255;
    return pixels;
}

const Renderer::Work& Renderer::LastWork() { return work; }

// --- What changed ---

void Renderer::Changed(Graphic& graphic) {
    auto canvas = CanvasOn(graphic.object());
    if (canvas)
        MarkStale(*canvas);
    else
        MarkAround(graphic.object());
}

void Renderer::Changed(Texture&) { AllStale(); }

void Renderer::Reordered(Object& object) {
    // A nested canvas matters twice: its own content is placed from its rectangle, and it has a
    // place among the content of the canvas around it.
    if (auto* canvas = CanvasOn(object)) MarkStale(*canvas);
    MarkAround(object);
}

void Renderer::Moved(Object& object) {
    const Object* parent = object.Parent().Get();
    // Siblings share the canvas around them, so when fifty children of one parent move in a row,
    // only the first climbs the tree.
    if (parent && parent->GetHandle() == lastMoved) return;
    lastMoved = parent ? parent->GetHandle() : Tracked::Handle{};
    if (parent)
        MarkAround(object);
    else if (auto* canvas = CanvasOn(object))
        MarkStale(*canvas);
}

}  // namespace Engine
