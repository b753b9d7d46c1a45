// OutputRecorder: writes down what the machine plays, as a WAV file: for scripts and tests, which have no
// ears.
#pragma once
#include <string>

namespace Engine::OutputRecorder {

bool Start(const std::string& file);  // false: it cannot be written
void Stop();                          // the file is whole

}  // namespace Engine::OutputRecorder
