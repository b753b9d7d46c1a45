/*
 * Holds an exclusive lock on server.lock for as long as the object lives, so a second holder is
 * refused at once instead of waiting.
 */
#include "server/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <stdexcept>

namespace Server {

FolderLock::FolderLock(const std::string& folder)
    : file_(open((folder + "/server.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (file_ < 0) throw std::runtime_error("cannot write in " + folder);
    if (flock(file_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return;  // some disks know no locks
    // A constructor that throws gets no destructor call, so the file is closed here.
    close(file_);
    throw std::runtime_error("another server works in " + folder);
}
FolderLock::~FolderLock() { close(file_); }

}  // namespace Server
