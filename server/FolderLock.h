// FolderLock: a data folder belongs to one server at a time. It is free again as soon as that one ends,
// however it does.
#pragma once
#include <string>

namespace Server {

class FolderLock {
  public:
    explicit FolderLock(const std::string& folder);  // throws when another server works there
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

  private:
    int file_;
};

}  // namespace Server
