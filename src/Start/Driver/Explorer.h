// Explorer: walks through the open app by itself, as a curious player would. It taps whatever it has not tapped yet,
// goes back where nothing is left, and photographs each state that it sees for the first time. All flaws are told.
#pragma once
#include <map>
#include <set>
#include <string>

#include "Start/Driver/Driver.h"

class Explorer {
  public:
    Explorer(Driver& driver, std::string folder) : driver_(driver), folder_(std::move(folder)) {}
    void Walk(int states);  // ends earlier when the app has no more

    // The other way: every app, each of its tabs, down to the end of the page.
    void Tour(const std::set<std::string>& only);  // names as "Garage"; none = all
    void ReadDown();                               // the open page

  private:
    struct Choice {
        Engine::Ref<Engine::Object> button;
        std::string name;
    };
    void Meet(const std::string& state);
    std::vector<Choice> Offered() const;
    std::string WayOn(const std::string& from) const;
    Choice Next(const std::string& state);  // what was not tried here, or leads to where something is left

    Driver& driver_;
    std::string folder_;
    std::map<std::string, std::map<std::string, std::string>>
        ways_;                        // by state and button, the state that follows
    std::set<std::string> finished_;  // states in which every button was tried
};
