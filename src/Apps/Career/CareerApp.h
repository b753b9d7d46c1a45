// CareerApp: a career in one of seven services: shifts, ranks and a salary. The server keeps it and decides;
// the app shows what it said last and sends what the player does. Its tabs share Career.h.
#pragma once
#include "UI/AppBase.h"

struct NPlayer;

class CareerApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Career; }
    std::string Subtitle() const override { return "Биржа официального трудоустройства"; }
    std::vector<std::string> Tabs() const override { return {"Моя служба", "Биржа", "Трудовая"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Shield, Ic::Briefcase, Ic::Doc}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void OnOpen() override;
    void Build(Ui& ui) override;
    int Badge() const override;

    static const ::Theme th;
    static void Install();

    // Parts of other apps' pages
    static void ProfileBook(Ui& ui, const NPlayer& player, bool me);  // the book in his profile
    static void Promo(Ui& ui);                                        // a card that leads here
};
