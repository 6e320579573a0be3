/*
 * Builds the colours of the 256 indexes and converts between indexes, RGB values and the packed
 * word of a colour. The top byte of that word holds the method, and the lower 24 bits hold the
 * index or an RGB value with red lowest. Reading a channel goes through rgbOf, which looks an
 * index up in a table built on first use. Names live in one shared set; a colour has just a
 * pointer into it, which is cleared when a new value is set.
 */
#include "host/gi/Color.h"

// Ordered by colour name and then by book, which lets std::set find an equal pair.
struct XoCmColor::Names {
    std::wstring color, book;
    auto operator<=>(const Names&) const = default;
};

namespace {

constexpr uint32_t kValueMask = 0xFFFFFF;
constexpr int kFirstHue = 10, kFirstGrey = 250, kColorCount = 256;

uint32_t pack(double red, double green, double blue) {
    // Rounds to the nearest step instead of cutting off: 0.65 gives 165.75, stored as 166.
    const auto byte = [](double share) { return static_cast<uint32_t>(std::lround(share * 255)); };
    return byte(red) | byte(green) << 8 | byte(blue) << 16;
}

// Returns the colour of an index from 10 to 249. Every ten indexes share a hue: five brightnesses, each with full and
// with half saturation.
uint32_t hueColor(int index) {
    constexpr double kBrightness[] = {1, 0.65, 0.5, 0.3, 0.15};
    const double hue = (index / 10 - 1) * 15 / 60.0;  // sixths of the colour circle
    const double value = kBrightness[index % 10 / 2];
    const double saturation = index % 2 ? 0.5 : 1;
    // The shifts 5, 3 and 1 turn the same curve into red, green and blue. For index 30 the hue is
    // 0.5: red has k = 5.5 and stays at 1, green has k = 3.5 and loses half, blue has k = 1.5 and
    // loses everything, which gives 255, 128, 0.
    const auto channel = [&](double shift) {
        const double k = std::fmod(shift + hue, 6);
        return value - value * saturation * std::clamp(std::min(k, 4 - k), 0.0, 1.0);
    };
    return pack(channel(5), channel(3), channel(1));
}

const std::array<uint32_t, kColorCount>& colorTable() {
    static const auto table = [] {
        constexpr uint32_t kPlain[] = {0xFFFFFF, 0x0000FF, 0x00FFFF, 0x00FF00, 0xFFFF00,
                                       0xFF0000, 0xFF00FF, 0xFFFFFF, 0x808080, 0xC0C0C0};
        constexpr uint32_t kGreys[] = {51, 85, 119, 153, 204, 255};
        std::array<uint32_t, kColorCount> colors{};
        // Multiplying by 0x010101 copies a grey level into all three bytes, so index 250 becomes
        // 0x333333.
        for (int i = 0; i < kColorCount; ++i)
            colors[i] = i < kFirstHue ? kPlain[i] : i < kFirstGrey ? hueColor(i) : kGreys[i - kFirstGrey] * 0x010101;
        return colors;
    }();
    return table;
}

}  // namespace

uint32_t xoedGetRGB(int colorIndex) {
    return colorTable()[colorIndex > 0 && colorIndex < kColorCount ? colorIndex : XoCmColor::kWhite];
}

int xogiNearestColorIndex(uint8_t red, uint8_t green, uint8_t blue) {
    int nearest = XoCmColor::kWhite, smallest = std::numeric_limits<int>::max();
    // Skips 0, which means by block. The strict comparison below keeps the lowest of equal
    // matches: pure red is both index 1 and index 10, and 1 is returned.
    for (int i = 1; i < kColorCount; ++i) {
        const uint32_t rgb = colorTable()[i];
        const int dr = int(rgb & 0xFF) - red, dg = int(rgb >> 8 & 0xFF) - green, db = int(rgb >> 16) - blue;
        const int distance = dr * dr + dg * dg + db * db;
        if (distance < smallest) {
            smallest = distance;
            nearest = i;
        }
    }
    return nearest;
}

XoCmColor XoCmColor::ofIndex(int index) {
    XoCmColor color;
    color.setColorIndex(index);
    return color;
}

