// MyBrandApp: dealer centres of players. One shows them all and sells their cars, one is the player's own,
// with its crest, its models and their prices, and one holds his factories. What a design costs and how it
// drives: Game/Cars/CarDesign.h. Everything else is the server's; each action brings the own brand anew.
#pragma once
#include <memory>

#include "Game/Cars/CarDesign.h"
#include "Game/Money/Payments.h"
#include "Game/Save/Save.h"
#include "Net/Wire/WireBrand.h"
#include "UI/AppBase.h"
#include "UI/Online/Answer.h"
#include "UI/Online/ServerAction.h"

class MyBrandApp : public AppBase {
  public:
    AppId Id() const override { return AppId::MyBrand; }
    std::string Subtitle() const override {
        return "Дилерский центр · с " + std::to_string(CustomCars::DealerLevel) + " уровня";
    }
    std::vector<std::string> Tabs() const override { return {"Дилеры", "Мой салон", "Завод"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Car, Ic::Star, Ic::Factory}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Gold = U::Hex("#E8C766"), Green = Signal::Green, Red = Signal::Red,
                           Blue = Signal::Blue, Idle = U::Hex("#64748B");
    static constexpr std::array<const char*, 8> BrandColors{"#E8C766", "#FF4D5E", "#3B82F6", "#22C55E",
                                                            "#A855F7", "#F97316", "#E5E7EB", "#06B6D4"};

    // What the server says
    static Answer<NBrandsRes> data;
    using BrandPtr = std::shared_ptr<const NBrand>;
    static BrandPtr Mine();  // none: the player has no brand
    static const NBModel* ModelOf(const NBrand& brand, int64_t id);
    static void Take(const NBrandsRes& reply);  // the answer to an action brings the own brand

    static ServerAction<NBrandsRes> asking;  // all that the player asks it for

    // Pages
    static void Showcase(Ui& ui);
    static void Brand(Ui& ui);
    static void Register(Ui& ui);
    static void Designer(Ui& ui);
    static void Lineup(Ui& ui);
    static void ModelAdmin(Ui& ui, int64_t model);
    static void Factory(Ui& ui);

    // Pieces
    static void ModelCard(Ui& ui, const BrandPtr& brand, const NBModel& model, bool own);
    static ObjectRef Crest(ObjectArg parent, const std::string& hex, const std::string& name, float size);
    static ObjectRef Emblem(ObjectArg parent, const NBrand& brand, float size);     // with its logo
    static void Colors(Ui& ui, int32_t chosen, std::function<void(int32_t)> pick);  // of brands
    static void EditSheet(const BrandPtr& brand);
    // Adverts hurry customers and the conveyor, each once in ten minutes. Until then the button counts down.
    struct Hurry {
        int64_t last;  // when it was hurried
        std::string offer, wait;
        Btn style;
        float height;
    };
    static double PauseLeft(int64_t last);  // seconds
    static void HurryButton(Ui& ui, const Hurry& hurry, Action action);
    static void Tile(Ui& ui, const std::string& key, const std::string& value, Color color);
    // The body of a design, cut to its frame
    static ObjectRef BodyArt(ObjectArg parent, int32_t style, int32_t color, float radius);
    static int32_t ColorOf(const NBModel& model) { return model.colors.empty() ? 0 : model.colors[0]; }
    static Color ColorOf(const NBrand& brand) {
        return U::Hex(brand.color.empty() ? BrandColors[0] : brand.color);
    }
    static Color Darker(Color c, float share) { return Engine::Lerp(c, Engine::Black, share); }
    static Color Lighter(Color c, float share) { return Engine::Lerp(c, Engine::White, share); }

    static void DealerBuy(const NBrand& brand, const NBModel& model, int32_t color);
};
