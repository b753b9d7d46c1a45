#include "UI/Online/Answer.h"

#include <algorithm>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Strings.h"
#include "Game/Model.h"
#include "UI/Kit/SteadyRows.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NetUi.h"
#include "UI/Phone.h"

using namespace Engine;

namespace {

constexpr size_t MostKnown = 40;     // pages that are remembered
constexpr double WithoutAnswer = 4;  // seconds until it is tried again while there is nothing to show
constexpr float EachLook = 0.1f;     // seconds between looks at whether something has come
constexpr double Expired = -1e9;     // the time of what is to be asked for at once, however seldom else
constexpr double OfNews = 0.25;      // news come in bursts: so much of `every` lies between two looks

// What has come appears below what stood on the page before.
void Reveal(const ObjectRef& page, size_t above) {
    float delay = 0;
    for (auto& child : page->Children()) {
        if (!child->ActiveSelf() || child->Name() == "Live" || (above > 0 && above--)) continue;
        child->Add<Appear>()->delay = std::min(delay, 0.4f);
        delay += 0.035f;
    }
}

size_t Filled(const ObjectRef& page) {
    return static_cast<size_t>(std::ranges::count_if(
        page->Children(), [](auto& child) { return child->ActiveSelf() && child->Name() != "Live"; }));
}

}  // namespace

AnswerBase::Known& AnswerBase::Of(const std::string& route) {
    auto& all = *known_;
    if (all.size() >= MostKnown && !all.contains(route))
        all.erase(std::ranges::min_element(all, {}, [](auto& one) { return one.second.askedAt; }));
    return all[route];
}

// Whether the player sees something else now. A failure takes nothing away from him.
bool AnswerBase::TakeOver(ReplyPtr& known, const ReplyPtr& reply) {
    const auto told = [](const NRes& r) { return r.ok || r.word == NRes::Word::Route; };
    if (known && told(*known) && !told(*reply)) return false;
    if (known && !known->ok && !reply->ok && known->error == reply->error) return false;
    const bool alike = known && known->ok && reply->ok && LooksAlike(*known, *reply);
    return Net::Fresh(known, reply) && !alike;
}

void AnswerBase::Expire() {
    for (auto& [route, known] : *known_) {
        known.askedAt = Expired;
        known.anew = true;
    }
}

void AnswerBase::Forget() {
    Expire();
    for (auto& [route, known] : *known_) {
        known.reply = nullptr;
        known.version++;
        known.answered = known.asked + 1;  // what is under way was asked before
    }
}

void AnswerBase::TakeAny(const std::string& route, const ReplyPtr& reply) {
    auto& known = Of(route);
    known.answered = ++known.asked;
    known.askedAt = Clock::Now();
    known.anew = true;
    if (TakeOver(known.reply, reply)) known.version++;
}

void AnswerBase::Look(const std::string& route) {
    if (!Net::Ready()) return;
    auto& known = Of(route);
    const double patience =
        known.reply && known.reply->ok ? options_.every : std::min(options_.every, WithoutAnswer);
    const bool news = options_.news && *options_.news != known.heard;
    if (news) known.anew = true;
    if (Clock::Now() - known.askedAt > (news ? OfNews * options_.every : patience)) Ask(route);
}

void AnswerBase::Ask(const std::string& route) {
    auto& known = Of(route);
    known.askedAt = Clock::Now();
    if (options_.news) known.heard = *options_.news;
    const int32_t number = ++known.asked;
    // Questions of one name are one request to the server, and that may have been sent before the change.
    std::string path = route;
    if (std::exchange(known.anew, false))
        path += (route.find('?') != std::string::npos ? "&anew=" : "?anew=") + std::to_string(number % 10);
    Send(path, [this, route, number, same = Game::SameRecord()](const ReplyPtr& reply) {
        if (!same) return;
        auto& known = Of(route);
        if (number < known.answered) return;
        known.answered = number;
        Arrived(reply);
        if (TakeOver(known.reply, reply)) known.version++;
    });
}

// On pages ------------------------------------------------------------------------------------------------

AnswerBase::ReplyPtr AnswerBase::LastAny() { return LastAny(route_.empty() ? *shown_ : route_); }

AnswerBase::ReplyPtr AnswerBase::LastAny(const std::string& route) {
    const auto known = known_->find(route);
    return known == known_->end() ? nullptr : known->second.reply;
}

AnswerBase::ReplyPtr AnswerBase::AwaitAny(Ui& ui, const std::string& route, const char* waiting) {
    Look(route);
    const auto& known = Of(route);
    const bool there = known.reply && known.reply->ok;
    if (there) *shown_ = route;
    const auto before = !known.reply && options_.bridge ? LastAny() : nullptr;
    const Page page{ui, route, known.version, !there && !before, Filled(ui.Root)};
    ui.Live([this, page] { Follow(page); }, EachLook);
    if (there || before) return there ? known.reply : before;
    if (known.reply && !known.reply->error.empty() && Net::Ready())
        Refused(ui, known.reply->error);
    else if (!NetUi::Offline(ui))
        NetUi::Loading(ui, waiting ? waiting : options_.waiting);
    return nullptr;
}

void AnswerBase::Refused(Ui& ui, const std::string& why) {
    if (options_.refusal) return options_.refusal(ui, why);
    ui.Empty(options_.retry ? Ic::Warn : Ic::Info, options_.refused, Strings::Literal(why));
    if (!options_.retry) return;
    ui.Button("Повторить",
              [this, again = ui.Refresh] {
                  Forget();
                  if (again) again();
              },
              Btn::Glass, {.icon = Ic::Swap, .h = 42});
}

void AnswerBase::Follow(const Page& page) {
    Look(page.route);
    if (Of(page.route).version == page.shown) return;
    if (!page.waits && page.ui.PushPage) return Phone::I->MarkDirty();  // in a quiet moment
    if (Phone::I->HandsOn() || !page.ui.Refresh) return;
    if (page.waits) ListenAtOnce();
    page.ui.Refresh();
    if (!page.waits || !page.ui.Root) return;
    Reveal(page.ui.Root, page.above);
}
