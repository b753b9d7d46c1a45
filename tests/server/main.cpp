/*
 * Runs the linked tests after Actors::OpenWings and returns their result.
 */
#include <gtest/gtest.h>

#include "actors.h"
#include "luck.h"

int main(int count, char** values) {
    Actors::OpenWings();
    testing::InitGoogleTest(&count, values);
    return RUN_ALL_TESTS();
}
