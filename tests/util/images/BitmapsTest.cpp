/*
 * Checks the conversions between CBitmap, device-independent bitmap blocks and BMP files. Small
 * images with marked corners go through bitmapToDib, and the resulting block is saved, cut short
 * or read back with dibToBitmap. Other blocks are written byte by byte to reach old headers,
 * colour masks and run lengths. The last test turns to host images, which depend on a recorded
 * dimension.
 */
#include "util/images/Bitmaps.h"

#include "system/files/File.h"
#include "tests/support/TestHome.h"

namespace {

// The red first pixel and blue last pixel make a flipped, mirrored or channel-swapped result
// differ from the original.
CBitmap bitmap(int width, int height, int bitsPerPixel) {
    XoImage image(width, height, 0xFF000000);
    image.at(0, 0) = 0xFFFF0000;
    image.at(width - 1, height - 1) = 0xFF0000FF;
    return CBitmap(std::move(image), bitsPerPixel);
}

// Reads the image size field, which lies 20 bytes into a 40-byte info header.
uint32_t imageSize(const ZelDib& dib) {
    uint32_t size;
    std::memcpy(&size, dib.data() + 20, sizeof size);
    return size;
}

class Bitmaps : public TestHome {};

}  // namespace

TEST_F(Bitmaps, SurvivePackingAndUnpacking) {
    const struct {
        int width, height, bits;
        // 14 bytes of file header, 40 of info header, the palette, and rows padded to four bytes:
        // 5 x 3 at 24 bits gives 54 + 3 * 16 = 102, and 4 x 4 at 8 bits gives 54 + 256 * 4 + 4 * 4
        // = 1094.
        size_t fileSize;
    } cases[] = {{5, 3, 24, 102}, {4, 4, 8, 1094}, {9, 2, 1, 70}, {3, 3, 4, 130}, {3, 2, 16, 70}, {2, 2, 32, 70}};
    for (const auto& c : cases) {
        const CBitmap original = bitmap(c.width, c.height, c.bits);
        ZelDib dib = Zelu::bitmapToDib(&original);
        ASSERT_EQ(Zelu::saveDib(L"C:\\a.bmp", dib), Zelu::DibResult::Written) << c.bits;
        XoFileFacts facts;
        XoFile::facts(L"C:\\a.bmp", facts);
        EXPECT_EQ(facts.size, c.fileSize) << c.bits;

        const CBitmap again = Zelu::dibToBitmap(dib);
        ASSERT_EQ(again.width(), c.width);
        if (c.bits != 1 && c.bits != 16) {  // these lose colours
            EXPECT_EQ(*again.image(), *original.image()) << c.bits;
        }
    }
}

TEST_F(Bitmaps, OldHeadersAndDamagedBlocksAreNotSaved) {
    // A 12-byte header for 2 x 1 pixels at 24 bits, then two pixels in blue, green, red order and
    // two bytes of padding.
    ZelDib old = {12, 0, 0, 0, 2, 0, 1, 0, 1, 0, 24, 0, 1, 2, 3, 4, 5, 6, 0, 0};
    CBitmap original = bitmap(5, 3, 24);
    ZelDib cut = Zelu::bitmapToDib(&original);
    ASSERT_EQ(Zelu::saveDib(L"C:\\a.bmp", cut), Zelu::DibResult::Written);
    cut.pop_back();
    ZelDib none;
    EXPECT_EQ(Zelu::saveDib(L"C:\\a.bmp", old), Zelu::DibResult::FileFailed);
    EXPECT_EQ(Zelu::saveDib(L"C:\\a.bmp", cut), Zelu::DibResult::Damaged);
    EXPECT_EQ(Zelu::saveDib(L"C:\\a.bmp", none), Zelu::DibResult::NoDib);
    // The three refused saves must leave the earlier file as it was.
    XoFileFacts facts;
    XoFile::facts(L"C:\\a.bmp", facts);
    EXPECT_EQ(facts.size, 102u);

    EXPECT_TRUE(Zelu::copyDib(cut).empty());
    EXPECT_TRUE(Zelu::dibToBitmap(cut).isEmpty());
    EXPECT_EQ(Zelu::copyDib(old), old);
    EXPECT_EQ(Zelu::dibToBitmap(old).image()->at(1, 0), 0xFF060504u);
}

