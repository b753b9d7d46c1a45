#include "source_file.h"

// Only this file knows where the repository lies: all others compile to the same in every copy of it.
std::string SourceFile(const std::string& path) { return SOURCE_DIR "/" + path; }
