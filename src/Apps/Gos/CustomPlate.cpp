// A plate that the player makes up himself. The server tells whether it is free, and sells it.
#include <algorithm>

#include "Apps/Gos/GosApp.h"
#include "Core/Art.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/OfPlayer.h"
#include "Game/Plates/CarPlates.h"
#include "Game/Plates/CustomPlates.h"
#include "Game/Plates/Plates.h"
#include "Game/Tables/Data.h"
#include "Game/Tables/RuleTables.h"
#include "Net/Wire/WirePlates.h"
#include "UI/Cars/MetalPlate.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/ServerAction.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;

namespace {

// As typed, and what the server said to it. Kept as long as the program runs.
struct Inquiry {
    // num and reg stay as typed; Typed() makes the clean form from them. error holds the server's
    // refusal and is never set together with reply.
    std::string num, reg, error;
    // Stored only when the server accepted the number. Null means that nothing good is known about
    // what is typed now.
    Net::Reply<NPlateCustomRes> reply;
};
Game::OfPlayer<Inquiry> inquiry;
ServerAction<NPlateCustomRes> asking{[](auto& reply) {
    if (!reply->ok) inquiry->reply = nullptr;  // somebody else has it now
}};

struct Wish {
    std::string num, reg;
    // The form in which the server is asked, such as "А777АА|77". It comes back as k in the reply,
    // and CustomPage compares the two.
    std::string Key() const { return num + "|" + reg; }
    std::string Pretty() const { return Plates::Pretty(num, reg); }
    Game::Refusal Error() const { return Plates::CustomError(num, reg); }
};
// The one place where the input is cleaned, so the preview, the check and the purchase all speak
// of the same number.
Wish Typed() { return {Plates::NormNum(inquiry->num), Strings::Trim(inquiry->reg)}; }

// The preview changes with every key, without a rebuild.
struct Preview {
    Ref<PlateView> plate;
    Ref<Text> tier, hint;
    std::vector<ObjectRef> answers;  // cards about the number that was typed before

