#include <gtest/gtest.h>

#include "actors.h"

int main(int count, char** values) {
    if (count > 2 && std::string(values[1]) == "--act")
        return Actors::All().at(values[2])({values + 3, values + count});
    testing::InitGoogleTest(&count, values);
    return RUN_ALL_TESTS();
}
