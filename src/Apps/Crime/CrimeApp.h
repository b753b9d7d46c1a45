// CrimeApp: "Темки", quick money with a risk. It shows the police's attention, the crimes and their tools,
// makes dirty money and stolen cars clean, and helps to clear a criminal record. The rules: Game/Street.
#pragma once
#include <string>
#include <vector>

#include "UI/AppBase.h"
#include "UI/Lux.h"

class CrimeApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Crime; }
    std::string Subtitle() const override { return "Быстрые деньги. Большие риски."; }
    std::vector<std::string> Tabs() const override { return {"Дела", "Снаряга", "Отмыв", "Журнал"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Fire, Ic::Toolbox, Ic::Cash, Ic::History}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
    static constexpr Color Green = U::Hex("#A8F06A"), Amber = Signal::Amber, Red = U::Hex("#FF5A6E"),
                           Acid = U::Hex("#CFF57A");
    static constexpr const LuxMetal& M = LuxMetal::Acid;

    static void RecordSheet();  // how to clear a criminal record
    static void Install();

    // Pages and their parts
    static void Heat(Ui& ui);
    static void RecordCard(Ui& ui);
    static void Jobs(Ui& ui);
    static void Gear(Ui& ui);
    static void Wash(Ui& ui);
    static void Log(Ui& ui);
    static Ui Box(const Ui& ui, float rim = 0.72f, const LuxMetal& metal = M, int pad = 14,
                  float spacing = 8);
    // The head of a card: a picture, or the icon as long as there is none, and two lines.
    struct Picture {
        std::string key;
        Ic icon;
        Color color = Acid;
        float size = 48;
        bool dim = false;
    };
    static ObjectRef Tile(const Ui& ui, const Picture& picture);
    static Ui Head(const Ui& card, const Picture& picture, std::string_view title, std::string_view sub,
                   Color titleColor = Engine::White);
};
