// The tab "Сообщения": the talks about deals.
#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Events.h"
#include "Net/PlayerSheet.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {

constexpr double AskAgainAfter = 4;  // seconds

static void Row(ListUi& list, const NDialog& dialog) {
    Ui page = list.Custom();
    auto holder = page.Row(-1, 12);
    holder->Get<LineGroup>()->SetPadding({0, 0, 8, 8});
    U::LE(holder, {.minH = 62});
    Ui row = page.In(holder);
    NetUi::Ava(row, dialog.avatar, dialog.nick, 44, dialog.online, dialog.with, dialog.photo);
    auto texts = row.TwoLine(Literal(dialog.nick), Literal(dialog.last));
    for (auto& line : texts->GetInside<Text>()) line->SetWrap(false);
    texts->Add<RectClip>();
    auto age = row.W(Fmt::Ago(NetUi::Ago(dialog.time)), 12, U::Wt::Regular, row.T.sub2, Align::MiddleRight);
    age->SetWrap(false);
    U::LE(age, {.flexW = 0});
    U::Pressable(
        holder, [dialog] { ProfileLinks::OpenChat(dialog.channel, dialog.nick, dialog.photo); }, 0.985f);
}

// A new message makes the list old; it is asked for when the app is drawn anew.
static void WatchMessages(Ui& ui) {
    ui.Live(
        [seen = Net::ChatVersion]() mutable {
            if (std::exchange(seen, Net::ChatVersion) != Net::ChatVersion) dealsAt = Expired;
        },
        1);
}

void Deals(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    Net::ViewingChannel.clear();
    if (Due(dealsAt, AskAgainAfter)) Net::Get<NDialogsRes>("/api/dialogs", Keep(deals));
    if (!deals) return NetUi::Loading(ui, "Загрузка…");

    std::vector<NDialog> chats;
    for (auto& dialog : deals->dialogs)
        if (dialog.channel.starts_with("deal:")) chats.push_back(dialog);
    Lux::Header(ui, "Чаты сделок", "Сообщения", Ice, [count = static_cast<int64_t>(chats.size())] {
        if (count == 0) return std::string();
        return std::to_string(count) + " " + Fmt::Plural(count, "диалог", "диалога", "диалогов");
    });
    if (chats.empty()) {
        Empty(ui, Ic::Comment, "Сообщений нет",
              "Чаты сделок появятся, когда вы предложите цену или вам напишет покупатель.");
    } else {
        auto list = Lux::List(ui, M, CardTop, CardBottom);
        for (auto& chat : chats) Row(list, chat);
    }
    WatchMessages(ui);
}

}  // namespace MarketOnline
