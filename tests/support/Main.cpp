/*
 * Host classes are registered once, before any test can run.
 */
#include <gtest/gtest.h>

#include "host/rx/Class.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    xorxRegisterHostClasses();
    return RUN_ALL_TESTS();
}