TEST_F(Bitmaps, RefuseAHeightThatCannotBeNegated) {
    const CBitmap original = bitmap(2, 2, 32);
    ZelDib dib = Zelu::bitmapToDib(&original);
    constexpr size_t kHeightAt = 8;
    // A negative height means that rows run from the top down, but this value has no positive
    // counterpart in 32 bits.
    constexpr int32_t kHeight = std::numeric_limits<int32_t>::min();
    std::memcpy(dib.data() + kHeightAt, &kHeight, sizeof kHeight);
    EXPECT_TRUE(Zelu::dibToBitmap(dib).isEmpty());
    EXPECT_EQ(Zelu::saveDib(L"C:\\a.bmp", dib), Zelu::DibResult::Damaged);
}

TEST_F(Bitmaps, ReadColourMasksAndRunLengths) {
    ZelDib masked(40 + 12 + 4);
    // Fills only the first 20 bytes, so the image size stays 0 until copyDib sets it. The fourth
    // value packs one plane and 16 bits per pixel.
    const uint32_t header[] = {40, 2, 1, 16 << 16 | 1, 3};
    const uint32_t masks[] = {0xF800, 0x07E0, 0x001F};
    const uint16_t pixels[] = {0xF800, 0x07E0};
    std::memcpy(masked.data(), header, sizeof header);
    std::memcpy(masked.data() + 40, masks, sizeof masks);
    std::memcpy(masked.data() + 52, pixels, sizeof pixels);
    EXPECT_EQ(Zelu::dibToBitmap(masked).image()->pixels, (std::vector<uint32_t>{0xFFFF0000, 0xFF00FF00}));
    EXPECT_EQ(Zelu::copyDib(masked).size(), masked.size());
    EXPECT_EQ(imageSize(masked), 4u);  // also filled in in the source

    const uint8_t runs[] = {2, 1, 0, 0, 0, 3, 1, 0, 1, 0, 0, 1};  // two of 1; next row; 1, 0, 1; the end
    const uint32_t runHeader[] = {40, 3, 2, 8 << 16 | 1, 1, sizeof runs, 0, 0, 2, 0, 0x000000, 0xFFFFFF};
    ZelDib dib(sizeof runHeader + sizeof runs);
    std::memcpy(dib.data(), runHeader, sizeof runHeader);
    std::memcpy(dib.data() + sizeof runHeader, runs, sizeof runs);
    constexpr uint32_t kWhite = 0xFFFFFFFF, kBlack = 0xFF000000;
    // Rows are coded from the bottom up, so 1, 0, 1 is the top row and comes first here. The
    // bottom row has only two coded pixels, and its third reads as colour 0, black.
    EXPECT_EQ(Zelu::dibToBitmap(dib).image()->pixels,
              (std::vector<uint32_t>{kWhite, kBlack, kWhite, kWhite, kWhite, kBlack}));
}

TEST_F(Bitmaps, HostImagesHaveTheRecordedSize) {
    CBitmap original = bitmap(2, 2, 32);
    // No host image is made until a dimension has been recorded.
    EXPECT_FALSE(Zelu::bitmapToImage(&original));
    original.setRecordedDimension({3, 1});
    const auto image = Zelu::bitmapToImage(&original);
    ASSERT_TRUE(image);
    EXPECT_EQ(std::vector<uint32_t>(image->pixels(), image->pixels() + 3),
              (std::vector<uint32_t>{0xFFFF0000, 0xFF000000, 0xFF000000}));
}
