#include "util/commands/KeyedCallbacks.h"

#include <gtest/gtest.h>

using Volo::ErrorStatus;

TEST(KeyedCallbacks, AreCalledByKey) {
    static std::string calls;
    ZelKeyedCallbacks& callbacks = ZelKeyedCallbacks::instance();
    EXPECT_EQ(callbacks.add(7, [] { calls += "a"; }), ErrorStatus::Ok);
    EXPECT_EQ(callbacks.add(7, [] { calls += "b"; }), ErrorStatus::AlreadyListed);
    EXPECT_EQ(callbacks.invoke(7), ErrorStatus::Ok);
    EXPECT_EQ(callbacks.remove(7), ErrorStatus::Ok);
    EXPECT_EQ(callbacks.remove(7), ErrorStatus::Ok);
    EXPECT_EQ(callbacks.invoke(7), ErrorStatus::KeyNotFound);
    EXPECT_EQ(calls, "a");
}
