// OneSize: lines of one list are all as large as the longest of them allows.
//
//     OneSize::Share(list, facts, 10, 13);  // for the line of each row
#pragma once
#include <vector>

#include "Engine/Text.h"
#include "UI/U.h"

class OneSize : public Engine::Component {
  public:
    static void Share(ObjectArg list, Ref<Engine::Text> line, int min, int max);
    void OnLaidOut() override;

  private:
    std::vector<Ref<Engine::Text>> lines_;
    int min_ = 0, max_ = 0;
    size_t known_ = 0;  // lines at the last look
    float width_ = 0;   // and the list's width
};
