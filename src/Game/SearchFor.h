// SearchFor: how every list of the game is searched. People type "орел", "ростов на дону" or "camry 2016" and mean
// "Орёл", "Ростов-на-Дону" and "Camry, 2016".
//
//     const SearchFor wanted(typed);
//     if (wanted.In(region.city)) …  // what is empty is found in everything
#pragma once
#include <string>

class SearchFor {
  public:
    explicit SearchFor(const std::string& typed);
    explicit operator bool() const { return !wanted_.empty(); }
    bool In(const std::string& text) const;
    bool InNumber(const std::string& text) const;  // a plate or a VIN, which are also typed in groups

  private:
    std::string wanted_;
};
