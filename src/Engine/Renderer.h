// Renderer: turns the scene's canvases into draw calls. Engine-internal; everything else goes through
// Graphic, Canvas and App.
//
// A canvas keeps its batches. They are built again when something on that canvas changed; moving, scaling or
// fading a canvas, an object's group or the scroll position of a clip mostly replays them with other numbers.
#pragma once
#include "Engine/Canvas.h"
#include "Engine/Graphic.h"
#include "Engine/Object.h"

namespace Engine {

class Renderer {
  public:
    // Geometry of what changed, and the culled flags; needs no graphics card. A frame that nobody will see
    // needs only the flags.
    static void Refresh(bool seen = true);
    static void Draw();      // all root canvases, lowest order first; nothing when nothing changed
    static Pixels Read();    // the last picture drawn
    static void DrawAnew();  // the next Draw works in any case
    static void SetBackground(Color color);

    struct Work {
        int meshes = 0;      // graphics filled anew in the last Refresh
        int batches = 0;     // canvases whose batches were built again in it
        int drawCalls = 0;   // of the last Draw
        bool drawn = false;  // whether it changed the picture
    };
    static const Work& LastWork();

    // What changed. The engine's own classes call these; nothing else needs to.
    static void Changed(Graphic& graphic);  // its mesh
    static void Changed(Texture& texture);  // its pixels, or it is gone
    static void Reordered(Object& object);  // children, order, active flag, components of it or below it;
                                            // for a new parent: once below the old one, once below the new
    static void Moved(Object& object);      // place, size, scale, rotation
};

}  // namespace Engine
