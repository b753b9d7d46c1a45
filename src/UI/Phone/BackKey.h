// BackKey: what the phone's Back does while a window is open. Of all windows that take it, the one that lies
// on top is asked; below them Back leads through the pages of the open app.
//
//     BackKey::On(root, Close);   // closes this window
//     BackKey::On(root);          // Back does nothing: the window wants an answer, or ends by itself
//
// It goes with its window. One that still fades away gives it up first, with Off.
#pragma once
#include "UI/U.h"

class BackKey : public Engine::Component {
  public:
    static void On(ObjectArg window, Action back = {});
    static void Off(ObjectArg window);
    static bool Press();                    // false: no window takes it
    static void LeaveAll(ObjectArg layer);  // Back for each window in there; what wants an answer stays

    void OnEnable() override;
    void OnDisable() override;

  private:
    Action back_;
};
