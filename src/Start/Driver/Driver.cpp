/*
 * Plays a script on the phone as a person would use it, with fingers, keys and eyes. Do splits a
 * line into words, looks up the command in Table and runs it; a step that cannot be done throws
 * Driver::Failure. Place turns a text, an object's name or a point into a pixel, and the pointer
 * is then fed there. Frame steps the app and adds to the totals that Stats prints and clears.
 * Without `live` it first waits for workers and requests, so that a script finds the same state in
 * each run.
 */
#include "Start/Driver/Driver.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <map>
#include <thread>

#include "Core/PictureByName.h"
#include "Engine/App.h"
#include "Engine/Button.h"
#include "Engine/Canvas.h"
#include "Engine/Clock.h"
#include "Engine/Device.h"
#include "Engine/DoubleTaps.h"
#include "Engine/Files.h"
#include "Engine/Http.h"
#include "Engine/Json.h"
#include "Engine/Microphone.h"
#include "Engine/OutputRecorder.h"
#include "Engine/Picker.h"
#include "Engine/Strings.h"
#include "Engine/Worker.h"
#include "Game/Model.h"
#include "Game/Save/Save.h"
#include "Game/Time/GameClock.h"
#include "Start/Driver/Explorer.h"
#include "Start/Driver/Flaws.h"
#include "Start/Driver/Flicker.h"
#include "Start/Driver/ScreenReader.h"
#include "UI/Phone.h"
#include "UI/Tutor/Mentor.h"

using namespace Engine;

namespace {

// Frame hands this to App::Step, and with `live` it also keeps to it in real time. Swipe and Pinch
// divide by it to get their number of steps.
constexpr float FrameTime = 1 / 60.0f;
// How long one search in Reach may take. When it runs out, Reach throws at once: its further tries
// are for objects that were found and then lost.
constexpr double Patience = 2;  // seconds

// A line in words; what stands in quotes is one of them. It keeps its opening quote, as a mark of a text.
std::vector<std::string> Split(const std::string& line) {
    std::vector<std::string> words;
    for (size_t i = 0; i < line.size();) {
        if (line[i] == ' ' || line[i] == '\t') {
            ++i;
        } else if (line[i] == '#') {
            // A comment can begin only where a word could: in `wait 1#x` the # stays part of the
            // word `1#x`.
            break;
        } else if (line[i] == '"') {
            // There is no way to write a quote inside a quoted text. `tap "Buy now"` gives the
            // words `tap` and `"Buy now`, without the closing quote.
            auto end = line.find('"', i + 1);
            if (end == std::string::npos) throw Driver::Failure("a quote is missing");
            words.push_back(line.substr(i, end - i));
            i = end + 1;
        } else {
            // The min turns npos into the end of the line for the last word. For a record without
            // a closing brace, rfind gives npos, and npos + 1 wraps to 0, so the max keeps the
            // ordinary end.
            auto end = std::min(line.find_first_of(" \t", i), line.size());
            // A record has spaces and quotes of its own, up to its last brace.
            if (line[i] == '{') end = std::max(end, line.rfind('}') + 1);
            words.push_back(line.substr(i, end - i));
            i = end;
        }
    }
    return words;
}

// Words without a quote pass unchanged, so a file name needs quotes only when it has spaces.
std::string Unquoted(const std::string& word) { return word.starts_with('"') ? word.substr(1) : word; }

double Number(const std::string& word) {
    auto value = Strings::ToDouble(word);
    if (!value) throw Driver::Failure("\"" + word + "\" is no number");
    return *value;
}

Engine::Key KeyNamed(const std::string& name) {
    static const std::map<std::string, Engine::Key> keys{
        {"back", Key::Escape},   {"enter", Key::Enter}, {"backspace", Key::Backspace},
        {"delete", Key::Delete}, {"left", Key::Left},   {"right", Key::Right},
        {"up", Key::Up},         {"down", Key::Down},   {"home", Key::Home},
        {"end", Key::End},       {"tab", Key::Tab},
    };
    auto found = keys.find(name);
    if (found == keys.end()) throw Driver::Failure("no key is called " + name);
    return found->second;
}

const Json::Field& Member(const std::string& name) {
    if (!Game::S) throw Driver::Failure("there is no player record");
    for (auto& field : Json::FieldsOf<GameState>())
        if (field.name == name) return field;
    throw Driver::Failure("the record has no member " + name);
}

// The offset counts bytes from the start of the record. Game::S is not checked here: callers go
// through Member first, which throws when there is no record.
void* PlaceOf(const Json::Field& field) { return reinterpret_cast<char*>(Game::S.get()) + field.offset; }

void PrintMember(const std::string& name) {
    Json::Writer out;
    auto& field = Member(name);
    field.put(out, PlaceOf(field));
    std::printf("%s\n", out.Take().c_str());
}

// now+60 is the time in a minute.
std::string WithTimes(std::string json) {
    // `at` moves past each number written, so two equal marks are replaced one after the other.
    // With Game::Now() at 1000, `[now+60,now-5]` becomes `[1060,995]`. A `now` without a sign and
    // digits is left alone.
    size_t at = 0;
    for (auto& time : Strings::MatchAll(json, "now([+-][0-9]+)")) {
        const auto moment = std::to_string(std::llround(Game::Now() + Number(time[1])));
        at = json.find(time[0], at);
        json.replace(at, time[0].size(), moment);
        at += moment.size();
    }
    return json;
}

void SetMember(const std::string& name, std::string json) {
    if (!Device::DevelopmentBuild()) throw Driver::Failure("only a development build may change the record");
    auto& field = Member(name);
    json = WithTimes(json);
    // The brackets make an array of one item, so a bare number or text can be parsed like a
    // record, and Items hands it to the member's reader.
    Json::Document document("[" + json + "]");
    bool taken = false;
    // `taken` stays false when the text does not parse, and also when it is blank, since an empty
    // array has no item to visit.
    if (document.Ok()) document.Root().Items([&](auto& value) { taken = field.get(value, PlaceOf(field)); });
    if (!taken) throw Driver::Failure(name + " cannot be " + json);
    Game::MarkChanged();
}

// Sound runs in the world's time: by this one hears how long it is on its way from phone to phone.
void TellTime(const char* what) {
    // The system clock is used because its readings can be compared between processes, which those
    // of stepped time cannot. The flush lets a reader at the other end of a pipe have the line at
    // once.
    const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    std::printf("%s %.3f\n", what, now.count());
    std::fflush(stdout);
}

}  // namespace

