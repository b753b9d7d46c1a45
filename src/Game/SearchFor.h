// SearchFor: how every list of the game is searched. People type "орел", "ростов на дону" or "camry 2016" and mean
// "Орёл", "Ростов-на-Дону" and "Camry, 2016".
//
//     const SearchFor wanted(typed);
//     if (wanted.In(region.city)) …  // what is empty is found in everything
//
// The server's queries have it as found(typed, text), where who types nothing finds nobody.
#pragma once
#include <string>
#include <vector>

class SearchFor {
  public:
    explicit SearchFor(const std::string& typed);
    explicit operator bool() const { return !wanted_.empty(); }
    bool In(const std::string& text) const;
    bool InNumber(const std::string& text) const;  // a plate or a VIN, which are also typed in groups

  private:
    std::string wanted_, together_;
    std::vector<std::string> words_;
};
