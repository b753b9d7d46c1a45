/*
 * Tests the connection step by step and turns the results into a verdict and a report. Run fills
 * Steps and starts Check, a coroutine that goes through network, name lookup, TCP, the channels
 * and login one after another, each writing its result into its own entry of Steps. Blocking
 * lookups and connects go to a worker while the coroutine waits with a limit of its own. Tick
 * starts the same check when the player stays shut out; Running keeps two checks from sharing
 * Steps.
 */
#include "Net/Link/ConnDiag.h"

#include <algorithm>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/Log.h"
#include "Engine/Strings.h"
#include "Engine/Task.h"
#include "Engine/Worker.h"
#include "Net/Link/Channels.h"
#include "Net/Link/Link.h"
#include "Net/Link/Runner.h"
#include "Net/Link/Session.h"
#include "Net/Link/Versions.h"

using namespace Engine;

namespace ConnDiag {
namespace {

// These index Steps, so they must keep the order of Names. Https, ByIp and Port8080 must also
// follow one another like channels 0, 1 and 2, because CheckChannel adds the channel to Https.
enum Number : size_t { Internet, Dns, Tcp, Https, ByIp, Port8080, LogIn };
constexpr const char* Names[] = {"Интернет",     "DNS",         "TCP 443", "HTTPS (домен)",
                                 "Резерв по IP", "Резерв 8080", "Вход"};

// ConnectTimeout is shorter than ConnectWait, so a connect that times out can still report its own
// result before the step gives up on it.
constexpr double LookUpWait = 8, ConnectWait = 7, SixWait = 5, ConnectTimeout = 6.5, StatusTimeout = 10;
constexpr double LoginWait = 35, LoginLeast = 0.5;

// Seconds until the next automatic check; it runs down only while the player is kept out and no
// check is running.
float autoIn = 6;

void Pass(Number i, const std::string& detail) {
    Steps[i].state = Step::Passed;
    Steps[i].detail = detail;
}
void Fail(Number i, const std::string& detail) {
    Steps[i].state = Step::Failed;
    Steps[i].detail = detail;
}
void Skip(Number i, const std::string& detail) {
    Steps[i].state = Step::Skipped;
    Steps[i].detail = detail;
}

// Runs and measures the step until it is done or the time is over.
class Watch {
  public:
    // Creating one marks the step as running. The waiting conditions below capture a copy, which
    // keeps the same start and does not set the state again.
    explicit Watch(Number i) : i_(i), start_(Clock::Monotonic()) { Steps[i].state = Step::Running; }
    double Seconds() const { return Clock::Monotonic() - start_; }
    void Stop() const { Steps[i_].ms = static_cast<int64_t>(Seconds() * 1000); }

