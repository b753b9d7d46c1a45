// The tab "Сообщения": the talks about deals.
#include "Apps/Market/Trade.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Net/Link/Events.h"
#include "UI/Chat/TgChat.h"
#include "UI/Kit/Ellipsis.h"
#include "UI/Online/PlayerSheet.h"

using namespace Engine;
using Strings::Literal;

namespace MarketOnline {

// Lists the player's talks about deals. Deals takes the shared `deals` reply, keeps the dialogs
// whose channel starts with "deal:" and hands them to Row one by one; with none left it shows a
// notice. Row lays out the avatar, the name over the last message, and the age, and a press opens
// the chat.
static void Row(ListUi& list, const NDialog& dialog) {
    Ui page = list.Custom();
    auto holder = page.Row(-1, 12);
    holder->Get<LineGroup>()->SetPadding({0, 0, 8, 8});
    U::LE(holder, {.minH = 62});
    Ui row = page.In(holder);
    NetUi::Ava(row, dialog.avatar, dialog.nick, 44, dialog.online, dialog.with, dialog.photo);
    auto texts = U::New("Texts", holder);
    U::VL(texts, 2);
    // The texts take whatever width is left and may shrink to nothing, so a long message is cut
    // short and does not push the age out.
    U::LE(texts, {.w = 0, .flexW = 1, .minW = 0});
    Ellipsis::Line(texts, Literal(dialog.nick), 16, row.T.text, U::Wt::SemiBold);
    // The preview has one line, so line breaks become spaces.
    Ellipsis::Line(texts, Literal(Strings::Replace(dialog.last, "\n", " ")), 13, row.T.sub, U::Wt::Regular);
    auto age = row.W(Fmt::Ago(NetUi::Ago(dialog.time)), 12, U::Wt::Regular, row.T.sub2, Align::MiddleRight);
    age->SetWrap(false);
    U::LE(age, {.flexW = 0});
    // The dialog is copied, because the vector it comes from ends with Deals.
    U::Pressable(holder, [dialog] { TgChat::Open(dialog.channel, dialog.nick, dialog.photo); }, 0.985f);
}

void Deals(Ui& ui) {
    if (NetUi::Offline(ui)) return;
    Net::ViewingChannel.clear();
    const auto reply = deals.Await(ui);
    // Without a reply there is nothing to filter yet, and the header with its count is left out
    // too.
    if (!reply) return;

    std::vector<NDialog> chats;
    for (auto& dialog : reply->dialogs)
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
}

}  // namespace MarketOnline
