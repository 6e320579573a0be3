/*
 * Builds a result buffer list from type codes and values, then checks the type and stored value of
 * its nodes and how a copy compares.
 */
#include "host/rx/ResultBuffer.h"

#include <gtest/gtest.h>

namespace {

TEST(ResultBuffer, StoresValuesByTypeCode) {
    const struct { double x, y, z; } point{1, 2, 3};
    // The 0 ends the list, so the text after it is not read. The long value needs more than 32
    // bits, and code 40 is given the integer 2 to show that it is stored as a double.
    const XoResbufPtr list(xoutBuildList(XoRb::Text, L"_LINE", XoRb::ListBegin, XoRb::Point3d, point, XoRb::Short, -2,
                                         XoRb::Long, int64_t{1} << 40, 40, 2, XoRb::ListEnd, 0, XoRb::Text, L"never"));
    const int types[] = {XoRb::Text, XoRb::ListBegin, XoRb::Point3d, XoRb::Short, XoRb::Long, 40, XoRb::ListEnd};
    const resbuf* at = list.get();
    for (const int type : types) {
        ASSERT_NE(at, nullptr);
        EXPECT_EQ(at->type, type);
        if (type == XoRb::Point3d) {
            EXPECT_EQ(at->point, (std::array<double, 3>{1, 2, 3}));
        } else if (type == XoRb::Short) {
            EXPECT_EQ(at->int16, -2);
        } else if (type == XoRb::Long) {
            EXPECT_EQ(at->int64, int64_t{1} << 40);
        } else if (type == 40) {
            EXPECT_EQ(at->real, 2.0);  // converted from an integer
        }
        at = at->next;
    }
    EXPECT_EQ(at, nullptr);

    const XoResbufPtr copy(xoutCopyRb(list.get()));
    EXPECT_TRUE(xoutEqualRb(list.get(), copy.get()));
    // Only the case of the text changes, which is enough to make the lists differ.
    copy->text = L"_line";
    EXPECT_FALSE(xoutEqualRb(list.get(), copy.get()));
    EXPECT_EQ(xoutBuildList(0), nullptr);
}

}  // namespace
