// Driver: plays the game like a person, told by a script. Time moves only when the script lets it.
//
//     Driver driver;                       // the game runs by now
//     driver.Do("tap \"Гараж\"");          // one line of a script
//     driver.Wait(1);
//     EXPECT_TRUE(driver.Sees("Боксы"));
//
// What cannot be done throws Driver::Failure.
#pragma once
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "Engine/Input.h"
#include "Engine/Object.h"

class Driver {
  public:
    struct Failure : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    bool live = false;  // as fast as a clock, and every frame is drawn

    void Do(const std::string& line);
    static const char* Commands();  // their list, for people

    void Wait(double seconds);
    bool WaitFor(const std::function<bool()>& condition, double seconds = 10);
    bool Sees(const std::string& text) const;

    // Points are units from the upper left corner of the screen.
    void Tap(const std::string& text) { Press(Find(text), 0.05); }
    void TapName(const std::string& name) { Press(FindByName(name), 0.05); }
    void Tap(Engine::Vec2 point) { Press(PixelAt(point), 0.05); }
    void Swipe(Engine::Vec2 from, Engine::Vec2 to, double seconds);
    void Type(const std::string& text);
    void Key(Engine::Key key);
    void Shot(const std::string& file);

    // What a script asks for beyond the game's own life, given by the program that runs it.
    std::function<void(bool goodbye)> restart;
    std::function<void(const std::string& name)> otherPhone;  // "" = the one it began with

  private:
    using Words = std::vector<std::string>;
    struct Command;
    static const std::vector<Command>& Table();

    void Frame();
    void Press(Engine::Vec2 pixel, double seconds);
    Engine::Vec2 PixelAt(Engine::Vec2 point) const;
    Engine::Vec2 Find(const std::string& text);
    Engine::Vec2 FindByName(const std::string& name);
    Engine::Vec2 Reach(const std::function<Engine::Ref<Engine::Object>()>& find, const std::string& missing);
    std::optional<Engine::Vec2> AtRest(Engine::Ref<Engine::Object> object);
    Engine::Vec2 Place(const Words& words, size_t& next);
    void Stats();

    Engine::Vec2 finger_;  // where "down" put it
    struct Totals {
        int frames = 0;
        double sum = 0, worst = 0;
        int layouts = 0, meshes = 0;
    } totals_;
};
