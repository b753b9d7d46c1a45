// Items without a graphics card that can draw in depth: their triangles, shaded here and painted from the
// farthest to the nearest. Coarser than Engine::DepthPicture, but in the same light.
#pragma once
#include <functional>

#include "Apps/Inventory/Items/ItemModel.h"

// `project` brings a point that was turned about the model's centre to the screen.
void AddItemTriangles(Engine::VertexList& list, const ItemModel& model, const Engine::Turn& turn,
                      float distance, const std::function<Engine::Vec2(Engine::Vec3)>& project);

namespace ItemLight {

Engine::Color8 Shade(const SolidModel::Mat& mat, Engine::Vec3 normal);  // seen along +z
Engine::Color Env(Engine::Vec3 direction);  // what the studio looks like from there

}  // namespace ItemLight