// Time

// Servers and workers know nothing of stepped time. A script waits for them, so that it always goes the same
// way.
static void AwaitAnswers() {
    // The limit is measured by the steady clock, as no frame is stepped in this loop. After a
    // minute the wait ends without an error and the frame goes on, so one request that hangs
    // cannot hold up the script for good.
    constexpr std::chrono::seconds longest{60};
    auto end = std::chrono::steady_clock::now() + longest;
    while (App::Running() && !(Worker::Idle() && Http::Idle()) && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::microseconds(100));
}

void Driver::Frame() {
    auto begin = std::chrono::steady_clock::now();
    if (!live) AwaitAnswers();
    // Asked after the waiting, which also ends when the program stops running.
    if (!App::Running()) throw Failure("the program was told to end");
    App::Step(FrameTime, live);
    auto& frame = App::LastFrame();
    ++totals_.frames;
    totals_.sum += frame.busyMs;
    totals_.worst = std::max(totals_.worst, frame.busyMs);
    totals_.layouts += frame.layouts;
    totals_.meshes += frame.meshes;
    // Measured from the beginning of the frame, so its work is counted in: after 10 ms of work
    // about 6.7 ms are slept, and after more than 16.7 ms none.
    if (live) std::this_thread::sleep_until(begin + std::chrono::duration<float>(FrameTime));
}

void Driver::Wait(double seconds) {
    double end = Clock::Now() + seconds;
    // The frame comes before the test, so even a wait of 0 seconds steps one.
    do Frame();
    while (Clock::Now() < end);
}

