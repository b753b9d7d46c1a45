// StatsApp: the player's own empire in figures. Everything is reckoned when a page is built; only his place
// among the others comes from the server.
#pragma once
#include <vector>

#include "UI/AppBase.h"

class StatsApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Stats; }
    std::string Subtitle() const override { return "Ваша империя в цифрах"; }
    std::vector<std::string> Tabs() const override { return {"Обзор", "Деньги", "Бизнес", "Рекорды"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Chart, Ic::Wallet, Ic::Briefcase, Ic::Trophy}; }
    const ::Theme& Theme() const override { return th; }
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Blue = Signal::Blue, Violet = U::Hex("#A78BFA"), Green = U::Hex("#34D399"),
                           Amber = Signal::Amber, Pink = U::Hex("#F472B6"), Red = Signal::Red,
                           Sky = U::Hex("#38BDF8"), Grey = U::Hex("#9CA3AF"), Yellow = U::Hex("#FCE000");

    // Pages, a file each
    static void Overview(Ui& ui);
    static void Money(Ui& ui);
    static void Business(Ui& ui);
    static void Records(Ui& ui);

    // What they share
    struct Part {
        const char* name;
        int64_t sum;
        Color color;
    };
    static Ui Glass(Ui& ui);  // a card
    // A donut with its legend; `told` says what stands beside a part
    static void Shares(Ui& ui, const std::vector<Part>& parts, float size, float width,
                       const std::function<std::string(int64_t sum, int64_t all)>& told);
    static std::vector<float> Smooth(const std::vector<float>& values);  // ends on the same value
    static std::string Source(const std::string& title);                 // where an income comes from
    static std::string Km(int64_t km);
};
