// SourceFile: a file that lies in the repository, such as a test's fixture.
//
//     auto picture = Engine::Files::Read(SourceFile("tests/engine/fixtures/tone.ogg"));
#pragma once
#include <string>

std::string SourceFile(const std::string& path);
