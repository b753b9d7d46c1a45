/*
 * Builds the sheet about VIP: the card with name and term, the days left, what the player would
 * have saved, the comparison and the perks. Content draws them from top to bottom with one reading
 * of the VIP state, and watches that state to redraw when it changes. The term on the card and the
 * days left both come from Until. WouldSave adds up the sums from the player's own debts and
 * payments, while the perks are fixed texts.
 */
#include "UI/Shows/VipUi.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Lasts.h"
#include "Game/Model.h"
#include "Game/Money/Dues.h"
#include "Game/Plates/PlateTrade.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Session.h"
#include "Net/Sync/Social.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Motion/Motion.h"
#include "UI/Phone.h"
#include "UI/Shows/FrameArt.h"
#include "UI/Widgets.h"

using namespace Engine;

namespace VipUi {
namespace {

constexpr Color Grey = U::Hex("#8E8E93"), Brown = U::Hex("#3D2A02");

struct Perk {
    Ic icon;
    const char *title, *text;
};
// Content makes one cell of each, in this order. These are plain texts, not tied to the rules of
// the game: a figure such as the 85% stands here and again in Compare, and both must be changed
// together.
constexpr std::array Perks{
    Perk{Ic::Cash, "+50% к зарплате",
         "На подработке сервиса и в бизнесах других игроков — каждая смена в полтора раза дороже"},
    Perk{Ic::Doc, "Без налогов и штрафов",
         "Ни транспортного налога, ни штрафов ГИБДД; налог бизнеса 0%, проверок ФНС нет"},
    Perk{Ic::Check, "ОСАГО и КАСКО бесплатно", "Оформляются сами на 360 дней на каждую машину"},
    Perk{Ic::Bank, "Кредиты −40%",
         "Ставка кредита наличными и под залог; ипотека, микрозайм и кредитка — без скидки"},
    Perk{Ic::Tag, "5 машин на ReruDuvoе", "Вместо 3 — и ваши объявления выше остальных"},
    Perk{Ic::Bank, "Госвыкуп 85%", "Машины государству и недвижимость — за 85% вместо 75%"},
    Perk{Ic::Shield, "Задержание без изъятия",
         "При погоне и обыске машины, деньги и бизнес остаются при вас"},
    Perk{Ic::Star, "Красивые номера", "Шанс на красивый, редкий и блатной номер в 2–3 раза выше"},
    Perk{Ic::Factory, "Дилер без налога",
         "Продажи своего автобренда — без налога 13%, прибыль бизнеса — без налога 15%"},
    Perk{Ic::Gift, "Золотая ветка «Мандарины»",
         "Вторая линия наград пропуска и шанс на машину подороже в контейнере"},
    Perk{Ic::Comment, "Золотой ник в «Телеге»",
         "Золотое имя, ободок у аватарки и пометка VIP — вас видно сразу"},
};

// The card --------------------------------------------------------------------------------------------------

// A text in an empty field of the picture, given as shares of its sides, counted from its upper left corner.
struct Place {
    // y grows downwards here, with 0 at the upper edge; Field turns it round for the anchors.
    float x0, x1, y0, y1;
};
void Field(ObjectArg card, const std::string& text, const Place& at, int size, Align align) {
    auto field = Ellipsis::Line(card, text, size, U::Hex("#F4DFA4"), U::Wt::SemiBold, align);
    auto& rect = field->object().rect;
    // The anchors count y from below, so y1 gives the lower edge and y0 the upper one. For the
    // name, y0 0.5085 and y1 0.5701 become 0.4199 and 0.5015. The extra hundredth narrows the
    // field at the sides and makes it a little taller. As these are shares, the text stays on its
    // spot at any size of the card.
    rect.SetAnchors({at.x0 + 0.01f, 1 - at.y1 - 0.01f}, {at.x1 - 0.01f, 1 - at.y0 + 0.01f});
    rect.SetOffsets({0, 0}, {0, 0});
    // A nick may contain something that looks like markup; it must appear as typed.
    field->SetTags(false);
    field->SetBestFit(7, size);
    field->object().Add<Shadow>()->Set(Black.WithAlpha(0.6f), {1, -1});
}

// The lettering for a card without its picture: the name at the lower left and a large "VIP" at
// the top. The date has no place on it.
void DrawnCard(ObjectArg card, const std::string& name) {
    auto text = Ellipsis::Line(card, name, 15, Brown, U::Wt::SemiBold, Align::LowerLeft);
    text->SetTags(false);
    U::Place(text, 0, 0, 22, 38, 260, 22);
    U::Place(U::TxtW(card, "VIP", 44, Brown, Align::UpperLeft, U::Wt::Bold), 0, 1, 22, -16, 160, 54);
}

void Card(Ui& ui, bool vip) {
    auto stage = U::New("Stage", ui.Root);
    U::LE(stage, 236);
    auto halo = U::Sprite(stage, Art::Glow(), Gold.WithAlpha(0.55f), "Halo", false);
    U::Place(halo, 0.5f, 0.5f, 0, 0, 560, 360);
    auto pulse = halo->object().Add<Pulse>();
    pulse->speed = 0.5f;
    pulse->amount = 0.12f;
    // The card hangs in an object of its own, so that picture, texts and shine float as one while
    // the halo stays where it is.
    auto floating = U::Place(U::New("Float", stage), 0.5f, 0.5f, 0, 0, 334, 204);
    floating->Add<Float>()->amp = 4;

    const auto art = Art::Shipped("VendaroBrand/vip_card");
    auto card = art ? U::Sprite(floating, art, {}, "Card", false)
                    : U::Sprite(floating, Art::RoundGradient(U::Hex("#FFE7A3"), U::Hex("#A8740A")), {},
                                "Card", false);
    if (!art) {
        // The small drawn gradient is sliced so that its round corners keep their shape when it is
        // stretched over the card.
        card->SetMode(Image::Mode::Sliced);
        card->SetMultiplier(2.909091f);
    }
    U::Stretch(card);
    auto shine = card->object().Add<FrameShine>();
    // The width of the floating object. FrameShine moves its band 0.8 of this to either side,
    // about 267, while the card's edge is at 167, so the light begins and ends outside the card.
    shine->size = 334;
    shine->alpha = 0.5f;

    const auto name = Strings::Upper(Net::Me ? Net::Me->nick : Widgets::PlayerName());
    // The fields below are measured on the picture and would fit nothing on the drawn card.
    if (!art) return DrawnCard(card, name);
    Field(card, name, {0.1188f, 0.5221f, 0.5085f, 0.5701f}, 13, Align::MiddleLeft);
    Field(card, vip ? Clock::Format(static_cast<double>(Until()), "dd.MM.yyyy") : "не активен",
          {0.3442f, 0.513f, 0.6444f, 0.6953f}, 12, Align::MiddleCenter);
}

void DaysLeft(Ui& ui) {
    // A day that has begun counts as a whole one: 90,000 seconds left are 1.04 days and show as 2.
    // A term that has passed gives 0, not a negative number.
    const auto days =
        static_cast<int64_t>(std::max(0.0, std::ceil((static_cast<double>(Until()) - Game::Now()) / 86'400)));
    Ui row = ui.In(ui.Row(26, 8, Align::MiddleCenter));
    row.Chip("осталось " + Fmt::Days(days), U::Hex("#163322"), {.ink = Signal::Green, .solid = true});
}

// What it saves ---------------------------------------------------------------------------------------------

std::string SavingsLine(const Saved& saved) {
    std::string line;
    if (saved.debt >= 1) line = "Сейчас долг по штрафам и налогам " + Fmt::Rub(saved.debt);
    if (saved.spent >= 1)
        line += std::string(saved.debt > 0 ? ", а за последние операции " : "За последние операции ") +
                "ушло " + Fmt::Rub(saved.spent) + " на налоги, штрафы и страховки";
    return line + ". С VIP — 0 ₽.";
}

// With VIP there is a fixed reminder of what works. Without it the player's own sum is shown,
// debts and past payments together: 1,500 owed and 3,200 paid give 4,700. If both are zero there
// is no card at all.
void Summary(Ui& ui, bool vip) {
    if (vip) {
        Ui card = ui.In(ui.Card(16, 4, U::Hex("#15200F")));
        card.W("VIP работает", 13, U::Wt::SemiBold, U::Hex("#86EFAC"));
        card.W("Налоги и штрафы — 0 ₽, смены +50%, страховки бесплатно", 15, U::Wt::SemiBold, White);
        return;
    }
    const auto saved = WouldSave();
    if (saved.debt + saved.spent <= 0) return;
    Ui card = ui.In(ui.Card(16, 4, U::Hex("#1F1A0B")));
    card.W("С VIP вы бы не заплатили", 13, U::Wt::SemiBold, U::Hex("#C9A94A"));
    card.W(Fmt::Rub(saved.debt + saved.spent), 28, U::Wt::Bold, Gold);
    card.W(SavingsLine(saved), 12, U::Wt::Regular, Grey);
}

// The table -------------------------------------------------------------------------------------------------

void TableCell(ObjectArg row, std::string_view text, int size, Color color, U::Wt weight, float share) {
    // A share above 1 marks the first column, which holds the names and is aligned left; the
    // values are centred.
    auto cell = U::TxtW(row, text, size, color, share > 1 ? Align::MiddleLeft : Align::MiddleCenter, weight);
    // With no width of their own, cells divide the row by share alone, so the columns line up from
    // row to row however long the texts are. At 1.4, 1 and 1, a row with 340 to give splits into
    // 140, 100 and 100.
    U::LE(cell, {.w = 0, .flexW = share, .minW = 0});
}

ObjectRef TableRow(ObjectArg panel, std::string_view name, float height, Color ground) {
    auto row = U::Img(panel, ground, 0, name);
    U::LE(row, height);
    U::HL(row, 6, 14, 14, 0, 0);
    return &row->object();
}

void Table(Ui& ui) {
    constexpr float wide = 1.4f;
    auto panel = U::Img(ui.Root, U::Hex("#141210"), 20, "Compare");
    Ui::Border(panel, 20, 0.08f);
    U::VL(panel, 0, 0, 0, 6, 6);
    auto head = TableRow(panel, "Hdr", 34, Clear);
    TableCell(head, "", 12, Grey, U::Wt::SemiBold, wide);
    TableCell(head, "Обычный", 12, Grey, U::Wt::SemiBold, 1);
    TableCell(head, "VIP", 13, Gold, U::Wt::Bold, 1);
    // Tints the first line, the third and so on; the heading is left out of the count.
    bool odd = true;
    for (auto& line : Compare()) {
        auto row = TableRow(panel, "Row", 40, odd ? White.WithAlpha(0.03f) : Clear);
        TableCell(row, line.what, 12, White, U::Wt::Medium, wide);
        TableCell(row, line.usual, 12, Grey, U::Wt::Regular, 1);
        TableCell(row, line.vip, 12, Gold, U::Wt::Bold, 1);
        odd = !odd;
    }
}

void PerkCell(Ui& grid, const Perk& perk) {
    auto cell = U::Img(grid.Root, U::Hex("#1C1C1E"), 20, "Perk");
    Ui::Border(cell, 20, 0.1f);
    // The glow is placed over the upper left corner and reaches beyond the cell; the mask cuts it
    // to the cell's shape.
    cell->object().Add<Mask>();
    auto glow = U::Sprite(cell, Art::Glow(), Gold.WithAlpha(0.22f), "G", false);
    U::Place(glow, 0, 1, -50, 50, 180, 160);
    // Otherwise the column set up on the next line would stack the glow like one of the texts.
    U::NoLayout(glow);
    U::VL(cell, 6, 14, 14, 14, 12);
    // The column lays out this row, not the disc, so the disc keeps its 34 by 34 and stays at the
    // left.
    auto row = U::New("Ic", cell);
    U::LE(row, 34);
    auto disc = U::Sprite(row, Art::CircleGradient(U::Hex("#FFE08A"), U::Hex("#C98A0C")), {}, "Disc");
    U::Place(disc, 0, 0.5f, 0, 0, 34, 34);
    U::Stretch(U::Sprite(disc, Icons::Get(perk.icon), Brown), 8, 8, 8, 8);
    U::TxtW(cell, perk.title, 14, White, Align::UpperLeft, U::Wt::SemiBold);
    U::TxtW(cell, perk.text, 11, Grey, Align::UpperLeft, U::Wt::Regular);
}

// The chance of any result but the first in the odds, in percent. If the first entry is 80, this
// gives 20%. It is read from the odds of the game, so this line of the comparison follows them by
// itself.
std::string NicePlate(bool vip) {
    return Fmt::UpTo(100 - static_cast<double>(Game::SpinOddsFor(vip).front()), 1) + "%";
}

}  // namespace

// The lines of the comparison, in the order in which Table shows them. Only the plates are
// computed; the other values are texts to be kept in step with the rules and with Perks.
std::vector<Row> Compare() {
    return {
        {"Зарплата за смену", "×1", "+50%"},
        {"Налоги и штрафы", "платите", "0 ₽"},
        {"ОСАГО и КАСКО", "покупаете", "бесплатно"},
        {"Кредит наличными и под залог", "обычная ставка", "−40%"},
        {"Машин на ReruDuvoе", "3", "5 + выше в ленте"},
        {"Госвыкуп и недвижимость", "75%", "85%"},
        {"Красивый номер и лучше", NicePlate(false), NicePlate(true)},
        {"Налог бизнеса / дилера", "до 9% / 13%", "0%"},
        {"Задержание полицией", "изъятие незаконного", "без изъятия"},
    };
}

// What a VIP player doesn't pay, by how the bank's lines begin. A tow, a forger's fine and the dues of a company he
// pays like all others.
static bool Spared(std::string_view title) {
    // Only the beginning is compared, so whatever follows it in a title doesn't matter, but a word
    // put before it hides the payment from the sum. A change to how the bank words these lines
    // must be made here too.
    constexpr std::string_view dues[] = {"Транспортный налог",           "Штраф ГИБДД", "Штраф ДПС",
                                         "Штраф по итогам проверки ФНС", "ОСАГО",       "КАСКО"};
    return std::ranges::any_of(dues, [=](auto due) { return title.starts_with(due); });
}

// Debt is what is still owed, taxes and unpaid fines; spent is what has already left the account
// for things that VIP spares. Without a loaded game the result is returned as it was created.
Saved WouldSave() {
    Saved saved;
    if (!Game::S) return saved;
    saved.debt = Game::TotalTaxDebt();
    for (auto& fine : Game::S->fines) saved.debt += Game::FineToPay(*fine);
    for (auto& payment : Game::S->txns)
        if (payment->amount < 0 && Spared(payment->title)) saved.spent -= payment->amount;
    return saved;
}

void Content(Ui& ui) {
    const bool vip = Net::IsVip();
    // `vip` is captured by value and remains the state that was drawn. When VIP starts or runs out
    // while the sheet is open, the two differ and the sheet is built anew.
    ui.Live([vip, refresh = ui.Refresh] {
        if (vip != Net::IsVip()) refresh();
    });
    Card(ui, vip);
    if (vip) DaysLeft(ui);
    // The summary draws on the saved game, so it is left out while none is loaded; the rest can do
    // without.
    if (Game::S) Summary(ui, vip);
    ui.Section("Обычный игрок и VIP");
    Table(ui);
    ui.Section("Все привилегии");
    Ui grid = ui.In(ui.Grid(2, 140));
    for (auto& perk : Perks) PerkCell(grid, perk);
    ui.Section("Как это работает");
    Ui card = ui.In(ui.Card(16, 8));
    card.KV("Где взять", "пропуск, приглашения, промокоды");
    card.KV("Срок", "в реальных днях");
    card.KV("Продление", "дни прибавятся к сроку");
}

// What the server said comes first, even if it is 0. The copy in the saved game serves only while
// there is no Net::Me, and without either the answer is 0.
int64_t Until() { return Net::Me ? Net::Me->vipUntil : Game::S ? Game::S->vipCache : 0; }

void Sheet() { Phone::I->Sheet("VIP-статус", Content); }

}  // namespace VipUi
