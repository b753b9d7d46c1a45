// A container that is being auctioned, and the lit stage on which it stands.
#include <algorithm>

#include "Apps/Containers/ContainersApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Game/Time/GameClock.h"
#include "Game/Trade/Auction.h"
#include "Game/Trade/Boxes.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"
#include "UI/Reveal/Container3D.h"

using namespace Engine;
using Strings::Format;

namespace {

using App = ContainersApp;
using BoxPtr = std::shared_ptr<CargoBox>;

// Returns the text still empty; BoxCard keeps it and writes the time left into it.
Ref<Text> Countdown(ObjectArg row) {
    auto plate = Lux::Metal(row, App::M, 9, "Timer");
    U::LE(plate, {.h = 24, .w = 74, .flexW = 0});
    auto face = Lux::Grad(plate, U::Hex("#1A140F"), U::Hex("#0A0807"), 8, "In");
    U::Stretch(face, 1, 1, 1, 1);
    auto text = Lux::T(face, "", 12, App::Amber, Align::MiddleCenter, U::Wt::Bold);
    U::Stretch(text);
    return text;
}

// An average, and no promise: the cheaper a model, the oftener it comes, and motorcycles are the cheapest.
void Contents(const Ui& card, int32_t origin) {
    // The share of motorcycles decides the wording: above zero it is named before the expected
    // value, otherwise the line speaks of the market alone.
    const float moto = Game::MotoShare(origin);
    Lux::KV(
        card, "Внутри",
        Format("одна из {0} моделей{1} ≈ {2}", {std::to_string(Game::BoxPool(origin).size()),
                                                moto > 0 ? ", мото " + Fmt::Share(moto) + " ·" : " · рынок",
                                                Fmt::Short(Game::BoxExpected(origin))}),
        {}, 13);
    // From a fraction to a percentage: 0.004 becomes 0.4. An origin without exclusives ends here
    // and gets no second line.
    const double chance = static_cast<double>(Game::ExclChance(origin)) * 100;
    if (chance <= 0) return;
    // The examples are fixed text and are not read from the pool, so they have to be kept in step
    // with it by hand. The last one serves every origin other than 0 and 1.
    const char* examples = origin == 0   ? "вплоть до Bugatti и Koenigsegg"
                           : origin == 1 ? "Ferrari, Lamborghini, BMW M8, i8"
                                         : "Xiaomi SU7 Ultra, Yangwang U8";
    Lux::T(card.Root, Format("Шанс эксклюзива {0}% · {1}", {Fmt::UpTo(chance, 1), examples}), 12, App::Rose,
           Align::MiddleLeft, U::Wt::SemiBold);
}

// The line is white for the sake of the green part: half transparent, that would hardly be green.
constexpr Color Faint = U::Hex("#858585");
// The name "Вы" in box.leader marks the player's own lead, and WinTakes compares with the same
// word. Other names pass through Literal before they are put between colour tags. An empty name
// means that nobody has bid yet.
std::string Leader(const CargoBox& box) {
    const auto bids = " · ставок " + std::to_string(box.bids);
    if (box.leader == "Вы") return U::Col("Лидирует ваша ставка", App::Green) + U::Col(bids, Faint);
    return U::Col((box.leader.empty() ? "Ставок пока нет" : "Лидер: " + Strings::Literal(box.leader)) + bids,
                  Faint);
}

// A win is paid by itself, and nobody asks then.
void WinTakes(Ui& card, const CargoBox& box) {
    // The price at which the player would win. With 500 000 bid and a step of 25 000, that is 500
    // 000 if he already leads, and 525 000 if he still has to outbid someone.
    const int64_t price = box.leader == "Вы" ? box.current : box.current + box.step;
    if (const auto takes = Game::WinTakes(box.id, price); !takes.empty()) card.Sub(Strings::Trim(takes), 12);
}

void Bid(const BoxPtr& box) {
    // BidBox answers with the reason for a refusal, and an empty answer means that the bid stands.
    // The click is therefore heard only for a bid that was taken.
    if (auto why = Game::BidBox(*box); !why.empty()) return Phone::I->Toast(why, true);
    Sfx::Click();
    Phone::I->Res("");
}

}  // namespace

std::string ContainersApp::BoxNo(const CargoBox& box) {
    static const std::vector<std::string> owners{"MSKU", "TGHU", "CMAU", "FESU"};
    // Always six digits for an id from 0 up: the remainder is at most 899 998, so the sum runs
    // from 100 000 to 999 998. Id 4211 gives 104211. Ids that lie 899 999 apart share a number, so
    // it is for display and not for finding a box.
    return Data::At(owners, box.origin) + " " + Fmt::Digits(box.id % 899'999 + 100'000, 6);
}

