// The hall of fame: players whose ideas became part of the game.
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Wire/WireFame.h"
#include "UI/Ideas.h"
#include "UI/Ideas/Refused.h"
#include "UI/Links.h"
#include "UI/Online/Answer.h"
#include "UI/Online/PlayerSheet.h"
#include "UI/Phone.h"

using namespace Engine;
using Strings::Literal;

namespace Ideas {
namespace {

// Lives outside the sheet, so the builder can ask for it again at each redraw.
Answer<NFameRes> fame{"/api/halloffame", {.refusal = Failed}};
// Outlives the sheet too: opened again, it shows the tab that was used last.
int fameTab = 0;  // whoever plays

// Russian needs three forms: 1 идея, 2 идеи, 5 идей.
std::string Count(int64_t n, const char* one, const char* few, const char* many) {
    return std::to_string(n) + " " + Fmt::Plural(n, one, few, many);
}

// Place counts from 0: places 0 to 2 get a trophy in their own colour and a tinted card, and from
// 3 on it is a grey star.
void Author(Ui& ui, const NFameRow& row, size_t place) {
    constexpr std::string_view badges[] = {"#FFC93C", "#CBD5E1", "#F59E0B"};
    const bool best = place < std::size(badges);
    const auto shell = ui.Card(14, 8, best ? MaybeColor(U::Hex("#1F1A0B")) : MaybeColor());
    Ui line = ui.In(ui.In(shell).Row(-1, 12));
    line.IconBadge(best ? Ic::Trophy : Ic::Star, U::Hex(best ? badges[place] : "#64748B"), 40,
                   {.solid = true});
    line.TwoLine(
        Literal(row.nick) + " · " + Literal(row.title),
        Count(row.count, "идея", "идеи", "идей") + " в игре · последняя «" + Literal(row.last) + "»");
    // The id is copied, since the row belongs to a reply that may be gone by the time of the tap.
    U::Clickable(shell, [player = row.player] { NetUi::PlayerSheet(player); });
}

void Authors(Ui& ui, const NFameRes& reply) {
    if (reply.rows.empty())
        return ui.Empty(Ic::Trophy, "Пока пусто", "Первая реализованная идея появится здесь.");
    // The rank is the row's position in the reply; nothing is sorted here.
    for (size_t i = 0; i < reply.rows.size(); i++) Author(ui, reply.rows[i], i);
}

void ShowIdeas(Ui& ui, const NFameRes& reply) {
    if (reply.ideas.empty())
        return ui.Empty(Ic::Spark, "Пока пусто", "Первая реализованная идея появится здесь.");
    auto list = ui.List();
    for (auto& idea : reply.ideas)
        list.Item(
            Ic::Spark, U::Hex("#FFC93C"), Literal(idea.title),
            Literal(idea.nick) + " · " +
                (idea.talk < 1 ? "обсуждения ещё нет"
                               : Count(idea.talk, "сообщение", "сообщения", "сообщений") + " в обсуждении"),
            "Обсудить", [id = idea.id] {
                // The idea's number is also the number of its topic, so it opens the discussion
                // directly.
                Phone::I->Sheet("Идея #" + std::to_string(id),
                                [id](Ui& page) { Links::TopicPage(page, id); });
            });
}

}  // namespace

void FameSheet() {
    // Expired at each opening, before the builder awaits it, so that an old reply isn't taken for
    // a fresh one.
    fame.Expire();
    Phone::I->Sheet("Зал почёта", [](Ui& ui) {
        ui.Sub(
            "Игроки, чьи идеи вошли в игру. Пишите предложения в QEL: «Новое» → «Предложение» — лучшие "
            "реализуем. За каждую реализованную идею — место здесь.");
        const auto reply = fame.Await(ui);
        // Without a reply neither the tabs nor the lists are built.
        if (!reply) return;
        ui.Segments({"Авторы", "Идеи в игре"}, fameTab, [refresh = ui.Refresh](int tab) {
            // Stored before the refresh, because the builder reads the tab to choose the list.
            fameTab = tab;
            refresh();
        });
        fameTab == 0 ? Authors(ui, *reply) : ShowIdeas(ui, *reply);
    });
}

}  // namespace Ideas
