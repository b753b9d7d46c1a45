/*
 * Builds item models and keeps them by look. Of turns a look into a key and hands out the future
 * stored under it, or stores a new one that runs Build. Key and Build both pass the look through
 * Plain, so looks that share a key also get the same colours.
 */
#include "Apps/Inventory/Items/ItemModel.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>

#include "Apps/Inventory/Items/KeyModels.h"
#include "Apps/Inventory/Items/Statuette.h"

using namespace Engine;

namespace {

constexpr size_t MostKept = 41;

std::map<std::string, ItemModel::Future>& Models() {
    static std::map<std::string, ItemModel::Future> models;
    return models;
}

std::string Code(Color color) {
    const Color8 c = ToColor8(color);
    char text[8];
    std::snprintf(text, sizeof text, "%02X%02X%02X", c.r, c.g, c.b);
    return text;
}

// Colours that the design does not use: all such keys are one.
ItemLook Plain(ItemLook look) {
    if (look.statuette || !KeyModels::UsesPaint(look.design)) look.paint = Black;
    if (look.statuette || !KeyModels::UsesAccent(look.design)) look.accent = Black;
    return look;
}

}  // namespace

std::string ItemLook::Key() const {
    // Detail counts in hundredths: a statuette at 0.5 has the key "S50".
    const std::string size = std::to_string(int(std::nearbyint(detail * 100)));
    if (statuette) return "S" + size;
    const ItemLook plain = Plain(*this);
    return "K" + std::to_string(design) + "." + Code(plain.paint) + Code(plain.accent) + size;
}

std::shared_ptr<const ItemModel> ItemModel::Build(const ItemLook& wanted) {
    const ItemLook look = Plain(wanted);
    auto model = std::make_shared<ItemModel>(SolidModel(look.detail));
    SolidModel& solid = model->solid;
    if (look.statuette)
        BuildStatuette(solid);
    else
        KeyModels::Build(solid, look.design, look.paint, look.accent);

    // Needs at least one point in the solid.
    float minY = solid.P[0].y, maxY = minY, radius = 0;
    for (Vec3 p : solid.P) {
        minY = std::min(minY, p.y);
        maxY = std::max(maxY, p.y);
        // Measured from the upright axis, so the item fits at any yaw. A height of 1 with a radius
        // of 0.3 gives a fit of 1.
        radius = std::max(radius, std::hypot(p.x, p.z));
    }
    model->center = {0, (minY + maxY) / 2, 0};
    model->fit = std::max(maxY - minY, 2 * radius);
    model->mesh = solid.ToMesh();
    return model;
}

// When there are too many all are dropped at once. Who shows one holds it still.
ItemModel::Future ItemModel::Of(const ItemLook& look) {
    auto& models = Models();
    const std::string key = look.Key();
    if (auto found = models.find(key); found != models.end()) return found->second;
    if (models.size() >= MostKept) models.clear();
    // The look is copied into the task, which may run after the caller's own is gone.
    return models[key] = Future([look] { return Build(look); });
}

size_t ItemModel::Kept() { return Models().size(); }
