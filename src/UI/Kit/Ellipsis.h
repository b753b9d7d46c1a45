// Ellipsis: a text of one line that ends in "…" where its room ends.
//
//     auto name = Ellipsis::Line(row, car.name, 16, theme.text, U::Wt::SemiBold);
//     name->object().Get<Ellipsis>()->Set(other);   // never SetText
#pragma once
#include "UI/U.h"

class Ellipsis : public Engine::Component {
  public:
    static Ref<Engine::Text> Line(ObjectArg p, std::string_view s, int size, Color c, U::Wt w,
                                  Align a = Align::MiddleLeft, std::string_view name = "Line");
    void Set(std::string_view s);
    void Apply();

    void OnStart() override { Apply(); }
    void OnResize() override { Apply(); }

  private:
    std::string full_;
    float width_ = -1;  // that of the last fit
};
