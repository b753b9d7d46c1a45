/*
 * Sends records through the JSON writer and reader and checks that they come back whole, and that
 * odd or broken input does no more harm than it must. Again is the usual path: it reads text into
 * Everything and writes the result out. Tests compare that with defaults, the text of an untouched
 * record, or with "none" for a refusal. The later tests use seeded random numbers and damaged
 * documents.
 */
#include "Engine/Json.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>

#include "Engine/Random.h"

namespace Json = Engine::Json;

namespace {

struct Part {
    std::string name;
    int32_t km = -1;
    FIELDS(name, km)
};
struct Base {
    bool ok = false;
    std::string error;
    FIELDS(ok, error)
};
enum class Mood { Calm, Angry };
// Several defaults are neither zero nor empty, so a member wrongly reset shows in the written
// text. A new field has to be added to defaults too.
struct Everything : Base {
    int64_t big = 0;
    int32_t job = -1;
    float fuel = -1;
    double at = 0;
    bool accountant = true;
    std::string text = "kept";
    Mood mood = Mood::Angry;
    Part part;
    std::optional<Part> maybe;
    std::shared_ptr<Part> shared;
    std::vector<std::shared_ptr<Part>> parts;
    std::vector<Part> plain;
    std::vector<int32_t> numbers;
    std::vector<bool> flags;
    std::array<int32_t, 3> three{7, 8, 9};
    FIELDS_OF(Base, big, job, fuel, at, accountant, text, mood, part, maybe, shared, parts, plain, numbers,
              flags, three)
};
struct Nothing {
    FIELDS()
};

const char* const defaults =
    R"({"ok":false,"error":"","big":0,"job":-1,"fuel":-1,"at":0,"accountant":true,"text":"kept","mood":1,)"
    R"("part":{"name":"","km":-1},"maybe":null,"shared":null,"parts":[],"plain":[],"numbers":[],"flags":[],)"
    R"("three":[7,8,9]})";

// Gives "none" when Read refuses the text. No written record can be mistaken for it, since those
// begin with a brace.
std::string Again(std::string_view json) {  // read and written
    auto value = Json::Read<Everything>(json);
    return value ? Json::Write(*value) : "none";
}

}  // namespace

TEST(Json, WritesEveryFieldInOrderAndReadsItBack) {
    EXPECT_EQ(Json::Write(Everything{}), defaults);
    EXPECT_EQ(Again("{}"), defaults);
    EXPECT_EQ(Json::Write(Nothing{}), "{}");

    Everything full;
    full.error = "a \"b\" \\ \n\t\x01 Ё 👍 </script>";
    // This is 2^53 + 1, which a double can't hold: a detour through double would give
    // 9007199254740992.
    full.big = 9007199254740993;
    // Widened to double this is 0.10000000149..., so the 0.1 expected below shows that it is
    // written as a float.
    full.fuel = 0.1f;
    full.at = 1736540000.123;
    full.maybe = Part{"wheel", 5};
    full.shared = std::make_shared<Part>(Part{"door", 6});
    full.parts = {full.shared, nullptr};
    full.plain = {{"x", 1}, {"y", 2}};
    full.numbers = {1, -2, INT32_MIN};
    full.flags = {true, false};
    const auto text = Json::Write(full);
    EXPECT_NE(text.find(R"("error":"a \"b\" \\ \n\t\u0001 Ё 👍 </script>","big":9007199254740993)"),
              text.npos)
        << text;
    EXPECT_NE(text.find(R"("fuel":0.1,"at":1736540000.123)"), text.npos) << text;
    auto back = Json::Read<Everything>(text);
    ASSERT_TRUE(back);
    EXPECT_EQ(back->error, full.error);
    EXPECT_EQ(back->parts.size(), 1u) << "a list holds no absent records";
    // The null entry was lost in reading, so the list is put back before the two texts are
    // compared whole.
    back->parts = full.parts;
    EXPECT_EQ(Json::Write(*back), text);
}

// What a member of another kind, size or place does to the record: everything else keeps its default.
TEST(Json, OddMembersKeepTheDefaults) {
    // A number is taken if its value fits, however it is spelled: 3.0 goes into an int32_t, but
    // 1.5 and 2147483648, one above the largest, do not. In a list of numbers a bad entry becomes
    // 0 and keeps its place, while a list of records drops it. A fixed array keeps its defaults
    // where no entry is given and ignores surplus ones. Half a surrogate pair or a broken byte
    // becomes a replacement character.
    const struct {
        const char *member, *changed;  // "" = nothing changed
    } cases[] = {
        {R"("unknown":{"a":[1,{"b":2}]})", ""},
        {R"("job":"5")", ""},
        {R"("job":2147483648)", ""},
        {R"("job":1.5)", ""},
        {R"("job":null)", ""},
        {R"("job":true)", ""},
        {R"("job":3.0)", R"("job":3)"},
        {R"("big":1e3)", R"("big":1000)"},
        {R"("big":18446744073709551615)", ""},
        {R"("big":9.3e18)", ""},
        {R"("fuel":1e300)", ""},
        {R"("fuel":7)", R"("fuel":7)"},
        {R"("accountant":0)", ""},
        {R"("text":null)", ""},
        {R"("text":12)", ""},
        {R"("part":[1])", ""},
        {R"("part":{"km":4,"km2":5})", R"("part":{"name":"","km":4})"},
        {R"("maybe":3)", ""},
        {R"("shared":"x")", ""},
        {R"("parts":{"name":"x"})", ""},
        {R"("parts":[null,3,{"km":1}])", R"("parts":[{"name":"","km":1}])"},
        {R"("plain":[null,{"km":1}])", R"("plain":[{"name":"","km":1}])"},
        {R"("numbers":[1,"x",3])", R"("numbers":[1,0,3])"},
        {R"("three":[1])", R"("three":[1,8,9])"},
        {R"("three":[1,2,3,4])", R"("three":[1,2,3])"},
        {R"("text":"\ud83d")", R"("text":"�")"},
        {R"("text":"a\\ud83d\ude00\ud83d\ude00\ud83dz\\")", R"("text":"a\\ud83d�😀�z\\")"},
        {"\"text\":\"a\xFFz\xD0\"", R"("text":"a�z�")"},
    };
    for (auto& c : cases) {
        std::string expected = defaults;
        if (*c.changed) {
            // The name includes the quotes and the colon, so "part": can't match "parts":. The
            // search wants a comma before it, so a case can't change ok, the first field.
            std::string name(c.changed, std::strchr(c.changed, ':') + 1);
            auto begin = expected.find("," + name) + 1;
            // The old value ends before the next comma followed by a quote, which [7,8,9] doesn't
            // contain. The record in part does, so it ends at its own brace, and three, the last
            // field, ends before the final one.
            auto end = expected.find(",\"", begin);
            if (name == "\"part\":") end = expected.find("},", begin) + 1;
            if (end == expected.npos) end = expected.size() - 1;
            expected.replace(begin, end - begin, c.changed);
        }
        EXPECT_EQ(Again(std::string("{") + c.member + "}"), expected) << c.member;
    }
}

