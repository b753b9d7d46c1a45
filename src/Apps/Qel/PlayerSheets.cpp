// Sheets that a player's card opens: a summons, a notice, a car as a gift.
#include <algorithm>
#include <map>

#include "Apps/Qel/Deeds.h"
#include "Apps/Qel/PlayerCard.h"
#include "Core/Art.h"
#include "Engine/Strings.h"
#include "Game/OfPlayer.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Net/Wire/WireShows.h"
#include "UI/Chat/TgChat.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Kit/ScrollKeep.h"
#include "UI/Phone.h"
#include "UI/Phone/Sfx.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// The sheets for a summons and a notice send through this one address; `action` in the request
// tells them apart.
constexpr auto Route = "/api/qel/admin/player";

// What one sheet's closures share while its text is being written. The sheet is held weakly, since
// its own build closure holds these words and a strong pointer back would keep both alive. Close()
// therefore does nothing once the sheet is gone. A summons leaves `title` empty.
struct Words {
    int64_t player;
    std::string nick;
    std::string title = {}, text = {};
    std::weak_ptr<SheetView> sheet = {};

    void Close() const {
        if (auto open = sheet.lock()) open->Close();
    }
};
using WordsPtr = std::shared_ptr<Words>;
// A draft outlives its sheet: close it, open it for the same player again, and the title and text
// are still there. A successful sending takes the entry out.
Game::OfPlayer<std::map<int64_t, WordsPtr>> notices;  // not sent yet, by player

// Runs `done` first and shows the server's note after it, so for a notice the note follows the
// toast of success. `done` is called from the answer alone, and what it closes or erases stays as
// it was until then.
void Measure(const NStaffPlayerReq& request, Action done) {
    IosKeyboard::Close();
    Do<NStaffPlayerRes>(Route, request,
                        [done = std::move(done)](auto& answer) {
                            done();
                            if (!answer->note.empty()) Phone::I->Toast(Literal(answer->note));  // he is away
                        },
                        {.same = SameMeasure(request)});
}

// Both buttons of the summons end here, with or without a request before it. The room's name comes
// from the player's id, so player 42 leads to "qel:42" either way. The sheet and the card are
// closed before the chat opens.
void OpenRoom(const Words& w, const Action& closeCard) {
    w.Close();
    closeCard();
    TgChat::Open("qel:" + std::to_string(w.player), "QEL · " + w.nick);
}

}  // namespace

void SummonSheet(int64_t player, const std::string& nick, Action closeCard) {
    // Made anew at each opening, so an unsent topic is not kept, unlike the draft of a notice.
    auto w = std::make_shared<Words>(Words{player, nick});
    w->sheet = Phone::I->Sheet(
        "Приватная беседа",
        [w, closeCard](Ui& ui) {
            const auto name = Literal(w->nick);
            ui.Sub(
                name +
                    " получит сообщение во весь экран и сразу попадёт в отдельную комнату с администрацией. "
                    "Переписку видят только он и администраторы QEL (вкладка «Чаты» в Телеге). "
                    "Сам он оттуда не выйдет: после беседы отпустите его в карточке игрока.",
                12);
            ui.Caption("Тема (необязательно)");
            ui.Input("Например: проверка сделки с BMW", w->text, [w](auto& text) { w->text = text; },
                     {.limit = 120, .icon = Ic::Text});
            ui.Button("Вызвать " + name,
                      [w, closeCard] {
                          // The topic may be empty, so nothing is checked here. The room opens
                          // when the answer comes. The closures copy `w` and `closeCard`, because
                          // this function has returned long before that.
                          Measure({.player = w->player, .action = "summon", .reason = Strings::Trim(w->text)},
                                  [=] { OpenRoom(*w, closeCard); });
                      },
                      {.icon = Ic::Shield, .textSize = 15});
            // Sends no measure: he gets no summons, and only the looker's own screen moves to the
            // room.
            ui.Button("Открыть беседу без вызова", [w, closeCard] { OpenRoom(*w, closeCard); }, Btn::Ghost,
                      {.icon = Ic::Comment, .h = 40});
        },
        &th);
}

