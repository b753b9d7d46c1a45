// Ellipsis: a text that ends in "…" where its room ends, of one line or of as many as fit.
//
//     auto name = Ellipsis::Line(row, car.name, 16, theme.text, U::Wt::SemiBold);
//     name->object().Get<Ellipsis>()->Set(other);   // never SetText
//     name->SetBestFit(10, 16);                     // is cut only where it doesn't fit at the smallest size
#pragma once
#include "UI/U.h"

class Ellipsis : public Engine::Component {
  public:
    static Ref<Engine::Text> Line(ObjectArg p, std::string_view s, int size, Color c, U::Wt w,
                                  Align a = Align::MiddleLeft, std::string_view name = "Line");
    // One that rather becomes a size smaller, if it is whole then: on Debian 13 letters are wider.
    static Ref<Engine::Text> TightLine(ObjectArg p, std::string_view s, int size, Color c, U::Wt w);
    static Ref<Engine::Text> Lines(ObjectArg p, std::string_view s, int size, Color c, U::Wt w,
                                   Align a = Align::UpperLeft);
    // A name on one line with what is said of it: the name gives way, the rest is read whole.
    static ObjectRef NameAnd(ObjectArg p, std::string_view name, std::string_view rest, int size, Color c,
                             U::Wt w, Align a = Align::MiddleLeft);
    void Set(std::string_view s);
    void Apply();

    void OnStart() override { Apply(); }
    void OnResize() override { Apply(); }

  private:
    std::string full_;
    bool cutAtFullSize_ = false;
    Vec2 room_{-1, -1};  // that of the last fit
};
