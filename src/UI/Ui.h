// Ui: builds a page, widget by widget. A host clears its container, makes a Ui over it and runs the page's
// build function; to change a page, change the model and call Refresh.
//
//     void Build(Ui& ui) {
//         ui.Section("Документы");
//         auto card = ui.In(ui.Card());
//         card.KV("Пробег", Fmt::Km(car->mileage));
//         card.Button("Продать", [=] { ui.Push("Продажа", SellPage); });
//     }
//
// Which widgets to take: those below, always. Dashboard.h adds the head of a dashboard (a big card, key
// figures, the titles under it). Lux.h is for pages whose design is metal. Players, cars and papers, which
// several apps show alike, are in Widgets.h. What a player has typed or chosen on a page is a Game::OfPlayer
// (Game/OfPlayer.h): the next one on this phone begins afresh.
//
// A container is filled through In. Builders are small values: copy them into callbacks freely.
// Object names are part of the interface; others find widgets by them. A row or card that others may push away, or
// take the place of, bears one of its own, or a second tap presses the same button of the next one:
//
//     card.Root->SetName("Offer" + std::to_string(offer.id));
//
// Then it also stays under the finger and the eye when the page is built anew (UI/Kit/SteadyRows.h).
#pragma once
#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "Core/Btn.h"
#include "UI/Theme.h"
#include "UI/U.h"

class ListUi;
class PhoneInput;
struct Car;
struct Review;

// A button's text grows with it: 13 at a height of 40, 16 at 50.
constexpr int ButtonTextSize(float height) { return std::min(17, static_cast<int>(height + 14) / 4); }

// What is told by name: ui.Button("Продать", Sell, Btn::Glass, {.icon = Ic::Tag, .enabled = !selling});
struct ButtonArgs {
    MaybeIcon icon;
    bool enabled = true;
    float h = 50;
    int textSize = ButtonTextSize(h);
};
struct SmallButtonArgs {
    bool enabled = true;
    float h = 34, w = 96;
};
struct ChipArgs {
    MaybeColor ink;
    bool solid = false;
    int textSize = 12;
};
struct BadgeArgs {
    float radius = -1;  // -1: as round as suits its size
    bool solid = false;
};
struct InputArgs {
    int limit = 30;
    int content = 0;  // Engine::InputField::Content
    MaybeIcon icon;
    int lines = 1;  // seen at first; a field of several takes more room as its text grows
};

class Ui {
  public:
    using Build = std::function<void(Ui&)>;
    using Text = std::string_view;
    using Str = Ref<Engine::Text>;

    Ui(ObjectArg root, const Theme& theme) : Root(root.Get()), T(theme) {}

    ObjectRef Root;  // every widget becomes its last child
    Theme T;
    Action Refresh;  // rebuilds the host, keeping its scroll position
    Action Close;    // pops the page or closes the sheet
    std::function<void(const std::string& title, Build)> PushPage;  // none inside sheets

    Ui In(ObjectArg container) const;
    void Push(const std::string& title, Build build) const;

    // Containers
    ObjectRef Card(int pad = 16, float spacing = 10, MaybeColor bg = {}, float radius = 20,
                   bool border = true);
    ObjectRef Group(float spacing = 8);
    // h -1: as high as what is in it
    ObjectRef Row(float h = -1, float spacing = 10, Align align = Align::MiddleLeft, bool expand = false);
    ObjectRef Grid(int cols, float cellH, float spacing = 10);
    ObjectRef Flow(float spacing = 6);
    ListUi List(int pad = 0);
    ObjectRef Hero(Color top, Color bottom, int pad = 20, float spacing = 6, float radius = 24,
                   bool pattern = true);
    ObjectRef Carousel(float h, float spacing = 12);
    void Space(float h);
    ObjectRef Flex();  // takes the free width of a row
    void Sep(float inset = 0);
    Str Section(Text s, Text action = "", Action onAction = {});
    static void Border(ObjectArg rt, float radius, float alpha);
    void Empty(Ic icon, Text title, Text sub);
    void Empty(Text title, Text sub) { Empty(Ic::Info, title, sub); }

    // Texts
    Str Label(Text s, int size = 15, MaybeColor c = {}, FontStyle st = FontStyle::Normal,
              Align a = Align::UpperLeft);
    Str W(Text s, int size, U::Wt w, MaybeColor c = {}, Align a = Align::UpperLeft);
    Str Sub(Text s, int size = 13);
    Str Caption(Text s);
    Str Title(Text s, int size = 22);
    Str Big(Text s, int size = 34, MaybeColor c = {});
    Str Fixed(Text s, int size, Color c, float w, Align a = Align::MiddleLeft,
              FontStyle st = FontStyle::Normal);
    Str FlexText(Text s, int size = 15, MaybeColor c = {}, FontStyle st = FontStyle::Normal,
                 Align a = Align::MiddleLeft);
    ObjectRef TwoLine(Text title, Text sub, int ts = 16, MaybeColor tc = {}, MaybeColor sc = {},
                      Align a = Align::MiddleLeft);
    Ref<Engine::Image> Icon(SpritePtr s, float size, MaybeColor tint = {});

