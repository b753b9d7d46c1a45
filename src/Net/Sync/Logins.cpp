/*
 * Checks a login that the player types, proposes one made from his nick, and rates a password from
 * 0 to 4. The check and the proposal share one set of permitted characters, so that a proposal
 * holds no sign that the check would refuse. Nothing is kept between calls.
 */
#include "Net/Sync/Logins.h"

#include <algorithm>
#include <unordered_map>

#include "Engine/Strings.h"
#include "Net/Link/Session.h"

using namespace Engine;

namespace Logins {
namespace {

bool Latin(char32_t c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool MayStandInLogin(char32_t c) { return Latin(c) || Strings::IsDigit(c) || c == '_' || c == '.'; }

// Whoever signs in may type "ID17" for his id: nobody else's login may stand there.
bool LooksLikeId(const std::string& login) {
    constexpr std::string_view word = "id";
    // "ID17" leaves "17" and is refused; "id17a" passes, as a letter follows.
    return Strings::Lower(login).starts_with(word) &&
           std::ranges::all_of(Strings::CodePoints(login.substr(word.size())), Strings::IsDigit);
}

}  // namespace

Game::Refusal Problem(const std::string& typed, const std::string& own) {
    const auto name = Strings::Trim(typed);
    // His present login passes unchanged, even if it breaks a rule below. The comparison heeds
    // case.
    if (!own.empty() && name == own) return "";
    const auto login = Strings::CodePoints(name);
    // Counted in code points, not bytes: a Cyrillic letter is one, so a short Cyrillic name is
    // told of its length first.
    const auto length = static_cast<int32_t>(login.size());
    if (length < ShortestLogin) return "Минимум 4 символа";
    if (length > LongestLogin) return "Максимум 20 символов";
    if (!std::ranges::all_of(login, MayStandInLogin)) return "Только латиница, цифры, «_» и «.»";
    if (std::ranges::all_of(login, Strings::IsDigit)) return "Не только цифры — это похоже на ID";
    if (LooksLikeId(name)) return "Это похоже на ID игрока — придумайте другой";
    return "";
}

std::string Translit(const std::string& russian) {
    static const std::unordered_map<char32_t, std::string_view> latin = {
        {U'а', "a"},  {U'б', "b"}, {U'в', "v"}, {U'г', "g"},  {U'д', "d"},  {U'е', "e"},   {U'ё', "e"},
        {U'ж', "zh"}, {U'з', "z"}, {U'и', "i"}, {U'й', "y"},  {U'к', "k"},  {U'л', "l"},   {U'м', "m"},
        {U'н', "n"},  {U'о', "o"}, {U'п', "p"}, {U'р', "r"},  {U'с', "s"},  {U'т', "t"},   {U'у', "u"},
        {U'ф', "f"},  {U'х', "h"}, {U'ц', "c"}, {U'ч', "ch"}, {U'ш', "sh"}, {U'щ', "sch"}, {U'ъ', ""},
        {U'ы', "y"},  {U'ь', ""},  {U'э', "e"}, {U'ю', "yu"}, {U'я', "ya"}};
    std::string text;
    for (char32_t c : Strings::CodePoints(russian)) {
        // Lowered only for the lookup: "Женя7" gives "zhenya7", while Latin letters keep their
        // case. What is neither in the table nor ASCII is dropped.
        const auto small = Strings::CodePoints(Strings::Lower(Strings::FromCodePoint(c)));
        if (auto letter = latin.find(small.empty() ? c : small[0]); letter != latin.end())
            text += letter->second;
        else if (c < 128)
            text += static_cast<char>(c);
    }
    return text;
}

std::string Suggest() {
    auto login = Translit(Net::Me ? Net::Me->nick : "");
    std::erase_if(login, [](char c) { return !MayStandInLogin(static_cast<unsigned char>(c)); });
    // Only ASCII is left by now, so bytes are characters here and the cut below splits none. "Ян"
    // gives just "yan", and the id fills in.
    if (login.size() < ShortestLogin) login = "vendaro" + std::to_string(Net::Me ? Net::Me->id : 0);
    return login.substr(0, LongestLogin);
}

int32_t Strength(const std::string& password) {
    const auto signs = Strings::CodePoints(password);
    auto any = [&](auto test) { return std::ranges::any_of(signs, test); };
    auto small = [](char32_t c) { return Strings::IsLetter(c) && !Strings::IsUpper(c); };
    const int32_t length = Strings::Length(password);
    const bool mixed = any(Strings::IsDigit) && any(Strings::IsLetter);
    const bool special = any([](char32_t c) { return !Strings::IsLetter(c) && !Strings::IsDigit(c); });
    // Each condition that holds adds one: "abc12" gets 1, for mixing letters and digits;
    // "Secret2024" gets 4, as its 10 characters pass both lengths.
    return (length > 5) + (length > 9) + mixed + (special || (any(Strings::IsUpper) && any(small)));
}

}  // namespace Logins
