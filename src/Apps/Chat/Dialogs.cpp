// The list of chats: four public channels, then what the server lists.
#include <algorithm>

#include "Apps/Chat/ChatApp.h"
#include "Apps/Chat/Faces.h"
#include "Apps/Chat/TgGroups.h"
#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Fmt.h"
#include "Game/Model.h"
#include "Game/SearchFor.h"
#include "Game/Tables/Data.h"
#include "Game/Time/GameClock.h"
#include "Net/Link/Events.h"
#include "Net/Link/LiveSocket.h"
#include "Net/Link/Session.h"
#include "Net/Sync/ChatCache.h"
#include "UI/Chat/TgChat.h"
#include "UI/Chat/TgMute.h"
#include "UI/Lux.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

// The first is how old a build of the list must be before new messages redraw it, the second how
// long a common chat that has not loaded waits before it is asked for again.
constexpr float RedrawAgain = 3, AskForChannel = 60;  // seconds
constexpr size_t MostFetches = 5;                     // of unread chats, for each list

bool IsDeal(const std::string& channel) { return channel.starts_with("deal:"); }

// Stands in the row of a common chat until a message can be shown there. Regions are told by their
// prefix, because the number after it varies; the last line serves the club, the only other
// channel that Collect passes on.
const char* About(const std::string& channel) {
    if (channel == "global") return "Все игроки России";
    if (channel == "news") return "Крупные сделки, новые бизнесы и бренды, идеи игроков";
    if (channel.starts_with("region:")) return "Игроки вашего региона";
    return "Только участники клуба";
}

// The server's last message may be one that the player has removed here, or of somebody whom he does not want
// to see.
void SkipHidden(ChatApp::Row& row) {
    // If the newest message kept here is older than the server's, the phone is behind and the
    // server's text stays. Otherwise TgMute::Newest chooses. Say the server and the phone both
    // have 500 as the newest time, that message is hidden and the one before it is of 480: the row
    // shows the text and time of 480. If none is left, the text becomes empty and the server's
    // time stays.
    auto known = Net::NewestNews(row.channel);
    if (!known || known->time < row.time) return;
    auto newest = TgMute::Newest(row.channel);
    row.last = newest ? Net::MessagePreview(newest->text) : "";
    if (newest) row.time = newest->time;
}

ChatApp::Row RowOf(const NDialog& d) {
    ChatApp::Row row{
        .channel = d.channel, .title = d.nick, .last = Net::MessagePreview(d.last), .time = d.time};
    row.unread = TgChat::Unread(d.channel, d.time);
    row.grp = d.grp;
    SkipHidden(row);
    // Groups leave early: with stays 0 and online false, so the row offers no profile and no
    // blocking.
    if (d.grp) {
        row.gav = d.gav;
        row.members = d.members;
        row.call = d.call;
        return row;
    }
    const bool staff = d.channel.starts_with("qel:");
    row.with = d.with;
    row.avatar = d.avatar;
    row.photo = d.photo;
    row.role = d.role;
    row.online = d.online;
    // Seen only in rows without a player, since Picture prefers his face to the disc.
    row.icon = staff ? Ic::Shield : IsDeal(d.channel) ? Ic::Tag : Ic::User;
    row.color = U::Hex(staff ? "#E5484D" : "#00AAFF");
    return row;
}

// Each row is sorted by its position among the pins, and one that is not pinned gets the position
// past the end. With pins {B, A} the row B gets 0, A gets 1 and all others 2. The sort has to be
// stable, or the others, being equal, could lose the order in which they were collected.
void PinnedFirst(std::vector<ChatApp::Row>& rows) {
    std::ranges::stable_sort(rows, {}, [&pins = TgPins::All()](auto& row) {
        return std::ranges::find(pins, row.channel) - pins.begin();
    });
}

