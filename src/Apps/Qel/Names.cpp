// What players have named and painted: clubs, companies, businesses, brands, themselves.
#include <algorithm>

#include "Apps/Qel/Kit.h"
#include "Apps/Qel/Naming.h"
#include "Apps/Qel/Sheets.h"
#include "Engine/Http.h"
#include "Engine/Strings.h"
#include "UI/Keyboard/IosKeyboard.h"
#include "UI/Keyboard/PhoneInput.h"
#include "UI/Online/Answer.h"
#include "UI/Online/StaffRights.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace QelUi {
namespace {

// The address depends on the search, so List hands Route() to Await at each build. Whatever
// changes the search or the names has to expire this answer, or the list would go on showing the
// earlier reply.
Answer<NNamedRes> names{"", {.every = 3600, .refusal = Refused}};

// Step is how far the paging buttons move; how many entries a page really holds is counted from
// the reply. The two have to agree, or pages would overlap or leave entries out between them.
constexpr int32_t Step = 40, LongestQuery = 40, LongestShown = 140;

struct Kind {
    const char *key, *label;
};
// Search::kind is an index into this table and the segments are drawn in its order. The key goes
// into the address as it stands, the label is what the staff read.
constexpr Kind kinds[] = {
    {"club", "Клубы"}, {"stock", "Биржа"}, {"work", "Бизнесы"}, {"brand", "Дилеры"}, {"photo", "Фото"}};

// What the list is asked for. NamesSheet sets query and skip anew at each opening but leaves kind
// alone, so the segment chosen last can still be the chosen one.
struct Search {
    int32_t kind = 0, skip = 0;
    std::string query = {};
};
Game::OfPlayer<Search> search;

// Every button that changes the search ends here, after it has set its own kind or query. The
// keyboard closes first, because an open one holds up rebuilding, and the answer expires before
// the rebuild so that List asks with the new Route(). A negative skip becomes 0.
void Look(const OpenSheet& sheet, int32_t skip) {
    IosKeyboard::Close();
    search->skip = std::max(0, skip);
    names.Expire();
    sheet.Rebuild();
}

std::string Route() {
    // The query is escaped because the search field invites entries like #15, and a bare # would
    // end the query part of a URL. With kind 1, skip 40 and "bar" this gives
    // kind=stock&skip=40&q=bar.
    return std::string("/api/qel/admin/named?kind=") + kinds[search->kind].key +
           "&skip=" + std::to_string(search->skip) + "&q=" + Http::Escape(search->query);
}

// One of them ---------------------------------------------------------------------------------------------

std::string FactsOf(const NNamed& it) {
    const auto sub = Literal(it.sub);
    if (it.kind == "photo") return sub + (it.bot ? " · бот" : "");
    // The dot is put in only after a sub that has text. Without a nick the owner is named by
    // number: owner 7 with the sub "X" reads "X · ID 7".
    return (sub.empty() ? "" : sub + " · ") +
           (it.ownerNick.empty() ? "ID " + std::to_string(it.owner) : "владелец " + Literal(it.ownerNick));
}

void Buttons(Ui& card, const NNamed& it, const OpenSheet& sheet) {
    Ui row = card.In(card.Row(38, 8));
    auto button = [&](const char* label, Action action, Btn style, bool enabled, Ic icon) {
        // Length has to count letters, not bytes: "Игрок" is 5 letters but 10 bytes in UTF-8. It
        // gets a share of 0.62 beside 1 for each longer label.
        const bool brief = Strings::Length(label) < 8;  // the others need the room
        U::LE(row.FlexButton(label, std::move(action), style,
                             {.icon = icon, .enabled = enabled, .h = 38, .textSize = 12}),
              {.flexW = brief ? 0.62f : 1});
    };
    // Brands and photos have no renaming, just the removal of their picture. Somebody without the
    // right still sees the button, but disabled.
    if (it.kind == "club" || it.kind == "stock" || it.kind == "work")
        button("Переименовать", [=] { RenameSheet(it, sheet); }, Btn::Glass, Can("rename"), Ic::Edit);
    button(
        it.kind == "photo" ? "Удалить фото" : "Удалить картинку", [=] { DeletePictureSheet(it, sheet); },
        Btn::Danger, Can("delphoto") && it.logo, Ic::Trash);
    // An owner of 0 or less is no player whose card could be opened.
    if (it.owner > 0)
        button("Игрок", [id = it.owner] { PlayerCard(std::to_string(id)); }, Btn::Glass, true, Ic::User);
}

void Thing(Ui& ui, const NNamed& it, const OpenSheet& sheet) {
    Ui card = ui.In(ui.Card(12, 8));
    Ui row = card.In(card.Row(56, 12));
    NamedPicture(row, it, 56);
    row.TwoLine(Tagged(it), FactsOf(it), 15);
    // The text is cut before Literal, so the limit of 140 counts what was written. The ellipsis
    // depends on the full length: 140 letters are shown without it, 141 with it.
    if (!it.desc.empty())
        card.W("«" + Literal(Strings::Cut(it.desc, LongestShown)) +
                   (Strings::Length(it.desc) > LongestShown ? "…" : "") + "»",
               12, U::Wt::Regular, Muted);
    Buttons(card, it, sheet);
}

// The list ------------------------------------------------------------------------------------------------

void SearchField(Ui& ui, const std::shared_ptr<std::string>& typed, const OpenSheet& sheet) {
    // Typing changes just the shared string; the list follows when find copies it, trimmed, into
    // the query. It starts at 0 because the old skip belonged to other results. The button and the
    // return key share it.
    const auto find = [=] {
        search->query = Strings::Trim(*typed);
        Look(sheet, 0);
    };
    ui.Input("Название, тег, ник владельца или #ID", *typed, [typed](auto& text) { *typed = text; },
             {.limit = LongestQuery, .icon = Ic::Search})
        ->onReturn = find;
    Ui row = ui.In(ui.Row(42, 8));
    row.FlexButton("Найти", find, {.icon = Ic::Search, .h = 42});
    // This looks at the query in force, not at the text being typed, so the reset appears once a
    // search has been made.
    if (search->query.empty()) return;
    row.FlexButton("Сбросить",
                   [=] {
                       // Both have to be cleared: the field is filled from typed at each build and
                       // would bring the old text back.
                       typed->clear();
                       search->query.clear();
                       Look(sheet, 0);
                   },
                   Btn::Glass, {.icon = Ic::Cross, .h = 42});
}

void Paging(Ui& ui, int32_t shown, int32_t total, const OpenSheet& sheet) {
    // When everything fits on one page no buttons are needed. The last page of many still gets
    // them: with a total of 95 and skip 80 it shows 15, and 80 + 15 < 95 is false, so just the way
    // forward is disabled.
    if (shown >= total) return;
    const int32_t skip = search->skip;
    Ui row = ui.In(ui.Row(42, 8));
    row.FlexButton("‹ Назад", [=] { Look(sheet, skip - Step); }, Btn::Glass, {.enabled = skip > 0, .h = 42});
    row.FlexButton("Далее ›", [=] { Look(sheet, skip + Step); }, Btn::Glass,
                   {.enabled = skip + shown < total, .h = 42});
}

void List(Ui& ui, const OpenSheet& sheet) {
    const auto reply = names.Await(ui, Route());
    if (!reply) return;
    if (reply->list.empty())
        return ui.Empty(
            Ic::Search, "Ничего не найдено",
            search->query.empty() ? "Здесь пока пусто." : "Попробуйте другое название или #ID владельца.");
    const auto shown = static_cast<int32_t>(reply->list.size());
    // The range counts from 1: skip 40 with 40 entries shown reads 41–80. It is left out when the
    // reply holds the whole list.
    ui.Sub("Найдено: " + std::to_string(reply->total) +
               (shown < reply->total ? " · показаны " + std::to_string(search->skip + 1) + "–" +
                                           std::to_string(search->skip + shown)
                                     : ""),
           12);
    for (auto& it : reply->list) Thing(ui, it, sheet);
    Paging(ui, shown, reply->total, sheet);
}

}  // namespace

