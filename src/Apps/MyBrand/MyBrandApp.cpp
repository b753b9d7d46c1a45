/*
 * Holds the brand data that the app's pages share, picks the page for the open tab and draws a few
 * pieces used by several of them. Pages read data through Mine and ModelOf; a successful reply to
 * asking goes through Take, which puts the new own brand into data. Brands are handed out as
 * shared pointers to const, so a page can keep one while newer data arrives. Timed buttons work
 * out their pause from the server's last time and count it down themselves.
 */
#include "Apps/MyBrand/MyBrandApp.h"

#include <algorithm>

#include "Core/Art.h"
#include "Core/CustomArt.h"
#include "Game/Fmt.h"
#include "Net/Link/Events.h"
#include "UI/Kit/CoverFit.h"
#include "UI/Lux.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"
#include "UI/Phone/Aurora.h"

using namespace Engine;

const Theme MyBrandApp::th = ::Theme::Make("#E8C766", "#3D3112", "#0D0B05", "#08080A", "#151519")
                                 .Luxe(&LuxMetal::Gold, "#17140C", "#070604");
Answer<NBrandsRes> MyBrandApp::data{"/api/brands", {.every = 8, .news = &Net::LiveVersion}};
ServerAction<NBrandsRes> MyBrandApp::asking{[](auto& reply) {
    if (reply->ok) Take(*reply);
}};

void MyBrandApp::Backdrop(ObjectRef bg) {
    Aurora::Create(bg, 0.25f, {"#E8C766", "#8A6A1F", "#2B2B3A", "#0D0B05", "#08080A"});
    U::Stretch(U::Sprite(bg, Art::Gradient(Black.WithAlpha(0.55f), Black.WithAlpha(0.9f)), {}, "Dim", false));
}

void MyBrandApp::Build(Ui& ui) {
    if (!data.Await(ui)) return;
    Tab == 2 ? Factory(ui) : Tab == 1 ? Brand(ui) : Showcase(ui);
}

// An answer may hold a brand without a valid id; that counts as none, so callers need to test for
// null alone.
MyBrandApp::BrandPtr MyBrandApp::Mine() {
    const auto last = data.Last();
    return last && last->mine && last->mine->id > 0 ? last->mine : nullptr;
}

// The result points into brand.models, so it is good just as long as the caller holds that brand.
const NBModel* MyBrandApp::ModelOf(const NBrand& brand, int64_t id) {
    const auto found = std::ranges::find(brand.models, id, &NBModel::id);
    return found == brand.models.end() ? nullptr : &*found;
}

void MyBrandApp::Take(const NBrandsRes& reply) {
    auto all = std::make_shared<NBrandsRes>();
    // Starts from the last answer and swaps only the own brand, so the list of dealers survives.
    // It is a new object, as pages may still hold the old one.
    if (const auto last = data.Last()) *all = *last;
    all->ok = true;
    all->mine = reply.mine;
    data.Take(all);
}

// Pieces that several pages show ---------------------------------------------------------------------------

void MyBrandApp::Tile(Ui& ui, const std::string& key, const std::string& value, Color color) {
    auto tile = U::Img(ui.Root, color.WithAlpha(0.12f), 14, "T");
    U::VL(tile, 2, 10, 10, 8, 8, Align::MiddleCenter);
    U::TxtW(tile, key, 11, White.WithAlpha(0.6f), Align::MiddleCenter, U::Wt::Medium);
    auto text = U::TxtW(tile, value, 17, color, Align::MiddleCenter, U::Wt::Bold);
    text->SetBestFit(11, 17);
}

// With last at 1000, a pause of 600 and now at 1200 this gives 400; zero or less means ready.
double MyBrandApp::PauseLeft(int64_t last) { return double(last + CustomCars::HurryPause - NetUi::Now()); }

void MyBrandApp::HurryButton(Ui& ui, const Hurry& hurry, Action action) {
    const bool waits = PauseLeft(hurry.last) > 0;
    // The button still takes taps during the pause, so the action has to check PauseLeft itself,
    // as Boost does.
    auto button = ui.Button(hurry.offer, std::move(action), waits ? Btn::Glass : hurry.style,
                            {.icon = Ic::Timer, .h = hurry.height, .textSize = 14});
    if (!waits) return;
    auto show = [=, label = button->object().GetInside<Text>().front()] {
        const double left = PauseLeft(hurry.last);
        // At zero the page is redrawn, which brings back the offer and the normal style.
        left > 0 ? label->SetText(hurry.wait + Fmt::Timer(left)) : Phone::I->MarkDirty();
    };
    show();
    ui.Live(show, 1);
}

ObjectRef MyBrandApp::BodyArt(ObjectArg parent, int32_t style, int32_t color, float radius) {
    auto frame = U::Img(parent, U::Hex("#0B0C10"), radius, "Ph");
    // The mask cuts the picture to the frame's rounded corners, so the picture must be the frame's
    // child.
    frame->object().Add<Mask>();
    auto picture = U::Stretch(U::New("Raw", frame))->Add<TextureImage>();
    picture->object().Add<CoverFit>();
    picture->SetTexture(CustomArt::Texture(style, color));
    return &frame->object();
}