    void Show() const {
        const auto wish = Typed();
        const bool valid = wish.Error().empty();
        // Worked out for unfinished input too, but used only when the number is valid.
        const int32_t rank = Plates::Tier(Plates::Score(wish.num, wish.reg));
        tier->SetText(valid ? Data::At(Plates::TierNames(), rank) : "Введите номер и регион");
        tier->SetColor(valid ? Plates::TierColor(rank) : White);
        hint->SetText(valid ? "Нажмите «Проверить» — сервер скажет, свободен ли номер" : "");
        // An unfinished number leaves the plate alone: after А777АА is cut to А777, the picture
        // still shows the last valid one.
        if (valid) plate->Set(wish.num, wish.reg);
    }
    void Typing() const {
        // The old answer was about the old text. It is dropped from the inquiry as well as from
        // the screen, or the next rebuild would bring it back.
        inquiry->reply = nullptr;
        inquiry->error.clear();
        // The page is not rebuilt while he types, so the cards are switched off in place. A
        // reference may be empty by then and is skipped.
        for (auto& card : answers)
            if (card) card->SetActive(false);
        Show();
    }
};

// The server -----------------------------------------------------------------------------------------------

void Check() {
    if (asking.MustWait()) return;
    const auto wish = Typed();
    auto why = wish.Error();
    // A number that is wrong in itself is reported first; the connection matters only for one
    // worth sending.
    if (why.empty()) why = Net::NeedOnline();
    if (!why.empty()) return Phone::I->Toast(why, true);
    auto answer = [](auto reply) {
        // Reply and error are set together, so one always clears the other. A refusal without
        // words gets a general text, since CustomPage shows the refusal card only for a non-empty
        // error.
        inquiry->reply = reply->ok ? reply : nullptr;
        inquiry->error = reply->ok ? "" : reply->error.empty() ? "Не удалось проверить номер" : reply->error;
    };
    // The key holds Cyrillic letters and a bar, which must be escaped to travel in a query.
    Net::Get<NPlateCustomRes>("/api/plates/custom?k=" + Http::Escape(wish.Key()), asking.Until(answer));
}

void Bought(const Wish& wish) {
    // The number is his now, so the card that offers it must not be drawn again.
    inquiry->reply = nullptr;
    // When this answer is lost, the registry brings the plate; it may also have been quicker.
    if (!Game::HasPlate(wish.num, wish.reg)) Game::AddPlate({wish.num, wish.reg});
    Sfx::Win();
    Phone::I->Res("", wish.Pretty() + " — в вашем резерве");
}

void Buy(const Wish& wish) {
    // Both refusals come before the payment, so he is not charged for a plate that he has or has
    // no room for.
    if (Game::HasPlate(wish.num, wish.reg)) return Phone::I->Toast("Этот номер уже ваш", true);
    if (Game::ReserveFull())
        return Phone::I->Toast(
            Strings::Format("В резерве максимум {0} номеров", {std::to_string(Game::PlateReserveMax)}), true);
    // The price comes from the same call as the one on the button. The handler keeps its own copy
    // of the wish, so he gets the plate that he paid for even if the fields have changed
    // meanwhile.
    asking.Pay({.sum = Plates::CustomPrice(wish.num, wish.reg),
                .title = "Госпошлина: свой номер",
                .refund = "Возврат: номер не выдан",
                .poor = "Недостаточно средств"},
               "/api/plates/custom", NPlateCustomReq{wish.Key()}, [wish](auto&) { Bought(wish); });
}

// Parts of the page ----------------------------------------------------------------------------------------

void Sample(Ui& ui, Preview& preview) {
    auto panel = Lux::Panel(ui, GosApp::M, GosApp::PanelTop, GosApp::PanelBottom,
                            GosApp::GoldHi.WithAlpha(0.14f), 18, 10);
    U::Stretch(U::Sprite(panel.deco, Art::Guilloche(9), Color{1, 0.9f, 0.7f, 0.06f}, "Guilloche", false));
    // A sample number until CustomPage calls Show, which puts the typed one in its place if that
    // is valid.
    preview.plate = GosApp::BigPlate(panel, 70, "А777АА", "77", 300);
    preview.tier = panel.W("", 18, U::Wt::Bold, White, Align::MiddleCenter);
    preview.hint = panel.W("", 12, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

void Fields(Ui& ui, const std::shared_ptr<Preview>& preview) {
    Ui box = GosApp::Box(ui, 14, 10);
    box.W("Придумайте номер", 16, U::Wt::Bold, White);
    // Keeps a reference to the text for as long as the field can be typed in. Pass only strings
    // that outlive the page, as those of inquiry do; a local one would be gone by the first key.
    auto field = [&](const char* hint, std::string& text, InputArgs args) {
        box.Input(
            hint, text,
            [preview, &text](auto& typed) {
                text = typed;
                preview->Typing();
            },
            args);
    };
    field("Номер, например А777АА", inquiry->num, {.limit = 6, .icon = Ic::Plate});
    field("Регион, например 77", inquiry->reg,
          {.limit = 3, .content = static_cast<int>(InputField::Content::Whole), .icon = Ic::Pin});
    box.W("Буквы только А В Е К М Н О Р С Т У Х (можно латиницей — заменим сами). Цифры 000 не выдаются.", 12,
          U::Wt::Regular, Lux::Dim);
    Lux::WideButton(box, asking ? "Проверяем…" : "Проверить номер", GosApp::M, Check,
                    {.icon = Ic::Search, .enabled = !asking, .h = 48});
}

// Gives back the card's outer object, so that Typing can hide the offer as soon as the number
// changes.
ObjectRef Free(Ui& ui, const Wish& wish) {
    auto card = Lux::Box(ui, LuxMetal::Emerald, 18, GosApp::CardTop, GosApp::CardBottom, 16, 10, 0.9f);
    Ui row = card.In(card.Row(-1, 8));
    row.Icon(Icons::Get(Ic::Check), 20, GosApp::Green);
    row.W("Номер свободен", 16, U::Wt::Bold, White);
    card.KV("Номер", wish.Pretty());
    // The tier comes from the server and is used as an index, so it is held between 0 and 4: a 7
    // would show as 4.
    const int32_t tier = std::clamp(inquiry->reply->tier, 0, 4);
    card.KV("Редкость", Data::At(Plates::TierNames(), tier), Plates::TierColor(tier));
    Lux::WideButton(card,
                    asking ? "Оформляем…" : "Забрать · " + Fmt::Rub(Plates::CustomPrice(wish.num, wish.reg)),
                    LuxMetal::Emerald, [wish] { Buy(wish); }, {.icon = Ic::Key, .enabled = !asking, .h = 48});
    return &card.rim->object();
}

ObjectRef Refused(Ui& ui) {
    auto card = Lux::Box(ui, LuxMetal::Crimson, 18, GosApp::CardTop, GosApp::CardBottom, 14, 6, 0.9f);
    Ui row = card.In(card.Row(-1, 8));
    row.Icon(Icons::Get(Ic::Warn), 18, GosApp::Red);
    row.W("Этот номер не подходит", 15, U::Wt::Bold, White);
    // This text may come from the server, so it is passed through Strings::Literal before it is
    // shown.
    card.W(Strings::Literal(inquiry->error), 13, U::Wt::Regular, GosApp::Red);
    return &card.rim->object();
}

}  // namespace

void GosApp::CustomPage(Ui& ui) {
    const auto wish = Typed();
    // Shared, because the input handlers go on using it after this function has returned.
    auto preview = std::make_shared<Preview>();
    Sample(ui, *preview);
    Fields(ui, preview);
    // A reply can arrive after he has typed something else. The offer is shown only if its key
    // matches the present number: an answer for А777АА|77 is not shown for А777АА|99.
    if (inquiry->reply && inquiry->reply->k == wish.Key())
        preview->answers.push_back(Free(ui, wish));
    else if (!inquiry->error.empty())
        preview->answers.push_back(Refused(ui));
    // Comes last, when Sample has filled in the plate and the labels, so the page opens with what
    // was typed before.
    preview->Show();
}

void GosApp::CustomBanner(const Ui& ui) {
    auto banner = Lux::Box(ui, M, 18, U::Hex("#1A2A4E"), CardBottom, 14, 0);
    Ui row = banner.In(banner.Row(56, 12));
    auto sample = U::New("Sample", row.Root);
    U::LE(sample, {.h = 56, .w = 118, .flexW = 0});
    MetalPlate::Build(sample, "А777АА", "77", 118);
    Ui column = row.In(row.Group(2));
    // Takes the width that the plate and the arrow leave, and may shrink to nothing, so a narrow
    // screen does not push the arrow out.
    U::LE(column.Root, {.w = 0, .flexW = 1, .minW = 0});
    column.W("Свой номер", 17, U::Wt::Bold, White)->SetWrap(false);
    row.Icon(Icons::Get(Ic::ChevronR), 14, GoldHi);
    // The press belongs to the whole banner, not only to the arrow.
    U::Pressable(banner.rim, [ui] { ui.Push("Свой номер", CustomPage); }, 0.97f);
}