XoCmColor XoCmColor::ofRgb(uint8_t red, uint8_t green, uint8_t blue) {
    XoCmColor color;
    color.setRGB(red, green, blue);
    return color;
}

int XoCmColor::colorIndex() const {
    switch (method()) {
        case Method::ByLayer:
            return kByLayer;
        case Method::ByBlock:
            return kByBlock;
        case Method::Rgb:
            return xogiNearestColorIndex(red(), green(), blue());
        default:
            return static_cast<int>(m_word & kValueMask);
    }
}

bool XoCmColor::setColorIndex(int index) {
    if (index < kByBlock || index > kByLayer)
        return false;
    // By block and by layer get methods of their own with value 0, so that each colour has a
    // single word and operator== can compare words.
    m_word = index == kByBlock   ? word(Method::ByBlock, 0)
             : index == kByLayer ? word(Method::ByLayer, 0)
                                 : word(Method::Index, index);
    m_names = nullptr;
    return true;
}

void XoCmColor::setRGB(uint8_t red, uint8_t green, uint8_t blue) {
    m_word = word(Method::Rgb, red | green << 8 | blue << 16);
    m_names = nullptr;
}

// Calls colorIndex() for methods other than Rgb, while colorIndex() calls red(), green() and
// blue() for Rgb alone. Testing the method first keeps the two from calling each other endlessly.
static uint32_t rgbOf(const XoCmColor& color) {
    return color.method() == XoCmColor::Method::Rgb ? color.color() & kValueMask : xoedGetRGB(color.colorIndex());
}

uint8_t XoCmColor::red() const {
    return static_cast<uint8_t>(rgbOf(*this));
}

uint8_t XoCmColor::green() const {
    return static_cast<uint8_t>(rgbOf(*this) >> 8);
}

uint8_t XoCmColor::blue() const {
    return static_cast<uint8_t>(rgbOf(*this) >> 16);
}

bool XoCmColor::setColor(uint32_t value) {
    const auto method = static_cast<Method>(value >> 24);
    const uint32_t rest = value & kValueMask;
    // Accepts just the words that the other setters can produce. 0x03000007 is colour 7, but
    // 0x03000100 is refused, because index 256 must be stored as by layer.
    const bool isColor = method == Method::Rgb || (method == Method::Index && rest > 0 && rest < kColorCount) ||
                         ((method == Method::ByLayer || method == Method::ByBlock) && rest == 0);
    if (!isColor)
        return false;
    m_word = value;
    m_names = nullptr;
    return true;
}

bool XoCmColor::setNames(const std::wstring& colorName, const std::wstring& bookName) {
    if (method() != Method::Rgb || (colorName.empty() && !bookName.empty()))
        return false;
    static auto& allNames = *new std::set<Names>;  // never destroyed, because colours point into it
    // Inserting into a std::set doesn't move its elements, so earlier pointers stay valid. An
    // equal pair yields the existing element, so comparing pointers compares names. Two empty
    // strings remove the names.
    m_names = colorName.empty() ? nullptr : &*allNames.insert({colorName, bookName}).first;
    return true;
}

bool XoCmColor::hasBookName() const {
    return m_names && !m_names->book.empty();
}

std::wstring XoCmColor::colorName() const {
    return m_names ? m_names->color : std::wstring();
}

std::wstring XoCmColor::bookName() const {
    return m_names ? m_names->book : std::wstring();
}

std::wstring XoCmColor::colorNameForDisplay() const {
    constexpr const wchar_t* kPlainNames[] = {L"red", L"yellow", L"green", L"cyan", L"blue", L"magenta", L"white"};
    if (m_names)
        return m_names->color;
    if (isByLayer())
        return L"ByLayer";
    if (isByBlock())
        return L"ByBlock";
    if (method() == Method::Rgb)
        return std::to_wstring(red()) + L"," + std::to_wstring(green()) + L"," + std::to_wstring(blue());
    const int index = colorIndex();
    // Here the index is 1 to 255, since by block and by layer have returned above.
    return index <= kWhite ? kPlainNames[index - 1] : std::to_wstring(index);
}