  private:
    Number i_;
    double start_;
};

// The game's own server, or the one that was configured in its place.
struct Server {
    std::string host;
    int port = 443;
};
// On the game's own server this is its address by name, whichever channel is in use. A port in the
// address wins, otherwise the scheme decides: 443 for https, 80 for http. IPv6 brackets are taken
// off, as the host is used for lookups and connects. Text that does not match is taken whole as
// the host, with port 443.
Server Target() {
    const auto url = Net::OnProd() ? Net::ProdUrl() : Net::BaseUrl();
    const auto parts = Strings::Match(url, "^(https?)://(\\[[^\\]]*\\]|[^:/]+)(?::(\\d+))?");
    if (parts.empty()) return {url};
    const int usual = parts[1] == "https" ? 443 : 80;
    const auto host = Strings::Replace(Strings::Replace(parts[2], "[", ""), "]", "");
    return {host, static_cast<int>(Strings::ToInt(parts[3]).value_or(usual))};
}

bool IsSix(const std::string& address) { return Strings::Contains(address, ":"); }

void CheckInternet() {
    const auto reach = Device::Reachability();
    if (reach == Device::Reach::None)
        Fail(Internet, "телефон без сети");
    else
        Pass(Internet, reach == Device::Reach::Mobile ? "мобильная сеть" : "Wi-Fi");
}

void JudgeAddresses(const std::vector<std::string>& found) {
    if (found.empty()) return Fail(Dns, "адрес не найден");
    // For the game's own server finding an address is not enough: its known IP must be among them.
    // For another server there is nothing to compare with, so whatever was found will do.
    const bool expected = !Net::OnProd() || std::ranges::count(found, Net::ServerIp());
    if (expected) return Pass(Dns, "адрес найден");
    std::vector<std::string> masked;
    for (auto& address : found)
        if (masked.size() < 2) masked.push_back(Net::Mask(address));
    Fail(Dns, "указывает не на игровой сервер (" + Strings::Join(masked, ", ") + ")");
}

// How a connection went: "" = there is one.
Job<std::string> TcpTry(const std::string& address, int port) {
    return Worker::Start([=]() -> std::string {
        const double start = Clock::Monotonic();
        if (Http::TimeToConnect(address, port, ConnectTimeout)) return "";
        // A failure after 6.4 seconds or more counts as silence, an earlier one as a connection
        // that was turned down or could not be made.
        return Clock::Monotonic() - start >= ConnectTimeout - 0.1 ? "нет ответа" : "не подключился";
    });
}

Task CheckNames(std::string host, std::shared_ptr<std::vector<std::string>> found) {
    const Watch watch(Dns);
    auto job = Worker::Start([host] { return Http::LookUp(host); });
    const auto over = [=] { return job.Done() || watch.Seconds() > LookUpWait; };
    co_await Until(over);
    watch.Stop();
    if (!job.Done()) {
        Fail(Dns, "нет ответа за 8 с");
    } else {
        // A failed lookup leaves the list empty, which JudgeAddresses reports as no address found.
        // The list is shared because CheckTcp looks in it for an IPv6 address afterwards.
        if (!job.Failed()) *found = job.Take();
        JudgeAddresses(*found);
    }
}

Task CheckTcp(Server server, std::shared_ptr<std::vector<std::string>> found) {
    const Watch watch(Tcp);
    // Dials the known IP of the game's own server, so a broken name lookup does not make this step
    // fail as well.
    auto job = TcpTry(Net::OnProd() ? Net::ServerIp() : server.host, server.port);
    const auto over = [=] { return job.Done() || watch.Seconds() > ConnectWait; };
    co_await Until(over);
    watch.Stop();
    if (!job.Done())
        Fail(Tcp, "нет ответа за 7 с");
    else if (auto why = job.Take(); why.empty())
        Pass(Tcp, "сервер принимает соединение");
    else
        Fail(Tcp, why);

    // The IPv6 attempt is extra information: it adds to the detail and changes neither the step's
    // state nor its measured time.
    auto six = std::ranges::find_if(*found, IsSix);
    if (six == found->end()) co_return;
    const double start = Clock::Monotonic();
    auto second = TcpTry(*six, server.port);
    const auto secondOver = [=] { return second.Done() || Clock::Monotonic() - start > SixWait; };
    co_await Until(secondOver);
    Steps[Tcp].detail += second.Done() && second.Take().empty() ? " · IPv6 ok" : " · IPv6 не отвечает";
}

Task CheckChannel(int32_t channel) {
    const auto i = static_cast<Number>(Https + channel);
    if (!Net::OnProd() && channel > 0) {
        Skip(i, "у этого сервера нет резерва");
        co_return;
    }
    const auto place = Net::Dial(Net::OnProd() ? Net::ChannelUrl(channel) : Net::BaseUrl(), "/api/status");
    const Watch watch(i);
    auto call = Http::Send({.url = place.url,
                            .headers = {{"X-Version", Net::Version}},
                            .timeout = StatusTimeout,
                            .certificate = place.certificate});
    co_await Until(call);
    watch.Stop();
    if (call->Result() == Http::Outcome::Success)
        Pass(i, "сервер отвечает");
    else
        Fail(i, call->Status() ? "HTTP " + std::to_string(call->Status()) : Short(call->Error()));
}

// The first channel that works, or none.
std::optional<int32_t> Working() {
    // Goes from channel 0 upwards, so the server's name is preferred to the reserves when several
    // work.
    for (int32_t channel = 0; channel < Net::ChannelCount; channel++)
        if (Steps[static_cast<size_t>(Https + channel)].state == Step::Passed) return channel;
    return {};
}

Task CheckLogin() {
    if (!Working()) {  // whoever is logged in would be told that all is well
        Skip(LogIn, "сервер недоступен ни по одному каналу");
        co_return;
    }
    if (Net::Me) {
        Pass(LogIn, "выполнен");
        co_return;
    }
    const Watch watch(LogIn);
    Net::Login();  // unless one is under way
    // Busy is not taken as an answer during the first half second, as it may not be set yet right
    // after Login. After that the wait ends when Busy clears, or after 35 seconds; Me then tells
    // whether the login succeeded.
    co_await Until(
        [=] { return (watch.Seconds() >= LoginLeast && !Net::Busy) || watch.Seconds() > LoginWait; });
    watch.Stop();
    if (Net::Me)
        Pass(LogIn, "выполнен через " + Net::ChannelName(Net::Channel()));
    else
        Fail(LogIn, Short(Net::LastHttp.empty() ? Net::LastError : Net::LastHttp));
}

// A failed step does not end the check, so the report shows all of them. The working channel is
// chosen before CheckLogin so that the login goes through it, and the verdict is made before
// Report, which prints it.
Task Check() {
    const auto server = Target();
    auto found = std::make_shared<std::vector<std::string>>();
    CheckInternet();
    co_await CheckNames(server.host, found);
    co_await CheckTcp(server, found);
    for (int32_t channel = 0; channel < Net::ChannelCount; channel++) co_await CheckChannel(channel);
    if (auto channel = Working(); channel && Net::OnProd())
        Net::UseChannel(*channel, "по результату проверки связи");
    co_await CheckLogin();
    Verdict = MakeVerdict(Steps);
    Running = false;
    Log::Info("[Net] Проверка связи:\n" + Report());
    Net::Changed();
}

}  // namespace

void Run() {
    if (Running || !NetRunner::I) return;
    Running = true;
    At = Clock::Utc();
    Verdict = "Проверяем связь…";
    Steps.clear();
    // All entries must exist before the coroutine starts, since the steps write to them by index.
    for (auto name : Names) Steps.push_back({name});
    Net::RunTask([] { return Check(); });
}

void Tick(float dt) {
    // Somebody logged in is cut off when the link is down; before login it takes two attempts. A
    // required update or a move of the server is no fault of the connection and starts no check.
    const bool broken = Net::Me ? !Net::Up : Net::LoginTries >= 2;
    const bool keptOut = broken && !Net::UpdateRequired && !Net::Moved;
    static bool before = false;
    // True in the first frame of being kept out. While a check runs, Steps must not be cleared,
    // because the coroutine still writes to its entries. The first automatic check comes 6 seconds
    // later, the next ones 60 seconds after the one before has ended.
    if (keptOut && !std::exchange(before, keptOut) && !Running) {
        Steps.clear();  // an older "all is well" is no longer true
        Verdict.clear();
        autoIn = 6;
    }
    before = keptOut;
    if (Running || !keptOut || (autoIn -= dt) > 0) return;
    autoIn = 60;
    Run();
}

// Expects the complete list of steps. The order decides what gets the blame: a failed TCP step is
// considered only when no channel has answered, so it cannot hide a connection that works. A
// passed login with a failed Https step means play over a reserve.
std::string MakeVerdict(const std::vector<Step>& steps) {
    auto is = [&](Number i, Step::State state) { return steps[i].state == state; };
    if (is(Internet, Step::Failed)) return "Телефон не в сети — включите Wi-Fi или мобильный интернет";
    if (is(LogIn, Step::Passed))
        return is(Https, Step::Passed)
                   ? "Связь в порядке"
                   : "Основной канал не проходит — играем через " + Net::ChannelName(Net::Channel());
    if (is(Https, Step::Passed) || is(ByIp, Step::Passed) || is(Port8080, Step::Passed))
        return is(LogIn, Step::Failed) ? "Сервер отвечает, но вход не проходит: " + steps[LogIn].detail
                                       : "Проверка завершена";
    if (is(Tcp, Step::Failed))
        return "Сервер недоступен из этой сети (обрыв на этапе TCP). Попробуйте другую сеть, выключите "
               "VPN/«Частный DNS» или перезагрузите роутер";
    return "Сервер принимает соединение, но не отвечает (обрыв на этапе HTTPS). Отправьте отчёт — посмотрим "
           "на сервере";
}

std::string Mark(const Step& step) {
    // In the order of Step::State.
    static constexpr const char* marks[] = {"·", "…", "✓", "✗", "—"};
    return marks[step.state];
}

std::string Short(const std::string& error) {
    // Hidden before it is cut: an address halved at the 70th character would no longer be
    // recognised and would stay readable.
    const auto text = Net::Hide(Strings::Trim(error.empty() ? "ошибка" : error));
    return Strings::Length(text) > 70 ? Strings::Cut(text, 70) + "…" : text;
}

std::string Report() {
    if (Steps.empty()) return "Проверка связи не запускалась";
    std::string text = "— Проверка связи " + Clock::Format(At, "HH:mm:ss") + " —\n";
    for (auto& step : Steps) {
        text += Mark(step) + " " + step.name;
        if (step.ms >= 1) text += " · " + std::to_string(step.ms) + " мс";
        if (!step.detail.empty()) text += " · " + step.detail;
        text += "\n";
    }
    return text + "Итог: " + Verdict;
}

}  // namespace ConnDiag
