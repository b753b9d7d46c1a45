// ItemModel: an item of the inventory as a finished model. Views of the same item share one; it is built on a
// worker and kept for whoever asks next.
//
//     const ItemModel::Future future = ItemModel::Of({.design = KeyModels::Gold, .detail = 0.5f});
//     if (future.Ready()) Show(*future.Get());
#pragma once
#include <memory>
#include <string>

#include "Apps/Inventory/Items/SolidModel.h"
#include "Engine/Ahead.h"

struct ItemLook {
    bool statuette = false;  // else a key
    int design = 0;          // KeyModels::Design
    Engine::Color paint{0.1f, 0.1f, 0.12f, 1}, accent;
    float detail = 1;

    std::string Key() const;  // the same for all that look the same
    bool operator==(const ItemLook&) const = default;
};

struct ItemModel {
    SolidModel solid;
    std::shared_ptr<const Engine::DepthMesh> mesh;
    Engine::Vec3 center;  // it turns about this point
    float fit = 2;        // and is framed by this size

    using Future = Engine::Ahead<std::shared_ptr<const ItemModel>>;
    static Future Of(const ItemLook& look);
    static std::shared_ptr<const ItemModel> Build(const ItemLook& look);  // at once, on any thread
    static size_t Kept();
};
