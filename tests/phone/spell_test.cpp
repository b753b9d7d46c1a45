// The keyboard's sense of words, on the few words of fixtures/VendaroDict.
#include "UI/Keyboard/Spell.h"

#include <gtest/gtest.h>

#include "Engine/Prefs.h"
#include "UI/Keyboard/WordIndex.h"

using Words = std::vector<std::string>;

// Checks the keyboard's dictionary: how words are ranked, recognised, corrected, suggested and
// learnt. Spell keeps its switches and the learnt words for the whole program, so SetUp and
// TearDown clear the words and SetUp turns both switches on before each test. WordIndex, which
// finds words by rank, is tested apart on a list of its own.
class SpellTest : public testing::Test {
  protected:
    void SetUp() override {
        Spell::ForgetAll();
        Spell::SetAutoCorrect(true);
        Spell::SetSuggest(true);
    }
    void TearDown() override {
        Spell::ForgetAll();
        Spell::SetAutoCorrect(false);
    }
};

TEST_F(SpellTest, RanksByLineAndLanguage) {
    // Each language counts its own lines, so a Russian and an English word may share a rank. An
    // unknown word gets the largest number and sorts behind the rest.
    const std::pair<const char*, int32_t> ranks[] = {
        {"привет", 1}, {"елка", 5}, {"garage", 2}, {"vesta", 3000}, {"нет-такого", INT32_MAX}};
    for (auto& [word, rank] : ranks) EXPECT_EQ(Spell::Rank(word), rank) << word;
}

TEST_F(SpellTest, KnowsWordsInEveryForm) {
    // Case and the dots of "ё" make no difference. Empty text and text with digits count as known,
    // so they are not taken for mistakes.
    for (const char* word : {"Ёлка", "ёлка", "ЕЛКА", "я", "", "абв1", "кто-то", "Garage"})
        EXPECT_TRUE(Spell::Known(word)) << word;
    for (const char* word : {"превет", "gaarage", "Škoda"}) EXPECT_FALSE(Spell::Known(word)) << word;
}

TEST_F(SpellTest, CorrectsOneSlip) {
    // An empty right side means that the word stays as typed. A first capital is carried over to
    // the correction.
    const std::pair<const char*, const char*> words[] = {
        {"превет", "привет"},  // another letter
        {"мшаина", "машина"},  // two changed places
        {"приветт", "привет"},
        {"маина", "машина"},
        {"Превет", "Привет"},
        {"ПРЕВЕТ", ""},  // capitals inside: meant like that
        {"gaarage", "garage"},
        {"привет", ""},  // right as it is
        {"прЕвет", ""},  // a capital inside: meant like that
        {"превет5", ""},
        {"ст", ""},       // too short
        {"сом", ""},      // "дом", "том" or "ком"?
        {"прррвет", ""},  // two slips
        {"приветприветприветприветт", ""},
    };
    for (auto& [typed, fixed] : words) EXPECT_EQ(Spell::Correction(typed), fixed) << typed;
    Spell::SetAutoCorrect(false);
    EXPECT_EQ(Spell::Correction("превет"), "");
}

TEST_F(SpellTest, SuggestsCorrectionsThenLongerWords) {
    EXPECT_EQ(Spell::For("маши", 3), (Words{"машина", "машины", "машинист"}));
    EXPECT_EQ(Spell::For("Стул", 3), (Words{}));
    // Unlike Correction, suggestions do accept a word in capitals and answer in capitals. The
    // second argument limits how many come back.
    EXPECT_EQ(Spell::For("СТЛ", 3), (Words{"СТО", "СТОЛ", "СТУЛ"}));
    EXPECT_EQ(Spell::For("ПР", 2), (Words{"ПРИВЕТ", "ПРОДАМ"}));
    EXPECT_EQ(Spell::For("сто", 3), (Words{"стол"}));
    EXPECT_EQ(Spell::For("12", 3), Words());
    Spell::SetSuggest(false);
    EXPECT_EQ(Spell::For("маш", 3), Words());
}

TEST_F(SpellTest, NeighboursOnTheKeyboardAreMeantFirst) {
    // "ж" lies beside "д"; "т" and "к" do not.
    EXPECT_EQ(Spell::Fixes("жом").at(0).word, "дом");
}

TEST_F(SpellTest, LearnsWhatThePlayerInsistsOn) {
    // One word of the five is stored: case is dropped, so the first two are the same, and a single
    // letter or text with digits is not learnt.
    for (const char* word : {"Мурзилка", "мурзилка", "ё", "50%", "абв1"}) Spell::Learn(word);
    EXPECT_EQ(Spell::UserCount(), 1);
    EXPECT_EQ(Engine::Prefs::Text("kb_words"), "мурзилка");
    EXPECT_TRUE(Spell::Known("МУРЗИЛКА"));
    EXPECT_EQ(Spell::For("мурз", 3), (Words{"мурзилка"}));
    EXPECT_EQ(Spell::Correction("мурзилкк"), "мурзилка");

    Spell::Learn("Шалаш");
    EXPECT_EQ(Engine::Prefs::Text("kb_words"), "мурзилка\nшалаш");
    Spell::Forget("мурзилка");
    EXPECT_EQ(Engine::Prefs::Text("kb_words"), "шалаш");
    Spell::ForgetAll();
    // The key itself is removed rather than left with an empty text.
    EXPECT_FALSE(Engine::Prefs::Has("kb_words"));
}

// With very many words of one beginning, still the common ones are offered.
TEST(WordIndexTest, FindsTheCommonAmongVeryMany) {
    std::string list;
    for (char a = 'a'; a <= 'z'; a++)
        for (char b = 'a'; b <= 'z'; b++)
            for (char c = 'a'; c <= 'k'; c++) list += std::string("p") + a + b + c + "\n";
    // "pzzz" comes last by alphabet but first by rank, so a search that stopped early among the
    // 7436 made-up words would miss it. "please" stands in two lists and counts once; "new", only
    // in the last one, gets rank 3000.
    const WordIndex index("pzzz\nplease\n" + list, "", {"please", "new"});
    EXPECT_EQ(index.Size(), 26u * 26 * 11 + 3);
    const auto longer = index.LongerThan("p", 2);
    ASSERT_EQ(longer.size(), 2u);
    EXPECT_EQ(longer[0].code, "pzzz");
    EXPECT_EQ(longer[1].code, "please");
    EXPECT_EQ(index.Rank("new"), 3000);
    for (const char* word : {"съешь", "Ёлка", "ЖЮРИ", "кто-то"})
        EXPECT_EQ(WordIndex::Word(WordIndex::Code(word)), Spell::Norm(word));
    // A letter without a code makes the whole code empty.
    EXPECT_EQ(WordIndex::Code("naïve"), "");
}