// A chat of a club or a region that he has left, or one that the server lists no more
bool NoMore(const std::string& channel, const NDialogsRes& list) {
    constexpr size_t mostTold = 200;  // by the server: of others nothing is known
    if (channel.starts_with("region:")) return channel != "region:" + std::to_string(Game::S->region);
    // While Net::Me is null the player's club is not known, so no club chat is declared gone.
    if (channel.starts_with("club:")) return Net::Me && channel != "club:" + Net::Me->clubId;
    // Being absent proves something only when the list is shorter than the most the server tells:
    // with 200 entries the channel may just have been cut off. Channels of other kinds, such as
    // "global" and "news", are never reported as gone.
    return list.dialogs.size() < mostTold &&
           (TgGroups::Is(channel) || channel.starts_with("dm:") || IsDeal(channel)) &&
           std::ranges::find(list.dialogs, channel, &NDialog::channel) == list.dialogs.end();
}

// Without a live line nobody has told what was said there since the last look, changed or taken back.
bool Untold(const NDialog& dialog) {
    if (!Net::MayHaveMissed()) return false;
    const auto newest = Net::NewestNews(dialog.channel);
    // With nothing kept here there is nothing to compare, so the unread count decides.
    if (!newest) return TgChat::Unread(dialog.channel, dialog.time) > 0;
    // The time alone is not enough: a message whose text was changed can keep its time.
    return newest->time != dialog.time || newest->text != dialog.last;
}

// The text of the last message is searched as well as the title, so a talk can be found by what
// was said last.
std::vector<ChatApp::Row> Matching(const std::vector<ChatApp::Row>& rows, const SearchFor& wanted) {
    std::vector<ChatApp::Row> matching;
    for (auto& row : rows)
        if (wanted.In(row.title) || wanted.In(row.last)) matching.push_back(row);
    return matching;
}

// The button above the list

void NewGroupBar(Ui& ui) {
    auto bar = U::Img(ui.Root, ui.T.card, 16, "NewGroup");
    U::LE(bar, {.h = 54, .minH = 54});
    auto tile =
        U::Place(Lux::Grad(bar, U::Hex("#5AA9FF"), U::Hex("#2B6FD6"), 15, "Tile"), 0, 0.5f, 12, 0, 32, 32);
    U::Stretch(U::Sprite(tile, Icons::Get(Ic::Users), White), 7, 7, 7, 7);
    U::Place(U::TxtW(bar, "Новая группа", 16, TgChat::Blue, Align::MiddleLeft, U::Wt::SemiBold), 0, 0.5f, 56,
             9, 220, 22);
    U::Place(U::TxtW(bar, "чат и звонок до " + std::to_string(MostInCall) + " игроков, подарки", 12,
                     TgChat::Sub, Align::MiddleLeft, U::Wt::Regular),
             0, 0.5f, 56, -11, 260, 18);
    U::Place(U::Sprite(bar, Icons::Get(Ic::ChevronR), U::A(White, 0.3f)), 1, 0.5f, -12, 0, 16, 16);
    U::Pressable(bar, TgGroups::Create, 0.985f);
}

}  // namespace

// Where the list comes from -------------------------------------------------------------------------------

void ChatApp::Heard(const NDialogsRes& list) {
    // A copy, because TgPins::Set changes the pins while the loop goes through them.
    const auto pins = TgPins::All();
    for (auto& pin : pins)
        if (NoMore(pin, list)) TgPins::Set(pin, false);  // it takes no place among the pins
    for (auto& dialog : list.dialogs) TgGroups::Remember(dialog);
    std::vector<std::string> unread;  // of which it is not known how many messages are, or which one to show
    // A chat is fetched when its kept messages may be out of date, or when it has not been loaded
    // and the row needs it: to count what is unread, or to find a message to show in place of a
    // hidden one.
    for (auto& dialog : list.dialogs)
        if (Untold(dialog) ||
            (!Net::ChatLoaded(dialog.channel) &&
             (TgChat::Unread(dialog.channel, dialog.time) > 0 || TgChat::HidesIn(dialog.channel))))
            unread.push_back(dialog.channel);
    if (Net::MayHaveMissed())  // a talk leaves the list when all that was said there is taken back
        for (auto& [channel, known] : Net::Chat)
            if (TgChat::IsDm(channel) && Net::NewestNews(channel) && NoMore(channel, list))
                unread.push_back(channel);
    // Talks from the server's list were added first, so those missing from it are the first to be
    // cut. What is cut has to qualify again when the next list is heard.
    if (unread.size() > MostFetches) unread.resize(MostFetches);
    // The replies share one countdown, and only the last of them redraws: with five fetches, four
    // just count down. It is a shared pointer because the replies come after this method has
    // returned.
    auto left = std::make_shared<size_t>(unread.size());
    for (auto& channel : unread)
        Net::LoadChat(channel, [left] {
            if (--*left == 0) Redraw();
        });
}

