// What the bank makes of a line of the ledger. Its title is all there is to go by: the first rule that fits
// it decides. Letters are compared as they are.
#include <algorithm>
#include <vector>

#include "Apps/Bank/BankApp.h"
#include "Engine/Strings.h"

using namespace Engine;

namespace {

using Words = std::vector<std::string_view>;

// One row of a table: a result, and the words that lead to it. One word found in either list is
// enough, and an empty list fits nothing.
template <class T>
struct Rule {
    // What Find hands out when the row fits: an icon for TxnIcon, a text for the others.
    T result;
    Words anywhere, atStart;
};

// Goes through the table from the top and stops at the first fit, so the order of the rows is part
// of their meaning. The result points into the table itself, which must outlive it; the callers
// keep theirs static. A null pointer means that nothing fits.
template <class T>
const T* Find(const std::vector<Rule<T>>& rules, const std::string& title) {
    const auto fits = [&](auto& rule) {
        return std::ranges::any_of(rule.anywhere,
                                   [&](auto word) { return Strings::Contains(title, word); }) ||
               std::ranges::any_of(rule.atStart, [&](auto word) { return title.starts_with(word); });
    };
    const auto found = std::ranges::find_if(rules, fits);
    return found == rules.end() ? nullptr : &found->result;
}

using Texts = std::vector<Rule<std::string_view>>;

}  // namespace

// An income says in brackets which tax was taken off; that doesn't make it one.
static std::string WithoutTax(const std::string& title) { return title.substr(0, title.find(" (налог")); }

Ic BankApp::TxnIcon(const Txn& txn) {
    // Narrower subjects stand above wider ones: "Аукцион: СТО" gets the gavel, as its row comes
    // before the wrench. "Такс" is cut short to catch every word beginning so, and "Кредит" stands
    // beside "кредит" because case counts.
    static const std::vector<Rule<Ic>> rules{
        {Ic::Briefcase, {"Подработка"}, {}},
        {Ic::Gavel, {"Аукцион"}, {}},
        {Ic::Taxi, {"Такс"}, {}},
        {Ic::Key, {"Аренда", "КАСКО"}, {}},
        {Ic::Doc, {"ОСАГО", "Госпошлина", "налог"}, {}},
        {Ic::Wrench, {"СТО", "Запчасти", "Инструмент"}, {}},
        {Ic::Percent, {"Кредит", "кредит", "Платёж", "Погашение", "займ"}, {}},
        {Ic::Gift, {"Кешбэк"}, {}},
        {Ic::Tag, {"Продажа", "Скупщик"}, {}},
        {Ic::Cash, {"наличн"}, {}},
    };
    // With the tax note left in, "Продажа машины (налог 13%)" would meet "налог" before "Продажа"
    // and get the document icon; without it the tag is found. A title with no such note is
    // searched whole.
    if (auto icon = Find(rules, WithoutTax(txn.title))) return *icon;
    // With no rule to go by, the sign decides, and zero counts as money going out.
    return txn.amount > 0 ? Ic::Down : Ic::Up;
}

Color BankApp::TxnColor(const Txn& txn) {
    // Cashback is tested before the amount, so it is amber whatever its sign. Among the rest, zero
    // is grey like an expense.
    if (Strings::Contains(txn.title, "Кешбэк")) return Amber;
    return txn.amount < 1 ? U::Hex("#9AA3A0") : Plus;
}

std::string BankApp::Category(const Txn& txn) {
    // Moving a row can move titles to another category: "Возврат кредита" belongs to loans,
    // because "кредит" is met before the reconciliation row sees "Возврат" at the start. Fines and
    // insurance are matched only at the start, so a title that merely mentions them further on is
    // left to later rows.
    static const Texts rules{
        {"Штрафы", {}, {"Штраф"}},
        {"Налоги и сборы", {"налог", "Госпошлина", "НДС"}, {"Государственный сбор"}},
        {"Страхование", {}, {"ОСАГО", "КАСКО"}},
        {"Кредиты и долги", {"Кредит", "кредит", "Платёж", "Погашение", "займ", "ФССП"}, {}},
        {"Зарплата", {"Зарплата", "Подработка", "Служба"}, {}},
        {"Такси", {"Такс"}, {}},
        {"Сделки", {"Аукцион", "ReruDuvo", "Продажа", "Покупка", "Скупщик"}, {}},
        {"Кешбэк", {"Кешбэк"}, {}},
        {"Переводы", {"перевод"}, {"Перевод"}},
        {"Сверка с сервером", {}, {"Корректировка", "Возврат"}},
    };
    // "Проценты по вкладу (налог 13%)" loses its bracket here, fits no row and becomes
    // "Поступление" through its positive amount. With the bracket it would count as a tax.
    if (auto name = Find(rules, WithoutTax(txn.title))) return std::string(*name);
    return txn.amount > 0 ? "Поступление" : "Списание";
}

std::string BankApp::Explain(const Txn& txn) {
    // The kinds of fine have separate texts, so both are matched by their full beginning; a title
    // with only "Штраф" gets no explanation.
    static const Texts rules{
        {"Нарушение ПДД на вашей машине — камеры и патрули ловят машины, которые работают в такси или "
         "аренде. Новые штрафы — в «Госслуге» → «Штрафы»: в первые 7 игровых дней скидка 50%, автоплатёж "
         "оплачивает их сам раз в игровой день, если хватает денег. У VIP штрафов нет.",
         {},
         {"Штраф ГИБДД"}},
        {"Водителя вашей машины в таксопарке остановила ДПС, штраф оплачен из ваших денег.",
         {},
         {"Штраф ДПС"}},
        {"Машину эвакуировали на штрафстоянку — это плата за её выдачу.", {}, {"Штрафстоянка"}},
        {"Налог за машины на учёте — раз в 30 игровых дней. Не хватило денег — долг копится в «Моих "
         "документах». VIP не платит.",
         {},
         {"Транспортный налог"}},
        {"Раз в 30 игровых дней с крупных состояний: 3% от денег на руках выше 100 млн и 7% — выше 1 млрд. "
         "VIP не платит.",
         {},
         {"Государственный сбор"}},
        {"Страховой полис на машину. Срок полиса виден в её документах.", {}, {"ОСАГО", "КАСКО"}},
        {"Приставы списали деньги в счёт просроченного кредита или кредитной карты.", {"ФССП"}, {}},
        {"Сервер сверил деньги на телефоне со своими данными и поправил баланс. Подробности — в QEL → «Мои "
         "обращения» (можно спросить поддержку).",
         {},
         {"Корректировка"}},
        {"Часть потраченного вернулась на счёт по условиям вашей карты.", {"Кешбэк"}, {}},
        {"Ставка или выигрыш в Divazida.", {}, {"Divazida"}},
        {"Начисление по копилке или вкладу.", {"Проценты"}, {}},
    };
    // Unlike the icon and the category, this looks at the whole title, tax note included. No row
    // here searches for "налог" by itself, so the note doesn't lead to the tax text. No fit gives
    // an empty string.
    auto text = Find(rules, txn.title);
    return text ? std::string(*text) : "";
}