bool Driver::WaitFor(const std::function<bool()>& condition, double seconds) {
    // The condition is asked before the first frame, so what is already true costs no time. It is
    // also asked once more after the frame that passes the end, before the time is looked at.
    for (double end = Clock::Now() + seconds; !condition(); Frame())
        if (Clock::Now() > end) return false;
    return true;
}

// Fingers and keys

Vec2 Driver::PixelAt(Vec2 point) const {
    // The script's y runs against that of the pixels, and its units are those of the canvas. On a
    // canvas 800 high with a scale of 2, the point 10 100 becomes the pixel 20 1400.
    auto canvas = U::RootCanvas(Phone::I);
    return Vec2{point.x, canvas->Size().y - point.y} * canvas->ScaleFactor();
}

// A page built anew goes back to where it was, and insists on that for a moment.
static bool OnScreen(Vec2 pixel) {
    auto canvas = U::RootCanvas(Phone::I);
    const Vec2 size = canvas->Size() * canvas->ScaleFactor();
    return Box{0, 0, size.x, size.y}.Contains(pixel);
}

Vec2 Driver::Find(const std::string& text) {
    // What is pressed is the target that belongs to the text, which may be another object than the
    // text itself. An empty result is passed on as it is, so that Reach goes on looking.
    auto find = [&] {
        auto object = ScreenReader::FindText(text);
        return object ? ScreenReader::TargetOf(*object) : object;
    };
    return Reach(find, "nothing shows \"" + text + "\"");
}

Vec2 Driver::FindByName(const std::string& name) {
    return Reach([&] { return ScreenReader::FindName(name); }, "no visible object is called " + name);
}

// As a person does, it waits a moment for what is still fading in, and looks again when a page was built
// anew.
Vec2 Driver::Reach(const std::function<Ref<Object>()>& find, const std::string& missing) {
    // Each try searches from the beginning, since the object found before may have gone with its
    // page. A try is lost when the object vanishes in AtRest or comes to rest off the screen;
    // after the third one Reach gives up.
    for (int tries = 0; tries < 3; ++tries) {
        Ref<Object> object;
        // `object` is set even when BringIntoView fails. By this the message below tells what lies
        // outside the screen from what is not there at all.
        auto inView = [&] { return (object = find()) && ScreenReader::BringIntoView(*object); };
        if (!WaitFor(inView, Patience)) throw Failure(object ? "it lies outside the screen" : missing);
        auto place = AtRest(object);
        if (place && OnScreen(*place)) return *place;
        Wait(0.5);
    }
    throw Failure(missing);
}

// Nobody hits what still flies about, or has only just come: waits until it rests and listens. None: it went
// away.
std::optional<Vec2> Driver::AtRest(Ref<Object> object) {
    Vec2 place, last;
    int still = 0;
    // It takes two frames in a row in which the place is that of the frame before; a move or a
    // deaf button sets the count back to 0. After 90 frames, a second and a half, the last place
    // is returned even if the object still moves.
    for (int i = 0; i < 90 && still < 2; ++i) {
        Frame();
        // The frame just stepped may have destroyed the object, so this has to be asked before
        // PixelOf uses it.
        if (!object) return {};
        place = ScreenReader::PixelOf(*object);
        auto button = object->GetInParents<Button>();
        // What has no button above it counts as listening. A place where Input would still take a
        // press for a second tap has to wait too.
        const bool heard = (!button || button->Listens()) && !Input::IsSecondTap(place);
        still = place == last && heard ? still + 1 : 0;
        last = place;
    }
    return place;
}

void Driver::Press(Vec2 pixel, double seconds) {
    Input::FeedPointer(0, pixel, true);
    // Wait steps at least one frame, so the app sees the finger down before it is lifted; the
    // frame at the end shows it the release.
    Wait(seconds);
    Input::FeedPointer(0, pixel, false);
    Frame();
}

