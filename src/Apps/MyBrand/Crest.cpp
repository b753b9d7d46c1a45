// How a brand looks: a shield in its colour with its first letter, and over it the logo that its owner has
// sent.
#include <algorithm>
#include <array>

#include "Apps/MyBrand/MyBrandApp.h"
#include "Core/Art.h"
#include "Engine/Crypto.h"
#include "Engine/Strings.h"
#include "Net/Wire/WireClubs.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/AvatarPhotos.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

using App = MyBrandApp;

constexpr float Side = 160;

std::vector<Vec2> Shield(float scale) {
    constexpr std::array<Vec2, 5> outline{{{18, 140}, {142, 140}, {142, 78}, {80, 10}, {18, 78}}};
    std::vector<Vec2> points;
    for (auto p : outline) points.push_back({80 + (p.x - 80) * scale, 80 + (p.y - 80) * scale});
    return points;
}

void PaintCrest(Painter& p, Color c) {
    p.PolyGrad(Shield(1.04f), U::Hex("#FFF3C4"), U::Hex("#8A6A1F"), 10);  // the rim
    p.PolyGrad(Shield(0.94f), App::Lighter(c, 0.25f), App::Darker(c, 0.55f), 8);
    p.PolyGrad(Shield(0.8f), App::Darker(c, 0.2f), App::Darker(c, 0.7f), 6);
    p.Box(80, 128, 54, 10, 6, White.WithAlpha(0.12f));
    for (const float x : {52.0f, 80.0f, 108.0f}) p.Circle(x, 128, 3.2f, U::Hex("#FFF3C4"));
}

SpritePtr CrestSprite(const std::string& hex) {
    const auto color = U::Hex(hex);
    return Art::Painted("crest_" + Art::ColorCode(color), int32_t(Side), int32_t(Side),
                        [=](Painter& p) { PaintCrest(p, color); });
}

// The sheet ------------------------------------------------------------------------------------------------

struct Edit {
    NBrand brand;
    int32_t color = 0;  // of BrandColors
};
using EditPtr = std::shared_ptr<Edit>;

void SendLogo(const EditPtr& edit, const std::string& jpeg) {
    App::asking.Ask("/api/brand/logo", NClubReq{.data = Crypto::Base64(jpeg)}, [=](auto& reply) {
        edit->brand.logoVer = reply->mine ? reply->mine->logoVer : 0;
        if (!jpeg.empty()) Phone::I->Toast("Логотип обновлён");
    });
}

void PickLogo(const EditPtr& edit) {
    AvatarPhotos::PickLogo([=](const std::string& jpeg) { SendLogo(edit, jpeg); });
}

void Preview(Ui& ui, const EditPtr& edit) {
    Ui row = ui.In(ui.Row(96, 16));
    NBrand preview = edit->brand;
    preview.color = App::BrandColors[size_t(edit->color)];
    App::Emblem(row.Root, preview, 92);
    Ui texts = row.In(row.Group(3));
    U::LE(texts.Root, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(texts.Root, Strings::Literal(preview.name), 24, White, U::Wt::Bold);
    const auto motto = Strings::Trim(preview.motto);
    Ellipsis::Line(texts.Root, motto.empty() ? "без девиза" : "«" + Strings::Literal(motto) + "»", 13,
                   White.WithAlpha(0.6f), U::Wt::Medium);
}

void LogoButtons(Ui& ui, const EditPtr& edit) {
    Ui row = ui.In(ui.Row(40, 8));
    const bool has = edit->brand.logoVer > 0;
    row.FlexButton(has ? "Сменить логотип" : "Загрузить логотип", [edit] { PickLogo(edit); },
                   {.icon = Ic::Camera, .enabled = !App::asking, .h = 40});
    if (has)
        row.FlexButton("Убрать", [edit] { SendLogo(edit, ""); }, Btn::Glass,
                       {.icon = Ic::Trash, .enabled = !App::asking, .h = 40});
}

void SaveEdit(const EditPtr& edit, const Action& close) {
    App::asking.Ask("/api/brand",
                    NBrandReq{.name = edit->brand.name,
                              .company = edit->brand.company,
                              .color = App::BrandColors[size_t(edit->color)],
                              .motto = Strings::Trim(edit->brand.motto),
                              .bizForm = Game::S->bizForm},
                    [=](auto&) {
                        Phone::I->Toast("Марка обновлена");
                        close();
                    });
}

}  // namespace

ObjectRef MyBrandApp::Crest(ObjectArg parent, const std::string& hex, const std::string& name, float size) {
    auto crest = U::New("Crest", parent);
    U::LE(crest, {.h = size, .w = size, .flexW = 0});
    U::Stretch(U::Sprite(crest, CrestSprite(hex.empty() ? BrandColors[0] : hex), {}, "Shield"));
    const auto trimmed = Strings::Trim(name);
    const auto letter = trimmed.empty() ? "?" : Strings::Upper(Strings::Cut(trimmed, 1));
    auto initial =
        U::TxtW(crest, Strings::Literal(letter), int(0.42f * size), White, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(initial, 0, 0.12f * size, 0, 0);
    initial->object().Add<Shadow>()->Set(Black.WithAlpha(0.45f), {0, -2});
    return crest;
}

ObjectRef MyBrandApp::Emblem(ObjectArg parent, const NBrand& brand, float size) {
    auto crest = Crest(parent, brand.color, brand.name, size);
    AvatarPhotos::LogoInto(crest, "brand", std::to_string(brand.id), brand.logoVer, 0.22f * size);
    return crest;
}

void MyBrandApp::Colors(Ui& ui, int32_t chosen, std::function<void(int32_t)> pick) {
    ui.Caption("Фирменный цвет");
    Ui row = ui.In(ui.Flow(6));  // all eight in one line
    for (int32_t i = 0; i < int32_t(BrandColors.size()); i++) {
        auto swatch = U::Sprite(row.Root, CrestSprite(BrandColors[size_t(i)]),
                                White.WithAlpha(i == chosen ? 1 : 0.55f), "Sw");
        U::LE(swatch, {.h = 44, .w = 44, .flexW = 0});
        if (i == chosen) U::Stretch(U::Sprite(swatch, Icons::Get(Ic::Check), White), 13, 15, 13, 11);
        U::Clickable(swatch, [=, refresh = ui.Refresh] {
            pick(i);
            refresh();
        });
    }
}

void MyBrandApp::EditSheet(const BrandPtr& brand) {
    auto edit = std::make_shared<Edit>(Edit{*brand});
    const auto found = std::ranges::find(BrandColors, brand->color);
    edit->color = found == BrandColors.end() ? 0 : int32_t(found - BrandColors.begin());
    auto build = [edit](Ui& ui) {
        Preview(ui, edit);
        LogoButtons(ui, edit);
        ui.Sub("Название марки изменить нельзя — оно уже стоит на выпущенных машинах.", 12);
        ui.Caption("Девиз");
        auto motto = ui.Input("Например: Сделано с душой", edit->brand.motto,
                              [edit](auto& text) { edit->brand.motto = text; },
                              {.limit = CustomCars::LongestMotto, .icon = Ic::Text});
        motto->onEndEdit = [refresh = ui.Refresh](auto&) { refresh(); };
        Colors(ui, edit->color, [edit](int32_t color) { edit->color = color; });
        ui.Button(asking ? "Сохраняем…" : "Сохранить", [edit, close = ui.Close] { SaveEdit(edit, close); },
                  {.icon = Ic::Check, .enabled = !asking, .textSize = 15});
    };
    Phone::I->Sheet("Марка " + Strings::Literal(brand->name), build, &th);
}
