// IosSheet: a choice of actions that slides up from the bottom edge, with "Отмена" below it.
//
//     IosSheet::Actions("Сообщение", "", {{"Ответить", reply}, {"Удалить", remove, true}});
#pragma once
#include <string>
#include <vector>

#include "UI/U.h"

namespace IosSheet {

struct Item {
    std::string label;
    Action action;
    bool destructive = false;  // drawn red
};
void Actions(const std::string& title, const std::string& msg, const std::vector<Item>& items);
void Close();  // without a choice

// Reports a player, or one of his messages, to the moderators. No channel and no message: the player as such.
void Report(int64_t player, const std::string& nick, const std::string& channel, int64_t msg);
void Block(int64_t player, const std::string& nick, Action done);  // asks first; done runs after success

}  // namespace IosSheet

// LongPress: a second action for whatever is held for half a second.
//
//     U::Clickable(row, LongPress::Guard(row, open, showMenu));
class LongPress : public Engine::Component {
  public:
    // The action to use in place of click: the tap that ends a long press does nothing.
    static Action Guard(ObjectArg object, Action click, Action longPress);

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent&) override { held_ = Idle; }
    void OnPointerExit(Engine::PointerEvent&) override { held_ = Idle; }
    void OnDisable() override { held_ = Idle; }
    void OnUpdate() override;

  private:
    static constexpr float Idle = -1;
    Action action_;
    bool fired_ = false;
    float held_ = Idle;
    Vec2 start_;
};
