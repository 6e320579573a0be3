/*
 * Checks the shared icons, bitmaps and image lists, and the pictures and class icons built on
 * them. Several tests compare xoGuiCount before and after a call, which shows whether an image was
 * created, kept or destroyed. The last test captures debug output to see what the leak check
 * reports, so it has to put the earlier listener back.
 */
#include "util/images/CommonImages.h"

#include <gtest/gtest.h>

#include "host/rx/Class.h"
#include "system/process/DebugOutput.h"
#include "util/images/ClassIcons.h"
#include "util/windows/ResourceLeaks.h"

namespace {

// Every class gets its own entry in the class icons, so any will do.
const XoRxClass* someClass() {
    return XoRxClass::desc();
}

}  // namespace

TEST(CommonImages, KeepEachSizeOfAnIcon) {
    const ZelCommonImages images;
    const XoIcon* const small = images.getIcon(40, 16, 16);
    ASSERT_TRUE(small);
    const int icons = images.iconCount();
    const XoIcon* const large = images.getIcon(40, 32, 32);
    EXPECT_EQ(large->image.width, 32);
    // Loading the large icon must neither replace nor move the small one: each size has its own
    // entry, and callers may hold on to the pointer.
    EXPECT_EQ(images.getIcon(40, 16, 16), small);
    EXPECT_EQ(images.iconCount(), icons + 1);
    EXPECT_FALSE(images.iconText(40).empty());

    EXPECT_EQ(images.copyIcon(130)->image, images.copyIcon(31)->image);  // the fallback
    EXPECT_FALSE(images.getIcon(131));
    EXPECT_FALSE(images.getIcon(-1));
    EXPECT_FALSE(images.getBitmap(2));
}

TEST(CommonImages, AllExist) {
    const ZelCommonImages images;
    for (int id = 0; id < ZelCommonImages::kImageIds; ++id)
        EXPECT_TRUE(images.getIcon(id)) << id;
    // The list index -1 is valid too, so the loop starts there.
    for (int list = -1; list < ZelCommonImages::kImageLists; ++list)
        EXPECT_GE(images.getImageList(list).count(), 3) << list;
    EXPECT_EQ(images.getImageList(2).count(), 16);
}

TEST(CommonImages, IconsFromListsAreReplacedOnEachLoad) {
    const ZelCommonImages images;
    // Icon 94 is made anew on each request, so a pointer from an earlier getIcon(94) must not be
    // used after the next one. Asking for its text also drops the current icon, which lowers the
    // count by one.
    images.getIcon(94);
    const int withIcon = xoGuiCount(XoGuiKind::User);
    images.getIcon(94);
    EXPECT_EQ(xoGuiCount(XoGuiKind::User), withIcon);  // the first one was destroyed
    images.iconText(94);
    EXPECT_EQ(xoGuiCount(XoGuiKind::User), withIcon - 1);
}

TEST(CommonImages, ClassIconsAreAddedOnce) {
    ZelImageListObject list;
    EXPECT_EQ(list.imageIndex(static_cast<const XoRxClass*>(nullptr)), 10);
    EXPECT_EQ(list.imageIndex(someClass()), 11);
    EXPECT_EQ(list.imageIndex(someClass()), 11);
    // Indices are remembered per cache. A separate cache does not know index 11, so the same class
    // is added again as 12.
    ZelImageListObject::IndexCache own;
    EXPECT_EQ(list.imageIndex(someClass(), own), 12);

    CTreeCtrl tree;
    // An empty tree takes the list although the call returns false. A tree that already has an
    // item is left without one.
    EXPECT_FALSE(list.attachToTree(tree));
    EXPECT_EQ(tree.imageList, &list.imageList());
    CTreeCtrl filled;
    filled.addItem(L"door");
    list.attachToTree(filled);
    EXPECT_FALSE(filled.imageList);
}

TEST(CommonImages, PicturesOwnTheirImageOnlyIfAsked) {
    const ZelCommonImages images;
    EXPECT_EQ(images.getBitmapPicture(1, nullptr, true), E_POINTER);
    // Starts as null because a later call releases the picture that is still held here.
    IPicture* out = nullptr;
    // Loads the shared icon before the count is taken, so that loading it later does not disturb
    // the comparison.
    images.getIcon(40);
    EXPECT_EQ(images.getBitmapPicture(1, &out, true), E_INVALIDARG);
    const int before = xoGuiCount(XoGuiKind::User);
    ASSERT_EQ(images.getBitmapPicture(0, &out, true), S_OK);
    EXPECT_EQ(xoGuiCount(XoGuiKind::User), before + 1);
    ASSERT_EQ(images.getIconPicture(40, &out), S_OK);  // releases the first
    EXPECT_EQ(xoGuiCount(XoGuiKind::User), before);
    EXPECT_EQ(out->image(), images.getIcon(40)->image);
    out->Release();
}

TEST(ResourceLeaks, AreReportedExceptForSharedImages) {
    std::vector<std::wstring> lines;
    const XoDebugListener earlier = xoSetDebugListener([&](std::wstring_view line) { lines.emplace_back(line); });
    const ZelCommonImages images;
    {
        ZelUiTestResourceLeaks check(L"clean");
        images.getIcon(50, 24, 24);
        images.getIcon(51, 24, 24);
    }
    EXPECT_TRUE(lines.empty());
    {
        // Declared before the check so that the copy outlives it and still counts as leaked when
        // the check stops.
        std::unique_ptr<XoIcon> kept;
        ZelUiTestResourceLeaks check(L"");
        kept = images.copyIcon(50);
        // Reports at once; the single line expected below shows that the destructor does not
        // report again.
        check.stop();
        EXPECT_EQ(check.resultLevel(), 4);
    }
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0],
              L"[ZelUiTestResourceLeaks] <unnamed case> - GDI resources leaked = 1, USER resources leaked = "
              L"1.\n");
    xoSetDebugListener(earlier);
}