// Builds the card once and then refreshes only three texts: price, leader and clock. Everything
// else keeps the state that the box had when the card was built.
void ContainersApp::BoxCard(const Ui& ui, const BoxPtr& box) {
    const auto& metal = OriginMetal(box->origin);
    Ui card = Lux::Box(ui, metal, 22, CardTop, CardBottom, 12, 10);
    card.Root->SetName("Box" + std::to_string(box->id));
    Ui head = card.In(card.Row(24, 6));
    Lux::Pill(head.Root, Data::At(Game::BoxOrigins(), box->origin), metal, true);
    Lux::Pill(head.Root, std::to_string(box->size) + " футов", metal);
    auto number = Lux::T(head.Root, BoxNo(*box), 10, Lux::Dim, Align::MiddleLeft, U::Wt::Medium);
    number->SetWrap(false);
    // No width of its own, but all that is left over in the row: this pushes the countdown to the
    // right edge, and the number may not wrap when little room remains.
    U::LE(number, {.w = 0, .flexW = 1});
    auto clock = Countdown(head.Root);

    Stage(card.Root, *box, false, 168);
    Lux::T(card.Root, box->ship + " · " + box->port, 12, Lux::Dim, Align::MiddleLeft, U::Wt::Medium);
    Contents(card, box->origin);
    auto line = Lux::Metal(card.Root, metal, 0, "Line", true);
    line->SetColor(White.WithAlpha(0.22f));
    U::LE(line, 1);

    Ui column = card.In(card.Group(1));
    Lux::T(column.Root, Lux::Track("Текущая ставка"), 8, metal.mid.WithAlpha(0.95f), Align::MiddleLeft,
           U::Wt::SemiBold);
    auto price = Lux::T(column.Root, "", 24, White, Align::MiddleLeft, U::Wt::Bold);
    auto leader = Lux::T(column.Root, "", 12, White, Align::MiddleLeft, U::Wt::Medium);
    // Captures by value: the closure holds its own shared pointer to the box and its own handles
    // of the texts, because it is run long after this function has returned. Captured by
    // reference, they would dangle.
    auto show = [=] {
        price->SetText(Fmt::Rub(box->current));
        leader->SetText(Leader(*box));
        clock->SetText(Game::TimeLeft(box->ends));
    };
    // The three texts were created empty, so they are filled once right away and then kept up to
    // date by Live.
    show();
    card.Live(show);
    Lux::WideButton(card, "Ставка +" + Fmt::Short(box->step), metal, [box] { Bid(box); },
                    {.icon = Ic::Gavel, .h = 48});
    WinTakes(card, *box);
}

// Shared by the auction card (height 168, never ready) and the card of a won container (height
// 150). With ready set, a warm glow is added and the doors stand slightly open.
void ContainersApp::Stage(ObjectArg card, const CargoBox& box, bool ready, float height) {
    const auto& metal = OriginMetal(box.origin);
    // The rim shows one unit on each side, so a stage of 168 leaves 166 inside. The lights and the
    // floor are measured from this height and follow when another one is passed.
    const float inner = height - 2;
    auto rim = Lux::Metal(card, metal, 16, "StageRim");
    rim->SetColor({0.85f, 0.85f, 0.85f, 1});
    U::LE(rim, height);
    auto stage = U::Img(rim, U::Hex("#0B0B0D"), 15, "Stage");
    U::Stretch(stage, 1, 1, 1, 1);
    // The glows are up to 520 wide and partly lie outside the stage; the mask cuts them off at its
    // rounded edge.
    stage->object().Add<Mask>();
    auto glow = [&](Color c, std::string_view name) { return U::Sprite(stage, Art::Glow(), c, name, false); };

    U::Stretch(U::Sprite(stage, Art::Gradient(U::Hex("#26221E"), U::Hex("#0A0908")), {}, "Glass", false));
    U::Place(glow({1, 0.92f, 0.8f, 0.1f}, "TopLight"), 0.5f, 1, 0, inner * 0.45f, 520, inner * 1.2f);
    U::Place(glow(metal.mid.WithAlpha(0.1f), "Tint"), 0.5f, 0, 0, inner * 0.25f, 420, inner);
    auto floor =
        U::Sprite(stage, Art::Gradient(Black.WithAlpha(0.3f), Black.WithAlpha(0.85f)), {}, "Floor", false);
    U::BottomStrip(floor, 0, inner * 0.3f);
    if (ready) {
        auto warm = glow(U::Hex("#FFD58A").WithAlpha(0.55f), "Glow");
        // Above 39 feet counts as the long container. Setup below uses the same limit, and the
        // code on the label tests for less than 40, which for whole feet is the same border. All
        // three have to change together.
        const float doors = box.size > 39 ? 110 : 70;  // where its light falls
        U::Place(warm, 0.5f, 0, doors, inner * 0.42f - 85, 190, 170);
        auto pulse = warm->object().Add<Pulse>();
        pulse->speed = 0.8f;
        pulse->amount = 0.08f;
    }

    auto view = U::Stretch(U::New("Box3D", stage))->Add<Container3D>();
    view->Setup(box.origin, box.size > 39);
    view->phase = 3.7 * box.id;  // neighbours do not sway as one
    view->focusX = 0.2f;
    view->yaw = 38;
    view->pitch = -17;
    view->zoom = 0.8f;
    if (ready) {
        view->open = 0.16f;
        view->light = 0.9f;
    }

    // Clamped before the cast because it indexes an array: an origin of -1 takes entry 0 and one
    // of 7 takes entry 3.
    const auto line = ContainerArt::Owner[static_cast<size_t>(std::clamp(box.origin, 0, 3))];
    auto owner = Lux::T(stage, line, 10, metal.hi.WithAlpha(0.8f), Align::LowerRight, U::Wt::Bold);
    Lux::Abs(owner, 1, 0, 1, 0, -170, 8, -12, 22);
    auto number = Lux::T(stage, BoxNo(box) + " · " + (box.size < 40 ? "22G1" : "45G1"), 9,
                         White.WithAlpha(0.5f), Align::LowerLeft, U::Wt::Medium);
    Lux::Abs(number, 0, 0, 0, 0, 12, 8, 200, 20);
    auto tag = U::Img(stage, Black.WithAlpha(0.55f), 8, "Tag");
    Ui::Border(tag, 8, 0.12f);
    U::Place(tag, 0, 1, 10, -8, 150, 20);
    U::Stretch(Lux::T(tag, box.ship, 11, metal.hi.WithAlpha(0.95f), Align::MiddleCenter, U::Wt::SemiBold), 6,
               0, 6);
}
