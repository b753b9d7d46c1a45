/*
 * Holds what the marketplace screens share: the theme, the lists of names, two building blocks of
 * pages, the server's last answers and the way to open a listing from elsewhere. A listing to be
 * opened travels in two steps: Open notes its id and starts the app, and the page built there
 * calls Pending, which pushes the listing's page a moment later. Invalidate expires all the
 * answers together after a change that touches several of them.
 */
#include "Apps/Market/MarketOnline.h"

#include <algorithm>

#include "Apps/Market/MarketApp.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Game/Tables/Data.h"
#include "Net/Link/Events.h"
#include "UI/Phone.h"

using namespace Engine;

namespace MarketOnline {

static Theme MakeTheme() {
    auto theme = Theme::Make("#8DBDF5", "#13213A", "#060A14", "#04070D", "#0D1524");
    theme.accent2 = U::Hex("#CFE4FF");
    theme.onAccent = U::Hex("#08111F");
    return theme;
}
const Theme Th = MakeTheme();

const Names ColorNames(Art::CarColorName.begin(), Art::CarColorName.end());
// A name's place in these lists is the index that filters and car models store, so a new name goes
// at the end; putting one in between would rename those after it.
const Names Bodies{"Седан",   "Хэтчбек", "Внедорожник", "Классика", "Минивэн / фургон",
                   "Автобус", "Тягач",   "Грузовик",    "Мотоцикл", "Квадроцикл"};
const Names Origins{"Россия", "Европа", "Япония", "Корея", "Китай", "США"};
const Names Kinds{"Легковой", "Автобус", "Тягач", "Грузовик"};
const Names Cats{"Все",   "Эконом", "Комфорт", "Бизнес", "Премиум", "Отечественные", "Грузовые и автобусы",
                 "Редкие"};

// An index out of range takes the nearest end: 12 in Kinds gives the last, -1 the first. names
// must not be empty, or clamp would get an upper bound of -1 below its lower bound of 0.
const std::string& NameAt(const Names& names, int32_t index) {
    return names[static_cast<size_t>(std::clamp(index, 0, static_cast<int32_t>(names.size()) - 1))];
}

std::string ModelName(int32_t model) {
    auto& all = Data::Cars();
    return model >= 0 && static_cast<size_t>(model) < all.size() ? all[static_cast<size_t>(model)].name
                                                                 : "Автомобиль";
}

// Blocks of a page ----------------------------------------------------------------------------------------

Lux::RimUi Box(const Ui& ui, int pad, float spacing, const LuxMetal& metal) {
    return Lux::Box(ui, metal, 18, CardTop, CardBottom, pad, spacing, 0.9f);
}

// text is passed through Strings::Literal here but title is not, so a title with words written by
// players has to be passed through it by the caller.
void Empty(Ui& ui, Ic icon, const std::string& title, const std::string& text) {
    Ui box = Lux::Box(ui, M, 20, CardTop, CardBottom, 22, 8);
    auto row = box.Row(52, 0, Align::MiddleCenter);
    Lux::EmblemLE(row, M, icon, 48);
    box.W(title, 16, U::Wt::Bold, White, Align::MiddleCenter);
    box.W(Strings::Literal(text), 13, U::Wt::Regular, Lux::Dim, Align::MiddleCenter);
}

// What the server last answered ---------------------------------------------------------------------------

Answer<NListingsRes> feed{"", {.every = 20, .bridge = true}};
// mine is awaited without a route and relies on the one given here, whereas feed gets FeedRoute()
// with each Await.
Answer<NListingsRes> mine{"/api/market/mine", {.news = &Net::DialogVersion}};
Answer<NListingsRes> listings{"", {.news = &Net::DialogVersion, .refused = "Объявление недоступно"}};
Answer<NDialogsRes> deals{"/api/dialogs", {.news = &Net::ChatVersion}};
Answer<NHistoryRes> history{"/api/market/history", {.news = &Net::DialogVersion}};

void Invalidate() {
    // The answers have different types and meet only in their base; a new one has to be added to
    // this list to be expired with the rest.
    for (AnswerBase* old : std::initializer_list<AnswerBase*>{&feed, &mine, &listings, &deals, &history})
        old->Expire();
}

// Opening a listing from elsewhere ------------------------------------------------------------------------

static Game::OfPlayer<int64_t> pendingOpen;  // the listing to show; 0 = none

// The id is noted before the app opens, so that the first page built finds it in Pending.
void Open(int64_t listing) {
    *pendingOpen = listing;
    Phone::I->OpenApp(AppId::Market, 0);
}

void Pending(Ui& ui) {
    if (*pendingOpen < 1) return;
    auto open = [ui] {  // a page cannot be pushed while one is being built
        // Taking the id also clears it, so if this runs again, or a second page has queued it too,
        // the listing is pushed once.
        if (const int64_t id = std::exchange(*pendingOpen, 0); id > 0)
            ui.Push("Объявление", [id](Ui& page) { ListingPage(page, id); });
    };
    ui.Live(open, 0.05f);
}

}  // namespace MarketOnline