    // Buttons and chips
    Ref<Engine::Button> Button(Text s, Action a, Btn style, ButtonArgs args = {});
    Ref<Engine::Button> Button(Text s, Action a, ButtonArgs args = {}) {
        return Button(s, std::move(a), Btn::Primary, args);
    }
    Ref<Engine::Button> FlexButton(Text s, Action a, Btn style, ButtonArgs args = {});
    Ref<Engine::Button> FlexButton(Text s, Action a, ButtonArgs args = {}) {
        return FlexButton(s, std::move(a), Btn::Primary, args);
    }
    Ref<Engine::Button> SmallButton(Text s, Action a, Btn style, SmallButtonArgs args = {});
    void IconButton(Ic ic, Text label, Color color, Action a, float size = 54);
    ObjectRef IconBadge(Ic ic, Color color, float size = 34, BadgeArgs args = {});
    ObjectRef Chip(Text s, Color color, ChipArgs args = {});
    ObjectRef Cell(MaybeIcon icon, Color iconColor, Text title, Text sub, Text right, Action onClick,
                   MaybeColor rightColor = {});

    // Values
    void KV(Text k, Text v, MaybeColor vc = {}, int size = 15);
    Str KVLive(Text k, std::function<std::string()> v, MaybeColor vc = {});
    void Live(Action a, float interval = 0.25f);  // runs it again and again while the page lives
    ObjectRef Bar(float v, Color c, float h = 8, MaybeColor bg = {});
    static void SetBar(ObjectRef fill, float v);
    Ref<Engine::Image> Ring(float v, Color c, float size, ObjectArg parent = nullptr);
    static void SetRing(Ref<Engine::Image> fill, float v);
    void Stat(Ic icon, Text title, Text value, Color color, std::function<std::string()> live = {});
    void MiniBars(const std::vector<float>& values, Color c, float h = 64,
                  const std::vector<std::string>& labels = {});
    void Timeline(const std::vector<std::string>& steps, int current, MaybeColor color = {});
    static void Stagger(ObjectArg root, float step = 0.035f);

    // Inputs
    Ref<PhoneInput> Input(Text placeholder, Text value, std::function<void(const std::string&)> onChange,
                          InputArgs args = {});
    void Toggle(bool on, std::function<void(bool)> changed);
    void ToggleRow(Ic icon, Color color, Text title, Text sub, bool on, std::function<void(bool)> changed);
    void Slider(float value, std::function<void(float)> changed, Ic left = Ic::Minus, Ic right = Ic::Plus);
    void Segments(const std::vector<std::string>& items, int selected, std::function<void(int)> onPick);

    // Pictures and people
    Ref<Engine::TextureImage> Photo(int model, int color, float h = 190, float radius = 18,
                                    const Car* car = nullptr);
    Ref<Engine::TextureImage> PropPhoto(int type, int seed, float h = 160, float radius = 18);
    ObjectRef Plate(Text num, Text reg, float w = 230, int kind = 0, bool sweep = true);
    ObjectRef Avatar(int style, Text name, float size, bool ring = false);
    void Bubble(Text text, bool mine, Text author = "", Text time = "", MaybeColor color = {});
    void Stars(float rating, int size = 14, bool number = true);
    static Color RatingColor(float r);
    void RatingSummary(float rating, int count, int seed);
    void ReviewItem(const Review& r);
    void Reviews(const std::vector<Review>& list, float rating, int seed, int show = 3);

    static std::string CarouselKey(ObjectArg t);

  private:
    ObjectRef LuxCard(int pad, float spacing, MaybeColor bg, float radius);
    ObjectRef LuxHero(Color top, Color bottom, int pad, float spacing, float radius);
    Ref<Engine::Button> LuxButton(Text s, Action a, bool solid, const ButtonArgs& args);
};

// ListUi: rows inside one card, with hairlines between them.
class ListUi {
  public:
    ListUi(const Ui& ui, ObjectRef card);
    ObjectRef Root() const { return card_; }
    Ui U2() const;  // a builder into the card
    void SepIfNeeded();
    ObjectRef Item(MaybeIcon icon, Color color, Ui::Text title, Ui::Text sub, Ui::Text right, Action onClick,
                   MaybeColor rightColor = {});
    void Toggle(Ic icon, Color color, Ui::Text title, Ui::Text sub, bool on,
                std::function<void(bool)> changed);
    Ui Custom();  // a free-form row

  private:
    Ui ui_;
    ObjectRef card_;
    bool first_ = true;
};