void Driver::Swipe(Vec2 from, Vec2 to, double seconds) {
    Vec2 begin = PixelAt(from), end = PixelAt(to);
    // At least two steps, so that even the shortest swipe passes a point between its ends. The
    // usual 0.2 seconds give 11 steps and 12 positions: FrameTime as a float is slightly more than
    // a sixtieth, so the quotient falls just below 12 and is cut.
    int steps = std::max(2, static_cast<int>(seconds / static_cast<double>(FrameTime)));
    for (int i = 0; i <= steps; ++i) {
        Input::FeedPointer(0, begin + (end - begin) * (static_cast<float>(i) / static_cast<float>(steps)),
                           true);
        Frame();
    }
    Input::FeedPointer(0, end, false);
    Frame();
}

void Driver::Type(const std::string& text) {
    // Goes by graphemes and not by bytes, so that a letter of several bytes or a composed emoji
    // arrives in one piece.
    for (auto& character : Strings::Graphemes(text)) {
        Input::FeedText(character);
        Frame();
    }
}

void Driver::Key(Engine::Key key) {
    // Press and release get a frame each, so that the app has a step in which the key is down.
    Input::FeedKey(key, true);
    Frame();
    Input::FeedKey(key, false);
    Frame();
}

// Looking

bool Driver::Sees(const std::string& text) const { return static_cast<bool>(ScreenReader::FindText(text)); }

void Driver::Shot(const std::string& file) {
    if (!Files::Write(file, Pictures::EncodePng(App::Screenshot()))) throw Failure("cannot write " + file);
}

void Driver::Stats() {
    auto& frame = App::LastFrame();
    auto& t = totals_;
    // The max avoids a division by zero when no frame was stepped since the last `stats`.
    std::printf("frames %d  main thread %.3f ms on average, %.3f at most  layouts %d  meshes %d\n", t.frames,
                t.sum / std::max(1, t.frames), t.worst, t.layouts, t.meshes);
    std::printf("last frame: batches %d  draw calls %d  objects %d  memory %lld KiB\n", frame.batches,
                frame.drawCalls, frame.objects, static_cast<long long>(frame.memoryKb));
    // `t` refers to these totals, so they are cleared only after printing. Each `stats` thus
    // covers the time since the one before.
    totals_ = {};
}

// The script

// Waits until the server has done it.
static void Tell(const std::vector<std::string>& words) {
    const char* shell = std::getenv("SERVER_SHELL");
    if (!shell) throw Driver::Failure("SERVER_SHELL does not say which server to tell");
    // The variable goes in unquoted, so it may name a program together with its arguments. Each
    // word is put in single quotes, where the shell changes nothing; a quote within it closes
    // them, is escaped and opens them again: `it's` becomes `'it'\''s'`.
    std::string line = shell;
    for (auto& word : words) line += " '" + Strings::Replace(Unquoted(word), "'", "'\\''") + "'";
    // Empties the buffer before the other program writes, so that the output stays in order.
    std::fflush(stdout);
    if (std::system(line.c_str()) != 0) throw Driver::Failure("the server was not reached");
}

// One row of Table. Do compares `words` with what the line has before it calls `run`, so `run` may
// index that many words after the name unchecked; what is optional it has to check itself. `usage`
// serves both as the help in Commands and as the message when words are missing.
struct Driver::Command {
    const char* name;
    size_t words;  // that must follow
    const char* usage;
    std::function<void(Driver&, const Words&)> run;

    static void Pinch(Driver& driver, Vec2 point, float factor, double seconds);
    static void Follow(Driver& driver, const std::string& text, double seconds, const std::string& folder);
};

// Two fingers on both sides of a point; where they are farthest apart, each is 60 units from it.
void Driver::Command::Pinch(Driver& driver, Vec2 point, float factor, double seconds) {
    // The distance of each finger from the point at the start. A factor of 3 starts at 20 units
    // and ends at 60; a factor of 0.5 starts at 60 and ends at 30.
    const float apart = 60 / std::max(1.0f, factor);
    const int steps = std::max(2, static_cast<int>(seconds / static_cast<double>(FrameTime)));
    auto feed = [&](int step, bool pressed) {
        const float way = apart * (1 + (factor - 1) * static_cast<float>(step) / static_cast<float>(steps));
        // Both fingers are fed before the frame is stepped, so the app sees them move together.
        for (int finger : {0, 1})
            Input::FeedPointer(finger, driver.PixelAt({point.x + (finger ? way : -way), point.y}), pressed);
        driver.Frame();
    };
    for (int step = 0; step <= steps; ++step) feed(step, true);
    feed(steps, false);
}