void NotifySheet(int64_t player, const std::string& nick) {
    // The lookup makes an empty slot for a player without a draft, and the next line fills it. `w`
    // is a reference into the map, but the lambdas below copy the pointer itself, so they stay
    // valid after the slot is erased.
    auto& w = (*notices)[player];
    if (!w) w = std::make_shared<Words>(Words{player, nick});
    auto send = [w] {
        // Counted after trimming, so spaces alone do not pass as a text. On refusal the sheet
        // stays open with what was typed.
        if (Strings::Length(Strings::Trim(w->text)) < NBroadcastReq::ShortestText)
            return Phone::I->Toast("Напишите текст", true);
        Measure({.player = w->player,
                 .action = "notify",
                 .reason = Strings::Trim(w->text),
                 .title = Strings::Trim(w->title)},
                [w] {
                    // The closure's own pointer keeps the words alive through this, so `w->player`
                    // can serve as the key and the sheet can still be closed on the next line.
                    // Erasing makes the next notice to him start blank.
                    notices->erase(w->player);
                    w->Close();
                    Sfx::Win();
                    Phone::I->Toast("Уведомление отправлено");
                });
    };
    w->sheet = Phone::I->Sheet(
        "Уведомление игроку",
        [w, send](Ui& ui) {
            const auto name = Literal(w->nick);
            ui.Sub("Появится у " + name +
                       " во весь экран поверх игры. Если он не в сети — увидит при входе в ближайшие 7 дней.",
                   12);
            ui.Caption("Заголовок");
            ui.Input("Например: Предупреждение", w->title, [w](auto& text) { w->title = text; },
                     {.limit = NBroadcastReq::LongestTitle, .icon = Ic::Text});
            ui.Caption("Текст");
            ui.Input("Что нужно сказать игроку", w->text, [w](auto& text) { w->text = text; },
                     {.limit = NBroadcastReq::LongestText, .icon = Ic::Megaphone, .lines = 4});
            ui.Button("Отправить " + name, send, {.icon = Ic::Megaphone, .textSize = 15});
        },
        &th);
}

// A car as a gift ------------------------------------------------------------------------------------------

namespace {

// The choice so far. `model` is an index into Data::Cars(), -1 until a car is picked; `year` means
// something only after that. `color` is an index into Art::CarColorHex. The card is held strongly,
// because the gift is sent through it.
struct Gift {
    CardPtr card;
    std::string search = {};
    int32_t model = -1, year = 0, color = 0;
    std::weak_ptr<SheetView> sheet = {};

