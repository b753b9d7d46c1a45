// How often this thread has allocated memory, for tests of code that must not.
#pragma once
int Allocations();