TEST(Json, BrokenTextGivesNothing) {
    // The object counts as a level, so nested(64) holds 63 brackets and is the deepest text
    // accepted. The limit holds even though x is an unknown member.
    auto nested = [](size_t depth) {
        return R"({"x":)" + std::string(depth - 1, '[') + std::string(depth - 1, ']') + "}";
    };
    EXPECT_NE(Again(nested(64)), "none");
    for (auto text :
         {std::string(), std::string("null"), std::string(" "), std::string("{"), std::string("{\"ok\":true"),
          std::string("{\"ok\":true}}"), std::string("[1]"), std::string("5"), std::string("{\"a\":\"\n\"}"),
          std::string("{\"a\":\"\\u12\"}"), nested(65), nested(100000)})
        EXPECT_EQ(Again(text), "none") << text.substr(0, 40);
    EXPECT_NE(Again("\xEF\xBB\xBF{}"), "none") << "a mark at the beginning does no harm";
}

TEST(Json, AShortTextDoesNotFillTheMemory) {
    // Three bytes of text, a comma and two braces, become a whole Part behind a pointer, so memory
    // grows much faster than the input.
    const auto parts = [](int count) {
        std::string text = R"({"parts":[{})";
        for (int i = 1; i < count; i++) text += ",{}";
        return Json::Read<Everything>(text + "]}");
    };
    EXPECT_EQ(parts(100'000).value_or(Everything()).parts.size(), 100'000u);
    EXPECT_FALSE(parts(1'000'000));
}

TEST(Json, NumbersComeBackExactly) {
    const double odd[] = {0.1,
                          1e15,
                          99999999999999991611.0,
                          1.2345678901234567e19,
                          5e-324,
                          1e308,
                          -0.0,
                          1e21,
                          123456789012345.6,
                          std::numeric_limits<double>::infinity(),
                          std::nan("")};
    Engine::Random random(7);
    auto check = [](double value) {
        // Infinity and NaN have no form in JSON and come back as 0. ASSERT_TRUE leaves just the
        // lambda, so the loops go on with the next value.
        auto back = Json::Read<std::vector<double>>(Json::Write(std::vector<double>{value}));
        ASSERT_TRUE(back) << value;
        EXPECT_EQ(back->at(0), std::isfinite(value) ? value : 0);
    };
    for (double value : odd) check(value);
    for (int i = 0; i < 20000; i++) {
        uint64_t bits =
            uint64_t(random.Next()) << 40 ^ uint64_t(random.Next()) << 20 ^ uint64_t(random.Next());
        double value;
        std::memcpy(&value, &bits, 8);
        if (std::isfinite(value)) check(value);
        float single = std::ldexp(float(random.Next()), random.Range(-100, 90));
        EXPECT_EQ(Json::Read<std::vector<float>>(Json::Write(std::vector<float>{single}))->at(0), single);
    }
}

// Changed bytes of good documents: never a crash, and what reads at all reads back the same.
TEST(Json, SurvivesDamagedText) {
    Everything full;
    full.maybe = Part{"колесо 👍", 5};
    full.plain = {{"a\\\"", 1}, {"\x01", 2}};
    full.numbers = {1, 2, 3};
    const std::string corpus[] = {defaults, Json::Write(full),
                                  R"({"text":"\ud83d\ude00\u0416","at":1.5e-7,"parts":[{}]})"};
    Engine::Random random(11);
    for (int i = 0; i < 30000; i++) {
        auto text = corpus[i % 3];
        // Erasing can leave the text empty, and then there is no position left to pick.
        for (int n = random.Range(1, 5); n > 0 && !text.empty(); n--) {
            auto at = size_t(random.Next(int32_t(text.size())));
            switch (random.Next(4)) {
                case 0:
                    text[at] = char(random.Next(256));
                    break;
                case 1:
                    text[at] = "{}[]\",:\\u0d8"[random.Next(12)];
                    break;
                case 2:
                    text.erase(at, size_t(random.Next(8)));
                    break;
                case 3:
                    text.insert(at, text.substr(size_t(random.Next(int32_t(text.size()))), 8));
                    break;
            }
        }
        auto once = Again(text);
        // One pass brings whatever was readable into the writer's own form, which a second pass
        // must leave unchanged.
        if (once != "none") {
            EXPECT_EQ(Again(once), once);
        }
    }
}