void Driver::Command::Follow(Driver& driver, const std::string& text, double seconds,
                             const std::string& folder) {
    const double begun = Clock::Now();
    std::string photographed;
    for (int lines = 0; !driver.Sees(text); driver.Wait(0.5)) {
        const double passed = Clock::Now() - begun;
        if (passed > seconds) throw Failure("the mentor did not lead to \"" + text + "\"");
        if (!folder.empty() && Mentor::Line() != photographed) {
            // `continue` still waits half a second in the loop's head, and skips the tap below. So
            // a line is neither photographed half typed nor tapped away before its picture is
            // taken.
            if (Mentor::Typing()) continue;
            photographed = Mentor::Line();
            driver.Wait(0.5);
            // The record's `tutor` times 100, plus a count that runs on through the whole command:
            // the second picture, taken with `tutor` at 3, is 302.png.
            const auto name = std::to_string(Game::S->tutor * 100 + ++lines);
            driver.Shot(folder + "/" + name + ".png");
            std::printf("%s  %4.0f s  %s\n", name.c_str(), passed, photographed.c_str());
        }
        if (const auto place = Mentor::Asks()) driver.Press(ScreenReader::PixelOf(*place), 0.05);
    }
}

// What a command points at: "TEXT", @NAME or X Y.
Vec2 Driver::Place(const Words& words, size_t& next) {
    // `next` is left behind what was used, one word for a text or a name and two for a point.
    // There the caller finds its next argument, as `hold` does with its seconds.
    auto& word = words.at(next++);
    if (word.starts_with('"')) return Find(word.substr(1));
    if (word.starts_with('@')) return FindByName(word.substr(1));
    if (next >= words.size()) throw Failure("a point has two numbers");
    auto x = static_cast<float>(Number(word));
    return PixelAt({x, static_cast<float>(Number(words[next++]))});
}