// For the forms that rename or delete. The answer expires first, so that the rebuilt list asks
// again; if the sheet is gone by then, Rebuild does nothing.
void NamesChanged(const OpenSheet& list) {
    names.Expire();
    list.Rebuild();
}

void NamesSheet(const std::string& query) {
    search->query = query;
    search->skip = 0;
    // What an earlier opening left here may answer another query, so it is dropped before the new
    // sheet is built.
    names.Forget();
    auto typed = std::make_shared<std::string>(query);
    // The builder needs this object before Sheet() returns the view, so it is made empty and
    // filled by the assignment. It holds the view weakly, so the sheet and its own builder don't
    // keep each other alive.
    auto sheet = std::make_shared<OpenSheet>();
    sheet->view = Phone::I->Sheet(
        "Названия и фото",
        [typed, sheet](Ui& ui) {
            ui.Sub(
                "Гл. Администратор, ЗГА и владелец переименовывают клубы, компании на бирже и бизнесы и удаляют "
                "картинки: фото профиля, аватарки клубов, логотипы. Владелец получает уведомление с причиной, всё "
                "пишется в журнал. Фото в Телеге удаляются как раньше — «Удалить у всех (модерация)» на "
                "сообщении.");
            std::vector<std::string> labels;
            for (auto& kind : kinds) labels.emplace_back(kind.label);
            ui.Segments(labels, search->kind, [sheet](int i) {
                search->kind = i;
                Look(*sheet, 0);
            });
            SearchField(ui, typed, *sheet);
            List(ui, *sheet);
        },
        &th);
}

}  // namespace QelUi