    void Rebuild() const {
        if (auto open = sheet.lock()) open->Rebuild();
    }
};
using GiftPtr = std::shared_ptr<Gift>;

void Years(Ui& box, const GiftPtr& gift, const CarModel& model) {
    constexpr int32_t most = 12;
    box.Caption("Год");
    Ui row = box.In(box.Flow());
    // Offers the last 12 years of the model at most. Built 2000 to 2020, it starts at max(2000,
    // 2009) = 2009 and gives 12 chips; built 2015 to 2020, it starts at 2015 and gives 6.
    for (int32_t year = std::max(model.y0, model.y1 - most + 1); year <= model.y1; year++) {
        const bool on = year == gift->year;
        U::Clickable(row.Chip(std::to_string(year), on ? box.T.accent : U::Hex("#475569"),
                              {.solid = on, .textSize = 13}),
                     [=] {
                         gift->year = year;
                         gift->Rebuild();
                     });
    }
}

void Swatches(Ui& box, const GiftPtr& gift) {
    box.Caption("Цвет");
    auto row = box.Flow();
    // The index itself is sent as the colour, so the order of Art::CarColorHex is part of what the
    // server is told.
    for (int32_t i = 0; i < static_cast<int32_t>(Art::CarColorHex.size()); i++) {
        auto swatch = U::Img(row, U::Hex(Art::CarColorHex[static_cast<size_t>(i)]), 14, "Swatch");
        U::LE(swatch, 28, 28);
        Ui::Border(swatch, 14, 0.25f);
        if (i == gift->color) {
            auto ring = U::Sprite(swatch, Art::RingThick(), White, "Ring");
            // Negative insets let the ring stand out by 4 on each side: 36 across around a swatch
            // of 28.
            U::Stretch(ring, -4, -4, -4, -4);
        }
        U::Clickable(swatch, [=] {
            gift->color = i;
            gift->Rebuild();
        });
    }
}

// Sends through the card, which adds its player and reason to the request. The sheet is closed
// right after Send, not in a callback of its answer.
void Give(const GiftPtr& gift) {
    const auto& model = Data::At(Data::Cars(), gift->model);
    Confirm("Выдать " + model.name + " игроку " + gift->card->Nick() + "?",
            "Машина появится в его гараже. Действие попадёт в журнал.", [=, name = model.name] {
                gift->card->Send({.action = "givecar",
                                  .title = name,
                                  .model = gift->model,
                                  .year = gift->year,
                                  .color = gift->color});
                if (auto open = gift->sheet.lock()) open->Close();
            });
}

void Chosen(Ui& ui, const GiftPtr& gift) {
    // Also keeps -1 away from the table lookup below.
    if (gift->model < 0) return;
    const auto& model = Data::At(Data::Cars(), gift->model);
    Ui box = ui.In(ui.Card(14, 8));
    box.W(model.name, 17, U::Wt::Bold);
    Years(box, gift, model);
    Swatches(box, gift);
    ui.Button("Выдать " + model.name + ", " + std::to_string(gift->year), [gift] { Give(gift); },
              {.icon = Ic::Gift, .h = 46});
}

void Models(Ui& ui, const GiftPtr& gift) {
    constexpr int most = 40;
    const SearchFor wanted(gift->search);
    std::vector<int32_t> found;
    // Goes in table order and stops at 40 matches, so a car further down is reached by a narrower
    // search. Custom models are passed over.
    for (int32_t i = 0; i < static_cast<int32_t>(Data::Cars().size()) && found.size() < most; i++) {
        const auto& model = Data::At(Data::Cars(), i);
        if (!model.custom && wanted.In(model.name)) found.push_back(i);
    }
    if (found.empty()) {
        ui.Sub("Ничего не найдено.", 12);
        return;
    }
    auto list = ui.List();
    for (int32_t i : found) {
        const auto& model = Data::At(Data::Cars(), i);
        const bool on = i == gift->model;
        list.Item(Ic::Car, on ? ui.T.accent : Grey, model.name,
                  std::to_string(model.y0) + "–" + std::to_string(model.y1) + " · " +
                      std::to_string(model.hp) + " л.с.",
                  on ? "✓" : "", [=, last = model.y1, page = ui.Root] {
                      gift->model = i;
                      // Picking a model resets the year to its last one, since a year left from
                      // another model could lie outside this one's range. The colour stays, as the
                      // palette is the same for all models.
                      gift->year = last;
                      gift->Rebuild();
                      // The block of the chosen car is drawn above the list, out of sight for
                      // someone who has scrolled down to pick.
                      ScrollKeep::ToTop(page);  // there it is coloured and given
                  });
    }
}

}  // namespace

void GiveCarSheet(const CardPtr& card) {
    auto gift = std::make_shared<Gift>(Gift{card});
    gift->sheet = Phone::I->Sheet(
        "Выдать машину · " + card->Nick(),
        [gift](Ui& ui) {
            // A hint only: the sheet still lets him choose and press the button.
            if (!gift->card->HasReason())
                ui.Sub("Сначала впишите причину в карточке игрока — без неё сервер не примет выдачу.", 12);
            auto field =
                ui.Input("Марка или модель", gift->search, [gift](auto& text) { gift->search = text; },
                         {.limit = 40, .icon = Ic::Search});
            // Typing just stores the text. The list is filtered when editing ends, so the field is
            // not rebuilt under the keyboard at each letter.
            field->onEndEdit = [gift](auto&) { gift->Rebuild(); };
            Chosen(ui, gift);
            Models(ui, gift);
        },
        &th);
}

}  // namespace QelUi
