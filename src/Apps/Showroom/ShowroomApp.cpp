/*
 * Draws the showroom's colours, its backdrop and the tab of gold editions. Build picks the page by
 * Tab, and GoldTab puts a banner on top and then one GoldCard for each entry of Game::GoldCars().
 * A card joins two sources: the edition gives the tag, name and year, the model table gives the
 * power and the bounds for the price.
 */
#include "Apps/Showroom/ShowroomApp.h"

#include <algorithm>

#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Cars/GoldCars.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Trade/Showroom.h"
#include "UI/Lux.h"

using namespace Engine;

// The lambda runs once, when the constant is set up, so two colours can be changed before Luxe
// gets the theme. Inside it the leading :: is needed, as plain Theme would find the member
// function of that name.
const Theme ShowroomApp::th = [] {
    auto theme = ::Theme::Make("#E8C766", "#2A2418", "#0B0A08", "#080808", "#151515");
    theme.onAccent = Black;
    theme.accent2 = U::Hex("#F3DB8C");
    return theme.Luxe(&LuxMetal::Champagne, "#18160F", "#070605");
}();

void ShowroomApp::Backdrop(ObjectRef bg) {
    Lux::Back(bg, "#100E0A", "#020202", {1, 0.92f, 0.7f, 0.1f}, {1, 0.8f, 0.5f, 0.04f}, Lux::Pattern::Grid,
              {1, 0.95f, 0.8f, 0.016f});
}

void ShowroomApp::Build(Ui& ui) { Tab == 1 ? GoldTab(ui) : Catalog(ui); }

// Gold editions: shown, not sold ---------------------------------------------------------------------------

static void GoldCard(Ui& ui, const GoldCar& edition) {
    constexpr float radius = 20, rim = 1.5f;
    constexpr int32_t goldPaint = 8;
    // One index ties the edition to its row in Data::Cars(), its photo and its price.
    const int32_t index = Game::GoldModel(edition);
    const auto& model = Data::At(Data::Cars(), index);

    auto frame = U::Sprite(ui.Root, Art::RoundGradient(ShowroomApp::Gold, ShowroomApp::GoldDeep), {},
                           "Gold" + std::to_string(index), false);
    frame->SetMode(Image::Mode::Sliced);
    frame->SetMultiplier(Art::RoundPx / radius);
    // The padding equals the rim, so 1.5 of the gradient frame stays visible around the face.
    U::VL(frame, 0, rim, rim, rim, rim);
    // The inner radius is 20 - 1.5 = 18.5, which keeps the golden rim equally wide around the
    // corners.
    auto face = U::Img(frame, U::Hex("#141109"), radius - rim, "Face");
    U::VL(face, 4, 10, 10, 10, 14);

    Ui card = ui.In(face);
    card.Photo(index, goldPaint, 170, 12);
    card.Space(4);
    card.W(Strings::Upper(edition.tag) + " · GOLD", 11, U::Wt::SemiBold, ShowroomApp::Gold);
    card.W(edition.model, 19, U::Wt::Bold, White);
    // Only the price uses the year held within y0..y1; the label prints the edition's own year.
    // std::clamp needs y0 <= y1.
    const int32_t year = std::clamp(edition.year, model.y0, model.y1);
    card.Label(Strings::Format("{0} г. · {1} л.с. · в игре ≈ {2}",
                               {std::to_string(edition.year), std::to_string(model.hp),
                                Fmt::Short(Game::ShowroomNet(index, year))}),
               13, ui.T.sub);
}

void ShowroomApp::GoldTab(Ui& ui) {
    Ui hero = ui.In(ui.Hero(U::Hex("#4A3A12"), U::Hex("#0B0905")));
    hero.W("GOLD EDITION", 12, U::Wt::Bold, Gold);
    hero.W("Эксклюзивные автомобили", 26, U::Wt::Bold, White);
    for (auto& edition : Game::GoldCars()) GoldCard(ui, edition);
}
