// Container3D: a shipping container in perspective, drawn by code. Its doors open, its seal flies off, light
// comes out of it. Set what you like, then MarkMesh:
//
//     auto box = U::New("Box3D", stage)->Add<Container3D>();
//     box->Setup(origin, forty);
//     box->yaw = 38;
#pragma once
#include "Core/ContainerArt.h"
#include "UI/Reveal/Mesh3D.h"
#include "UI/U.h"

class Container3D : public Engine::Graphic {
  public:
    void Setup(int32_t origin, bool forty);  // its paint; 40 feet long, or 20

    // The look. The faces are built again only when the doors or the seal have moved.
    float yaw = 34, pitch = -17;  // degrees
    float zoom = 1, focusX = 0;   // focusX: the place along its length that stands in the middle
    float open = 0;               // of the doors, 0..1
    float light = 0;              // inside
    float sealOff = 0;            // 0..1: the seal's flight; at 1 it is gone
    bool sway = true;             // at rest it moves a little,
    bool idleFps30 = true;        // in every third frame,
    double phase = 0;             // so many seconds ahead of others
    bool reflection = true;       // on the floor

    Vec3 DoorCentre() const;                 // in the model's space
    Engine::Vec2 Project(Vec3 point) const;  // where that is seen, in the object's own space

    void OnCreate() override;
    void OnUpdate() override;
    void Fill(Engine::VertexList& list) override;

  private:
    struct Frame {  // how the model lies in the object's rectangle
        float scale;
        Vec2 centre;
    };
    Frame Fit() const;
    float Swing(double speed) const;
    Color Shade(const Mesh3D::Face& face, Vec3 viewNormal) const;

    Mesh3D mesh_;
    Color paint_ = ContainerArt::Paint[0];
    float length_ = 2.4f;
    struct Pose {
        float open = -1, sealOff = -1;
        bool doorsAway = false;  // from the viewer
        bool operator==(const Pose&) const = default;
    };
    Pose built_;  // that of the faces in the mesh; -1 = there are none
    int32_t frame_ = 0;
};