// What the player has deleted leaves the list before the server tells of it.
void ChatApp::Drop(const std::function<bool(const NDialog&)>& gone) {
    // The last reply is shared, so a filtered copy takes its place instead of being changed under
    // whoever holds it. Before the first list there is nothing to drop.
    const auto last = dialogs.Last();
    if (!last) return;
    auto rest = std::make_shared<NDialogsRes>(*last);
    std::erase_if(rest->dialogs, gone);
    dialogs.Take(rest);
}

ChatApp::Row ChatApp::Channel(const std::string& ch, const std::string& title, Ic icon, Color c) {
    Row row{.channel = ch, .title = title, .last = About(ch), .icon = icon, .color = c};
    // A channel seen for the first time starts at -61, so that even with the clock at 0 the
    // difference of 61 exceeds 60 and it is asked for at once. For a known channel try_emplace
    // leaves the stored time alone.
    auto& asked = choice->channelsAt.try_emplace(ch, -AskForChannel - 1).first->second;
    if (!Net::ChatLoaded(ch) && Clock::Real() - asked > AskForChannel) {
        // Set before the request: the list may be built again while it is under way, and each
        // build would otherwise send another. If the chat still has not loaded after 60 seconds,
        // the next build asks again.
        asked = Clock::Real();
        Net::LoadChat(ch, Redraw);
    }
    // Without a message to show, the row keeps its description, time 0 and no unread count.
    auto newest = TgMute::Newest(ch);
    if (!newest) return row;
    const bool own = Net::Me && newest->from == Net::Me->id;
    const bool advert = newest->text.empty() && !newest->ct.empty();
    // The two branches differ in type and yield a temporary string, which the reference keeps
    // alive to the end of the method.
    const auto& who = own ? "Вы" : newest->nick;  // nobody, when the game itself says it
    row.last = advert ? "Реклама: " + newest->ct
                      : (who.empty() ? "" : who + ": ") + Net::MessagePreview(newest->text);
    row.time = newest->time;
    row.unread = TgChat::Unread(ch, newest->time);
    return row;
}

// Gathers the rows anew for each build: the common chats first, the club only for a member, then
// the server's talks in the server's order. Without a list the common chats still appear. Pins are
// applied last, so a talk can be pinned above the common chats and these can be pinned too.
std::vector<ChatApp::Row> ChatApp::Collect() {
    std::vector<Row> rows{
        Channel("global", "Общий чат", Ic::Globe, U::Hex("#3390EC")),
        Channel("news", "Доска происшествий", Ic::Megaphone, U::Hex("#F97316")),
        Channel("region:" + std::to_string(Game::S->region), Game::Reg().name, Ic::Pin, U::Hex("#22C55E"))};
    if (Net::Me && !Net::Me->clubId.empty())
        rows.push_back(Channel("club:" + Net::Me->clubId, "Клуб [" + Net::Me->clubTag + "]", Ic::Users,
                               U::Hex("#F59E0B")));
    if (const auto list = dialogs.Last())
        std::ranges::transform(list->dialogs, std::back_inserter(rows), RowOf);
    PinnedFirst(rows);
    return rows;
}

// The tab -------------------------------------------------------------------------------------------------

