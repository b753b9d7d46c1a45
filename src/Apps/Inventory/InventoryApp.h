// "Мой инвентарь": documents, keys and rewards in a collector's case of 100 pages with nine cells each.
#pragma once
#include "UI/AppBase.h"
#include "UI/Lux.h"

struct InvItem;

class InventoryApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Inventory; }
    std::string Subtitle() const override { return "Документы, ключи и награды"; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void OnOpen() override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr const LuxMetal& M = LuxMetal::Champagne;
    static constexpr Color Muted{1, 0.96f, 0.9f, 0.5f}, Faint{1, 0.95f, 0.88f, 0.24f};
    static constexpr Color BoxTop = U::Hex("#16140F"), BoxBottom = U::Hex("#080706");

    static void Inspect(const InvItem& item);  // large, with all that is known about it
    static std::string Date(double time);      // "—" without one
    // The picture of an item; a big one is turned with the finger.
    static void Preview(ObjectArg area, const InvItem& item, bool big);
};
