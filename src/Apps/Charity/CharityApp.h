// CharityApp: a fund to which players give money for good, and its boards of honour.
#pragma once
#include "UI/AppBase.h"

class CharityApp : public AppBase {
  public:
    AppId Id() const override { return AppId::Charity; }
    std::string Subtitle() const override { return "Благотворительность и доска почёта"; }
    std::vector<std::string> Tabs() const override { return {"Пожертвовать", "Доска почёта"}; }
    std::vector<Ic> TabIcons() const override { return {Ic::Heart, Ic::Trophy}; }
    const ::Theme& Theme() const override { return th; }
    void Backdrop(ObjectRef bg) override;
    void Build(Ui& ui) override;

    static const ::Theme th;
};