const std::vector<Driver::Command>& Driver::Table() {
    auto point = [](const Words& w, size_t i) {
        return Vec2{static_cast<float>(Number(w.at(i))), static_cast<float>(Number(w.at(i + 1)))};
    };
    auto seconds = [](const Words& w, size_t i, double otherwise) {
        return i < w.size() ? Number(w[i]) : otherwise;
    };
    // Built at the first call and kept. The rows capture `point` and `seconds` by value, because
    // these are locals that are gone when Table returns.
    static const std::vector<Command> table{
        {"tap", 1, "tap \"TEXT\" | @NAME | X Y",
         [](Driver& d, const Words& w) {
             size_t next = 1;
             d.Press(d.Place(w, next), 0.05);
         }},
        {"hold", 2, "hold \"TEXT\" | @NAME | X Y   SECONDS",
         [](Driver& d, const Words& w) {
             size_t next = 1;
             auto place = d.Place(w, next);
             d.Press(place, Number(w.at(next)));
         }},
        {"down", 1, "down \"TEXT\" | @NAME | X Y   (the finger stays there until: up)",
         [](Driver& d, const Words& w) {
             size_t next = 1;
             // Kept for `up`, which comes on a later line. Press and Swipe use pointer 0 as well,
             // so either of them in between lifts this finger.
             d.finger_ = d.Place(w, next);
             Input::FeedPointer(0, d.finger_, true);
             d.Frame();
         }},
        {"up", 0, "up",
         [](Driver& d, const Words&) {
             Input::FeedPointer(0, d.finger_, false);
             d.Frame();
         }},
        {"swipe", 4, "swipe X1 Y1 X2 Y2 [SECONDS]",
         [=](Driver& d, const Words& w) { d.Swipe(point(w, 1), point(w, 3), seconds(w, 5, 0.2)); }},
        {"pinch", 3, "pinch X Y FACTOR [SECONDS]   (two fingers; above 1 they part)",
         [=](Driver& d, const Words& w) {
             Command::Pinch(d, point(w, 1), static_cast<float>(Number(w[3])), seconds(w, 4, 0.3));
         }},
        {"wheel", 3, "wheel X Y STEPS",
         [=](Driver& d, const Words& w) {
             Input::FeedWheel(d.PixelAt(point(w, 1)), static_cast<float>(Number(w[3])));
             d.Frame();
         }},
        {"follow", 1,
         "follow \"TEXT\" [SECONDS] [FOLDER]   (taps what the mentor lights up, until the text shows; "
         "photographs each of his lines)",
         [=](Driver& d, const Words& w) {
             // The options go by their position, so a folder can be given only after the seconds.
             Command::Follow(d, Unquoted(w[1]), seconds(w, 2, 60), w.size() > 3 ? Unquoted(w[3]) : "");
         }},
        {"type", 1, "type \"TEXT\"", [](Driver& d, const Words& w) { d.Type(Unquoted(w[1])); }},
        {"key", 1, "key back | enter | backspace | left | ...",
         [](Driver& d, const Words& w) { d.Key(KeyNamed(w[1])); }},
        {"wait", 1, "wait SECONDS", [](Driver& d, const Words& w) { d.Wait(Number(w[1])); }},
        {"sleep", 1, "sleep SECONDS   (the machine does: only its own clock runs on)",
         [](Driver&, const Words& w) { Clock::Sleep(Number(w[1])); }},
        {"until", 1, "until \"TEXT\" [SECONDS]",
         [=](Driver& d, const Words& w) {
             auto text = Unquoted(w[1]);
             if (!d.WaitFor([&] { return d.Sees(text); }, seconds(w, 2, 10)))
                 throw Failure("\"" + text + "\" did not show");
         }},
        {"gone", 1, "gone \"TEXT\" [SECONDS]",
         [=](Driver& d, const Words& w) {
             auto text = Unquoted(w[1]);
             if (!d.WaitFor([&] { return !d.Sees(text); }, seconds(w, 2, 10)))
                 throw Failure("\"" + text + "\" is still there");
         }},
        {"expect", 1, "expect \"TEXT\"",
         [](Driver& d, const Words& w) {
             // A quoted word still has its opening quote, so the message adds only the closing
             // one.
             if (!d.Sees(Unquoted(w[1]))) throw Failure("nothing shows " + w[1] + "\"");
         }},
        {"refuse", 1, "refuse \"TEXT\"",
         [](Driver& d, const Words& w) {
             if (d.Sees(Unquoted(w[1]))) throw Failure("something shows " + w[1] + "\"");
         }},
        {"tree", 0, "tree [FILE]",
         [](Driver&, const Words& w) {
             if (w.size() < 2)
                 std::fputs(ScreenReader::Tree().c_str(), stdout);
             else if (!Files::Write(Unquoted(w[1]), ScreenReader::Tree()))
                 throw Failure("cannot write " + w[1]);
         }},
        {"shot", 1, "shot FILE.png", [](Driver& d, const Words& w) { d.Shot(Unquoted(w[1])); }},
        {"flaws", 0,
         "flaws   (names texts that are cut, overlap, leave their card or are hard to read; drive ends with "
         "1)",
         [](Driver& d, const Words&) { Flaws::Tell(d); }},
        {"open", 1, "open APP   (as Garage)",
         [](Driver& d, const Words& w) {
             // The name has to be spelled exactly as AppName gives it, capitals included. Reaching
             // AppCount means that none matched.
             int32_t app = 0;
             while (app < AppCount && AppName(static_cast<AppId>(app)) != w[1]) ++app;
             if (app == AppCount) throw Failure("no app is called " + w[1]);
             Phone::I->OpenApp(static_cast<AppId>(app));
             d.Wait(1.5);
         }},
        {"explore", 1,
         "explore STATES [FOLDER]   (taps through the open app, photographs each new state, tells flaws)",
         [](Driver& d, const Words& w) {
             Explorer(d, w.size() > 2 ? Unquoted(w[2]) : "explored").Walk(static_cast<int>(Number(w[1])));
         }},
        {"tour", 0, "tour [APP...]   (opens every app and tab, reads down each page and tells flaws)",
         [](Driver& d, const Words& w) { Explorer(d, "").Tour({w.begin() + 1, w.end()}); }},
        {"flicker", 1, "flicker SECONDS   (names each frame in which much of the screen jumps or blinks)",
         [](Driver& d, const Words& w) { Flicker::Watch(d, Number(w[1])); }},
        {"picture", 3, "picture KIND KEY FILE.png",
         [](Driver&, const Words& w) {
             auto picture = PictureByName(w[1], Unquoted(w[2]));
             if (!picture) throw Failure("no such picture; kinds: " + Strings::Join(PictureKinds(), " "));
             if (!Files::Write(Unquoted(w[3]), Pictures::EncodePng(*picture)))
                 throw Failure("cannot write " + w[3]);
         }},
        {"get", 1, "get MEMBER", [](Driver&, const Words& w) { PrintMember(w[1]); }},
        {"set", 2, "set MEMBER JSON   (in it, now+60 is the time in a minute)",
         [](Driver&, const Words& w) { SetMember(w[1], w[2]); }},
        {"save", 0, "save", [](Driver&, const Words&) { Game::SaveNow(); }},
        {"restart", 0, "restart",
         [](Driver& d, const Words&) {
             // `restart` and `kill` call the same function and differ only in its flag. Where none
             // has been set, they do nothing.
             if (d.restart) d.restart(true);
         }},
        {"kill", 0, "kill",
         [](Driver& d, const Words&) {
             if (d.restart) d.restart(false);
         }},
        {"phone", 0,
         "phone [NAME]   (goes on with another player's phone; without a name with the first one)",
         [](Driver& d, const Words& w) {
             if (d.otherPhone) d.otherPhone(w.size() > 1 ? w[1] : "");
         }},
        {"microphone", 1,
         "microphone FILE | off   (the file is heard over and over in the microphone's place)",
         [](Driver&, const Words& w) {
             if (!Microphone::Speak(w[1] == "off" ? "" : Unquoted(w[1])))
                 throw Failure("cannot read " + w[1]);
             // Printed only after the file was accepted, like the line of `record`, so a time in
             // the output stands for a start that succeeded.
             TellTime("microphone");
         }},
        {"choose", 1, "choose FILE   (what the next choice of a file gives)",
         [](Driver&, const Words& w) { Picker::Offer(Unquoted(w[1])); }},
        {"record", 1, "record FILE.wav | off   (what the phone plays; with --live)",
         [](Driver&, const Words& w) {
             if (w[1] == "off") return OutputRecorder::Stop();
             if (!OutputRecorder::Start(Unquoted(w[1]))) throw Failure("cannot write " + w[1]);
             TellTime("record");
         }},
        {"order", 1, "order WORDS   (told to the server, by the program that $SERVER_SHELL names)",
         [](Driver&, const Words& w) { Tell({w.begin() + 1, w.end()}); }},
        {"stats", 0, "stats", [](Driver& d, const Words&) { d.Stats(); }},
    };
    return table;
}

const char* Driver::Commands() {
    // The text is static, so the pointer that c_str gives stays valid after the return.
    static const std::string list = [] {
        std::string lines;
        for (auto& command : Table()) lines += std::string("  ") + command.usage + "\n";
        return lines;
    }();
    return list.c_str();
}

void Driver::Do(const std::string& line) {
    // For `set` this is only a first reading. `set items [1, 2]` splits into four words and is
    // then put together as three, the last being all that follows the member's name.
    auto words = Split(line);
    if (words.empty()) return;
    // JSON has spaces and quotes of its own: it is the rest of the line.
    if (words[0] == "set" && words.size() > 2)
        words = {words[0], words[1], line.substr(line.find(words[1]) + words[1].size())};
    for (auto& command : Table()) {
        if (command.name != words[0]) continue;
        // `words` also holds the command's own name, hence the <=: `tap` asks for 1 word and needs
        // a line of two. Words beyond those that a command reads are ignored.
        if (words.size() <= command.words) throw Failure(std::string("say: ") + command.usage);
        return command.run(*this, words);
    }
    throw Failure("there is no command " + words[0]);
}
