// Btn: what a button means, and so how it looks.
#pragma once
#include <cstdint>

enum class Btn : int32_t { Primary, Secondary, Danger, Ghost, Success, Dark, Glass, Outline };