void ChatApp::Dialogs(Ui& ui) {
    auto search = ui.Input("Поиск", choice->filter, [](auto& text) { choice->filter = text; },
                           {.limit = 30, .icon = Ic::Search});
    search->onEndEdit = [](auto& text) {
        choice->filter = text;
        Phone::I->RefreshNow();
    };
    NewGroupBar(ui);

    const auto all = Collect();
    // Gets every row and not just the matching ones, as does SelBar below; otherwise typing in the
    // search would drop chats from the selection.
    KeepSelected(all);
    const SearchFor wanted(choice->filter);
    const auto shown = wanted ? Matching(all, wanted) : all;
    SelHeader(ui, TgPins::All().size());
    Ui card = ui.In(Faces::Card(ui));
    // The last of the rows shown has no separator under it. Addresses are compared, so row must
    // stay a reference into shown.
    for (auto& row : shown) RowUi(card, row, &row != &shown.back());

    // The rows above come from the last list, so they are there even if no list can be had now.
    // The hint about having no talks is about the server's list, not the common chats, and is held
    // back during a search.
    if (const auto list = dialogs.Await(ui); !list)
        ;  // it says so
    else if (list->dialogs.empty() && !wanted)
        ui.Sub(
            "Личных переписок пока нет. Откройте профиль игрока (нажмите на ник в чате или в топе) → "
            "«Написать». Чаты сделок ReruDuvoа тоже появятся здесь.",
            12);
    else
        ui.Sub(choice->selecting
                   ? "Нажимайте на чаты, чтобы выбрать их. Действия — на панели внизу; удержите чат — "
                     "профиль, блокировка."
                   : "Удержите чат, чтобы выбрать его: закрепить наверху, удалить, отметить прочитанным, "
                     "выключить звук.",
               11);
    SelBar(ui, all);
    // Room at the end, so that the last lines can be scrolled clear of the bar.
    if (choice->selecting) ui.Space(84);
    if (!wanted) DealsButton(ui);

    // Version and time are those of this build. A change within the first 3 seconds is not lost:
    // the versions still differ at a later check, which then redraws. A burst of messages is thus
    // gathered into one redraw, and the new build starts with fresh values.
    ui.Live(
        [shown = Net::ChatVersion, at = Clock::Real()] {
            if (shown != Net::ChatVersion && Clock::Real() - at > RedrawAgain) Redraw();
        },
        1);
}

// Talks about deals, all at once --------------------------------------------------------------------------

void ChatApp::DealsButton(Ui& ui) {
    // Counts in the whole list, whatever is selected. Without deals there is no button.
    const auto list = dialogs.Last();
    const auto deals = list ? std::ranges::count_if(list->dialogs, IsDeal, &NDialog::channel) : 0;
    if (deals < 1) return;
    // The question names the number from when the button was built; the message after deleting
    // uses the server's own count.
    auto ask = [deals] {
        Phone::I->Alert(
            "Удалить чаты сделок ReruDuvoа?",
            "Исчезнут " + std::to_string(deals) + " " + Fmt::Plural(deals, "чат", "чата", "чатов") +
                " сделок. Общий, региональный, клубный чаты и личные переписки останутся. Если по "
                "сделке придёт новое сообщение — чат вернётся.",
            {{"Отмена", {}, Btn::Ghost}, {"Удалить", ClearDeals, Btn::Danger}});
    };
    ui.Button("Удалить все неосновные чаты (" + std::to_string(deals) + ")", ask, Btn::Ghost,
              {.icon = Ic::Trash, .h = 42});
}

void ChatApp::ClearDeals() {
    // SameRecord is taken when the request is sent and checked when the reply comes. If the player
    // has changed to another record meanwhile, its chats must not be touched. A refusal also
    // returns before anything is removed here.
    Net::Post<NCountRes>("/api/chat/cleardeals", NEmpty(), [same = Game::SameRecord()](auto reply) {
        if (!same) return;
        if (!reply->ok) return Phone::I->Toast(Strings::Literal(reply->error), true);
        // The kept messages and the list are separate, so both are cleared. Raising the version
        // lets those who watch it notice, and the refresh comes last because it builds the rows
        // from both.
        std::erase_if(Net::Chat, [](auto& entry) { return IsDeal(entry.first); });
        Net::ChatVersion++;
        Drop([](auto& dialog) { return IsDeal(dialog.channel); });
        Phone::I->Toast(reply->count < 1 ? "Чаты сделок очищены"
                                         : "Удалено чатов: " + std::to_string(reply->count));
        Phone::I->RefreshNow();
    });
}
