/*
 * Checks the conversions between the user coordinate system and the world, the turning of text
 * angles, and the conversion of units. The first test stores a UCS in the drawing's header, from
 * which the functions then read it.
 */
#include "base/units/Ucs.h"

#include <numbers>

#include "base/units/Units.h"
#include "tests/support/BaseTest.h"

namespace {

using Ucs = BaseTest;

TEST_F(Ucs, ConversionsUseItsOriginAndAxes) {
    constexpr double k30 = std::numbers::pi / 6;
    m_database->header().set(XoDbSetting::UcsOrigin, XoGePoint3d(10, 0, 0));
    m_database->header().set(XoDbSetting::UcsXAxis, XoGePoint3d(std::cos(k30), std::sin(k30), 0));
    m_database->header().set(XoDbSetting::UcsYAxis, XoGePoint3d(-std::sin(k30), std::cos(k30), 0));
    // The angle is that of the world's X axis seen from the UCS, hence the minus sign.
    EXPECT_NEAR(Zel::ucsAngle(m_database), -k30, 1e-12);
    EXPECT_TRUE(Zel::ucsToWcs(XoGePoint3d(0, 0, 5), m_database).isEqualTo({10, 0, 5}));
    // A vector ignores the origin at 10,0,0, while a point is shifted by it.
    EXPECT_TRUE(Zel::wcsToUcs(XoGeVector3d(std::cos(k30), std::sin(k30), 0), m_database).isEqualTo({1, 0, 0}));
    const XoGePoint3d beside(10 + std::cos(k30), std::sin(k30), 0);
    EXPECT_TRUE((Zel::placementTransform({10, 0, 0}, m_database) * beside).isEqualTo({1, 0, 0}));
}

TEST(ReadableAngle, TurnsUpsideDownTexts) {
    constexpr double kDegree = std::numbers::pi / 180;
    const struct {
        // Results lie above -90 and up to 90: 91 becomes -89, and -90 becomes 90.
        double angle, readable;
    } cases[] = {{0, 0}, {90, 90}, {91, -89}, {-90, 90}, {180, 0}, {270, 90}, {-30, -30}, {359, -1}};
    for (const auto& c : cases)
        EXPECT_NEAR(Zel::readableAngle(c.angle * kDegree, Zel::kReadableAngle), c.readable * kDegree, 1e-12) << c.angle;
    EXPECT_EQ(Zel::readableAngle(3, Zel::kKeepAngle), 3);
    EXPECT_EQ(Zel::readableAngle(3, Zel::kZeroAngle), 0);
}

TEST(Units, ConvertOnlyWithinOneQuantity) {
    EXPECT_NEAR(Zel::convertUnits(2, Zel::kFoot, Zel::kMillimetre), 609.6, 1e-9);
    EXPECT_NEAR(Zel::convertUnits(1, Zel::kCubicMetre, Zel::kCubicFoot), 35.3146667, 1e-6);
    // Feet and square metres measure different quantities, so the 2 comes back unchanged.
    EXPECT_EQ(Zel::convertUnits(2, Zel::kFoot, Zel::kSquareMetre), 2);
    EXPECT_EQ(Zel::convertUnits(2, Zel::kNoUnit, Zel::kMetre), 2);
}

}  // namespace
