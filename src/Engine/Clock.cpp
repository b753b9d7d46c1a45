/*
 * Keeps the program's time: seconds and frames since the start, UTC, and its conversion to dates
 * and text. Frame time is moved on by NextFrame from the steady clock, or by Step after UseSteps;
 * the two do not mix, since NextFrame overwrites what was stepped. UTC comes from the first source
 * that applies: a number in a file shared with other programs, the stepped time, or the device's
 * clock.
 */
#include "Engine/Clock.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <ctime>
#include <utility>

#include "Engine/SharedClock.h"

namespace Engine::Clock {
namespace {

using Steady = std::chrono::steady_clock;
const Steady::time_point start = Steady::now();

// Written by the main thread alone; workers read some of them.
std::atomic<bool> stepped = false;
std::atomic<double> startUtc = 0;  // of stepped time
std::atomic<double> now = 0;
std::atomic<float> delta = 0;
std::atomic<int32_t> frame = 0;
std::atomic<int32_t> sleeps = 0;
std::atomic<std::atomic<double>*> shared = nullptr;  // UTC in seconds, in a file that other programs see too
// The atomic is laid over the plain bytes of a mapped file, so it must be as large as a double and
// work without a lock, which other processes would not share.
static_assert(std::atomic<double>::is_always_lock_free && sizeof(std::atomic<double>) == sizeof(double));

double SinceStart() { return std::chrono::duration<double>(Steady::now() - start).count(); }

double DeviceTime() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

// The steady clock stands still while the machine sleeps, the device's own runs on. A process that was merely
// stopped finds both moved on.
void NoticeSleep() {
    constexpr double shortest = 10;  // seconds; less is the clock being set right
    // The first call sets the base, so sleep before it goes unnoticed.
    static double ahead = DeviceTime() - SinceStart();
    const double now = DeviceTime() - SinceStart();
    // The lead of the device's clock grows by the time asleep: from 1000 to 1600 after ten
    // minutes, which counts as one sleep. The new lead is kept each time, so small corrections
    // never add up to one.
    if (now - std::exchange(ahead, now) > shortest) sleeps++;
}

time_t Whole(double utc) {  // within the years that a calendar can name
    constexpr double first = -62135596800, last = 253402300799;
    // NaN fails the first comparison and becomes the earliest date. Rounding down matters before
    // 1970: -0.5 belongs to second -1, while a bare cast would give 0.
    return static_cast<time_t>(std::floor(utc > first ? (utc < last ? utc : last) : first));
}

Date FromParts(const std::tm& t) {
    return {t.tm_year + 1900, t.tm_mon + 1, t.tm_mday, t.tm_hour, t.tm_min, t.tm_sec, t.tm_wday};
}

std::tm LocalParts(double utc) {
    time_t t = Whole(utc);
    std::tm parts{};
    localtime_r(&t, &parts);
    return parts;
}

// Fills from the right and cuts what does not fit: 7 with two digits gives 07, 123 gives 23.
std::string Digits(int value, int count) {
    std::string text(static_cast<size_t>(count), '0');
    for (int i = count; i-- > 0; value /= 10)
        text[static_cast<size_t>(i)] = static_cast<char>('0' + value % 10);
    return text;
}

}  // namespace

double Now() { return now; }
float Delta() { return delta; }
int32_t Frame() { return frame; }
int32_t Sleeps() { return sleeps; }
double Monotonic() { return stepped ? now.load() : SinceStart(); }
float Real() { return static_cast<float>(Monotonic()); }

int64_t UtcMs() {
    if (auto* common = shared.load()) return std::llround(*common * 1000);
    if (stepped) return std::llround((startUtc + now) * 1000);
    auto since = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(since).count();
}
double Utc() { return static_cast<double>(UtcMs()) / 1000; }

void NextFrame() {
    NoticeSleep();
    double time = SinceStart();
    // Taken before now is overwritten, as it needs the time of the last frame.
    delta = static_cast<float>(time - now);
    now = time;
    frame++;
}

void UseSteps(double utc) {
    stepped = true;
    startUtc = utc;
    now = 0;
    delta = 0;
}

bool Share(const std::string& file, double begin) {
    // Only a caller with a begin above 0 may create the file; the others join one that exists.
    const int handle = open(file.c_str(), O_RDWR | O_CLOEXEC | (begin > 0 ? O_CREAT : 0), 0600);
    if (handle < 0) return false;
    // The file must be long enough before it is mapped. A new one grows with zero bytes, which
    // read as 0, so begin wins below; a value already there is kept.
    void* memory = ftruncate(handle, sizeof(double)) == 0
                       ? mmap(nullptr, sizeof(double), PROT_READ | PROT_WRITE, MAP_SHARED, handle, 0)
                       : MAP_FAILED;
    // The mapping outlives the handle.
    close(handle);
    if (memory == MAP_FAILED) return false;
    auto* common = static_cast<std::atomic<double>*>(memory);
    if (begin > 0) *common = std::max(common->load(), begin);  // time never goes back
    shared = common;
    return true;
}

bool Shared() { return shared.load() != nullptr; }
bool Stepped() { return stepped; }

void Step(float seconds) {
    now = now + seconds;
    // Other programs may add to the shared time too, so it takes one atomic addition; now has a
    // single writer and needs none.
    if (auto* common = shared.load()) common->fetch_add(seconds);
    delta = seconds;
    frame++;
}

void Sleep(double seconds) {
    // Only UTC jumps while now stands still, just as a real sleep leaves the steady clock behind.
    startUtc = startUtc + seconds;
    if (auto* common = shared.load()) common->fetch_add(seconds);
    sleeps++;
}

Date Local(double utc) { return FromParts(LocalParts(utc)); }

Date Universal(double utc) {
    time_t t = Whole(utc);
    std::tm parts{};
    gmtime_r(&t, &parts);
    return FromParts(parts);
}

// The weekday is ignored, and mktime carries parts that run over: January 32 becomes February 1.
double FromLocal(const Date& d) {
    std::tm parts{};
    parts.tm_year = d.year - 1900;
    parts.tm_mon = d.month - 1;
    parts.tm_mday = d.day;
    parts.tm_hour = d.hour;
    parts.tm_min = d.minute;
    parts.tm_sec = d.second;
    parts.tm_isdst = -1;  // the zone knows
    return static_cast<double>(std::mktime(&parts));
}

// The offset in force at this moment, summer time included: 10800 seconds give 180.
int ZoneOffsetMinutes() { return static_cast<int>(LocalParts(Utc()).tm_gmtoff / 60); }

std::string Format(double utc, std::string_view form) {
    const Date d = Local(utc);
    // The first mark that fits wins, so yyyy must stand before yy; otherwise 2024 would come out
    // as 2424.
    const struct {
        std::string_view mark;
        int value, digits;
    } parts[] = {{"yyyy", d.year, 4}, {"yy", d.year % 100, 2}, {"MM", d.month, 2}, {"dd", d.day, 2},
                 {"HH", d.hour, 2},   {"mm", d.minute, 2},     {"ss", d.second, 2}};
    std::string text;
    while (!form.empty()) {
        size_t taken = 0;
        for (auto& part : parts) {
            if (!form.starts_with(part.mark)) continue;
            text += Digits(part.value, part.digits);
            taken = part.mark.size();
            break;
        }
        // Whatever is no mark is copied byte by byte, so longer UTF-8 characters come through
        // whole.
        if (!taken) text += form[0], taken = 1;
        form.remove_prefix(taken);
    }
    return text;
}

std::string MonthName(int month, bool genitive) {
    static const char* const names[12][2] = {
        {"январь", "января"},     {"февраль", "февраля"}, {"март", "марта"},    {"апрель", "апреля"},
        {"май", "мая"},           {"июнь", "июня"},       {"июль", "июля"},     {"август", "августа"},
        {"сентябрь", "сентября"}, {"октябрь", "октября"}, {"ноябрь", "ноября"}, {"декабрь", "декабря"}};
    // The flag picks the column: false the plain name, true the form that follows a day. A month
    // outside 1 to 12 gives an empty text.
    return month < 1 || month > 12 ? "" : names[month - 1][genitive];
}

std::string MonthShort(int month) {
    static const char* const names[12] = {"янв.", "февр.", "мар.",  "апр.", "мая",   "июн.",
                                          "июл.", "авг.",  "сент.", "окт.", "нояб.", "дек."};
    return month < 1 || month > 12 ? "" : names[month - 1];
}

}  // namespace Engine::Clock
