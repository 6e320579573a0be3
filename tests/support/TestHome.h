#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "system/process/Faults.h"
#include "system/process/Random.h"
#include "system/process/Settings.h"
#include "system/text/Text.h"

// Gives each test its own home folder, so that drives and settings are empty at the start.
class TestHome : public testing::Test {
protected:
    TestHome() {
        m_home = std::filesystem::temp_directory_path() / xoToUtf8(L"test-home-" + xoRandomHex(12));
        EXPECT_EQ(xoUseHome(m_home), L"");
    }
    ~TestHome() override {
        XoFaults::reset();
        std::filesystem::remove_all(m_home);
    }

    std::filesystem::path m_home;
};
