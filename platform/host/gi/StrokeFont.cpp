// Glyphs are defined on a grid that is 4 units wide and 6 high. Each is a text that contains strokes separated by
// blanks. A stroke is a chain of points with two digits each: the column, and the row above the base line.
#include "host/gi/StrokeFont.h"

#include "host/gi/DrawContext.h"

namespace {

constexpr double kGridWidth = 4, kGridHeight = 6;
// About 0.67. kAdvance also contains the gap to the next character, so kAdvance - kGlyphWidth is
// that gap.
constexpr double kGlyphWidth = kGridWidth / kGridHeight;  // relative to the height
constexpr wchar_t kFirstGlyph = L' ', kLastGlyph = L'~';

// In the order of character codes, starting with kFirstGlyph: 'A' is 65 - 32 = entry 33.
constexpr const char* kGlyphs[] = {
    "",                                  // blank
    "2622 2021",                         // !
    "1614 3634",                         // "
    "1016 3036 0242 0444",               // #
    "453616050413334241301001 2026",     // $
    "0046 0506161505 3031414030",        // %
    "4004051625240201102042",            // &
    "2624",                              // '
    "36242230",                          // (
    "16242210",                          // )
    "2125 0244 0442",                    // *
    "2125 0343",                         // +
    "212010",                            // ,
    "0343",                              // -
    "2021",                              // .
    "0046",                              // /
    "103041453616050110 0145",           // 0
    "152620 1030",                       // 1
    "05163645440040",                    // 2
    "0516364544334241301001 1333",       // 3
    "30360242",                          // 4
    "460603334241301001",                // 5
    "4536160501103041423303",            // 6
    "064610",                            // 7
    "13040516364544331302011030414233",  // 8
    "4313040516364541301001",            // 9
    "2122 2425",                         // :
    "2425 222110",                       // ;
    "450341",                            // <
    "0242 0444",                         // =
    "054301",                            // >
    "051636454422 2021",                 // ?
    "323414124245361605011040",          // @
    "002640 1333",                       // A
    "00063645443303 3342413000",         // B
    "4536160501103041",                  // C
    "00062644422000",                    // D
    "46060040 0333",                     // E
    "460600 0333",                       // F
    "45361605011030414323",              // G
    "0006 4046 0343",                    // H
    "1030 2026 1636",                    // I
    "464130100102",                      // J
    "0006 460340",                       // K
    "060040",                            // L
    "0006234640",                        // M
    "00064046",                          // N
    "103041453616050110",                // O
    "00063645443303",                    // P
    "103041453616050110 2240",           // Q
    "00063645443303 2340",               // R
    "453616050413334241301001",          // S
    "0646 2026",                         // T
    "060110304146",                      // U
    "062046",                            // V
    "0610233046",                        // W
    "0046 0640",                         // X
    "062346 2320",                       // Y
    "06460040",                          // Z
    "36161030",                          // [
    "0640",                              // backslash
    "16363010",                          // ]
    "042644",                            // ^
    "0040",                              // _
    "1625",                              // `
    "0434434010011242",                  // a
    "06003041433404",                    // b
    "441403011040",                      // c
    "46401001031444",                    // d
    "024243341403011040",                // e
    "46362520 1333",                     // f
    "4212031444413000",                  // g
    "0600 04344340",                     // h
    "2420 2625",                         // i
    "34312010 3635",                     // j
    "0600 340230",                       // k
    "162620 1030",                       // l
    "0004 04142320 23344340",            // m
    "0004 0314344340",                   // n
    "103041433414030110",                // o
    "000434433202",                      // p
    "404414031242",                      // q
    "0004 022444",                       // r
    "441403413000",                      // s
    "26213040 1434",                     // t
    "0401103041 4440",                   // u
    "042044",                            // v
    "0410233044",                        // w
    "0044 0440",                         // x
    "0422 4400",                         // y
    "04440040",                          // z
    "36252413222130",                    // {
    "2026",                              // |
    "16252433222110",                    // }
    "03143243",                          // ~
};
// 126 - 32 + 1 = 95 entries. One too many or too few would shift the glyphs after it.
static_assert(std::size(kGlyphs) == kLastGlyph - kFirstGlyph + 1);

using Strokes = std::vector<XoGePoint2d>;

// Appends separate segments as pairs of points, so an even index is a start and the next one its
// end. "002640" gives (0,0) (2,6) and (2,6) (4,0): inner points of a chain appear twice.
void addGlyph(const char* glyph, Strokes& strokes) {
    const auto point = [](const char* digits) { return XoGePoint2d(digits[0] - '0', digits[1] - '0'); };
    for (const char* at = glyph; *at;) {
        if (*at == ' ') {
            ++at;
            continue;
        }
        // at[2] is the first digit of the next point. At a blank or the end of the text, this
        // point is the last of its stroke and starts no segment.
        if (at[2] && at[2] != ' ') {
            strokes.push_back(point(at));
            strokes.push_back(point(at + 2));
        }
        // Relies on two digits per point; an odd number of digits would step over the terminating
        // null.
        at += 2;
    }
}

// Adds a box with a mark for each bit of the character's code, in rows of three.
void addUnknown(wchar_t character, Strokes& strokes) {
    addGlyph("0006464000", strokes);
    // 21 bits are enough for the highest Unicode code point, 10FFFF in hexadecimal. They fill
    // seven rows of three.
    constexpr int kBits = 21, kInRow = 3;
    for (int bit = 0; bit < kBits; ++bit)
        if (static_cast<uint32_t>(character) >> bit & 1) {
            // Bit 0 is at the lower left. Bit 4 is in column 1 of row 1: x = 1.75 and y = 1.5 * 6
            // / 7, about 1.29. The divisions of bit and kBits by kInRow are meant to be integer
            // divisions.
            const double x = bit % kInRow + 0.75, y = (bit / kInRow + 0.5) * kGridHeight / (kBits / kInRow);
            strokes.push_back({x, y});
            strokes.push_back({x + 0.5, y});
        }
}

template <class Action>  // calls action(line, number), counting from 0
void forEachLine(std::wstring_view text, Action action) {
    // The action runs at least once, also for an empty text, and a line break at the end yields
    // one more, empty line.
    for (int number = 0;; ++number) {
        const size_t end = text.find(L'\n');
        action(text.substr(0, end), number);
        if (end == text.npos)
            return;
        text.remove_prefix(end + 1);
    }
}

}  // namespace

// Goes around the box from its lower left corner, in the plane z = 0 of the text.
std::array<XoGePoint3d, 4> XoGiTextBox::corners(const XoGeMatrix3d& toWorld) const {
    return {toWorld * XoGePoint3d(min.x, min.y, 0), toWorld * XoGePoint3d(max.x, min.y, 0),
            toWorld * XoGePoint3d(max.x, max.y, 0), toWorld * XoGePoint3d(min.x, max.y, 0)};
}

// The base line of the first line is at y = 0 and further lines are below it. The result is a flat
// list of segment ends, as in addGlyph.
std::vector<XoGePoint2d> XoGiStrokeFont::strokes(std::wstring_view text, double height, double widthFactor,
                                                 double oblique) {
    Strokes result, glyph;
    const double unit = height / kGridHeight, slant = std::tan(oblique);
    forEachLine(text, [&](std::wstring_view line, int number) {
        for (size_t i = 0; i < line.size(); ++i) {
            glyph.clear();
            const wchar_t character = line[i];
            // Whatever is outside the table, including tabs and accented letters, gets the box
            // with its code, so it stays visible and takes up the usual room.
            if (character >= kFirstGlyph && character <= kLastGlyph)
                addGlyph(kGlyphs[character - kFirstGlyph], glyph);
            else
                addUnknown(character, glyph);
            // All characters have the same advance, so the index in the line gives the position.
            // textBox and wrap rely on this too.
            const double left = static_cast<double>(i) * kAdvance * height * widthFactor;
            for (const auto& point : glyph) {
                const double y = point.y * unit;
                // The slant uses the height above the character's own base line, before the line
                // is moved down; otherwise lower lines would start further to the side. The width
                // factor doesn't scale the slant, which xogiTransformed takes into account.
                result.push_back({left + point.x * unit * widthFactor + y * slant, y - number * kLineStep * height});
            }
        }
    });
    return result;
}

std::vector<XoGePoint3d> XoGiStrokeFont::strokes(const XoGiText& text) {
    const auto toWorld = xogiTextToWorld(text);
    std::vector<XoGePoint3d> result;
    for (const auto& point : strokes(text.string, text.height, text.widthFactor, text.oblique))
        result.push_back(toWorld * XoGePoint3d(point.x, point.y, 0));
    return result;
}

XoGiTextBox XoGiStrokeFont::textBox(std::wstring_view text, double height, double widthFactor, double oblique) {
    size_t longest = 0;
    int lines = 0;
    forEachLine(text, [&](std::wstring_view line, int number) {
        longest = std::max(longest, line.size());
        lines = number + 1;
    });
    // Also needed because longest - 1 would wrap around below. A line of blanks has a length and
    // does get a box.
    if (longest == 0)
        return {};
    const double slant = height * std::tan(oblique);
    // The last character counts without its gap: three characters take two advances and one glyph
    // width.
    const double width = (static_cast<double>(longest - 1) * kAdvance + kGlyphWidth) * height * widthFactor;
    // The slant moves the top edge sideways, so a positive one widens the box to the right and a
    // negative one to the left. Glyphs don't reach below their base line, so three lines end two
    // line steps below the first one.
    return {{std::min(0.0, slant), -(lines - 1) * kLineStep * height}, {width + std::max(0.0, slant), height}};
}

// Breaks only at blanks and keeps existing line breaks. A word wider than the width stays whole on
// its line, and a width of 0 or less turns wrapping off.
std::vector<std::wstring> XoGiStrokeFont::wrap(std::wstring_view text, double height, double widthFactor,
                                               double width) {
    constexpr double kRoundingRoom = 1e-9;
    const double advance = kAdvance * height * widthFactor;
    const double gap = (kAdvance - kGlyphWidth) * height * widthFactor;  // not needed after the last character
    // n characters take n * advance - gap. If advance were 1 and gap 0.25, a width of 4.75 would
    // hold 5 characters. The rounding room keeps a text that fits exactly from being wrapped.
    const double fitting = advance > 0 ? (width + gap) / advance + kRoundingRoom : 0;
    std::vector<std::wstring> lines;
    forEachLine(text, [&](std::wstring_view rest, int) {
        while (width > 0 && static_cast<double>(rest.size()) > fitting) {
            // A blank right after the last fitting character will do, as it is dropped. With room
            // for 7, "one two three" breaks at index 7 into "one two" and "three".
            size_t blank = rest.rfind(L' ', static_cast<size_t>(fitting));
            // Either the first word is too long, or the blank found is one of the leading blanks
            // and would leave a line without a word. The break then moves to the first blank after
            // the first word.
            if (blank == rest.npos || rest.find_first_not_of(L' ') > blank)
                blank = rest.find(L' ', std::min(rest.find_first_not_of(L' '), rest.size()));
            if (blank == rest.npos)
                break;
            lines.emplace_back(rest.substr(0, blank));
            rest.remove_prefix(blank + 1);
        }
        // Added even if empty, so blank lines survive and an empty text yields one empty line.
        lines.emplace_back(rest);
    });
    return lines;
}

XoGeMatrix3d xogiTextToWorld(const XoGiText& text) {
    // Normal and direction need not be unit vectors or perpendicular. A null normal becomes the Z
    // axis, and a direction that vanishes in the text plane is replaced by some perpendicular of
    // the normal.
    const auto normal = text.normal.isZeroLength() ? XoGeVector3d::kZAxis : text.normal.normal();
    auto direction = text.direction.orthoProject(normal);
    direction = direction.isZeroLength() ? normal.perpVector() : direction.normal();
    // The axes are perpendicular and of length 1, so the matrix holds no scale; sizes stay in
    // height and widthFactor. Normal (0,0,1) and direction (1,0,5) give the X and Y axes.
    return XoGeMatrix3d().setCoordSystem(text.position, direction, normal.crossProduct(direction), normal);
}

// Splits a matrix that may scale, shear or mirror into a new placement plus height, width factor
// and oblique angle, because xogiTextToWorld can only place and turn a text.
XoGiText xogiTransformed(const XoGiText& text, const XoGeMatrix3d& matrix) {
    XoGePoint3d origin;
    XoGeVector3d x, y, z;
    (matrix * xogiTextToWorld(text)).getCoordSystem(origin, x, y, z);
    XoGiText result = text;
    result.position = origin;
    result.direction = x.normal();
    // Taken from x and y instead of z, so that a mirroring turns the normal over and the height
    // factor doesn't become negative.
    result.normal = x.crossProduct(y).normal();
    // The part of y that is perpendicular to the text direction; a shear along the text doesn't
    // change the height.
    const double heightFactor = result.normal.crossProduct(result.direction).dotProduct(y);
    result.height = text.height * heightFactor;
    // At 0 the text is flattened to a line and the divisions would fail, so the old width factor
    // and angle stay.
    if (heightFactor > 0) {
        // Divided by the height factor because widths are relative to the height. Scaling by 2
        // along and 3 across the text gives 3 times the height and 2/3 of the width factor.
        result.widthFactor = text.widthFactor * x.length() / heightFactor;
        // Where the top of a slanted stroke of height 1 ends up. For an upright text sheared by x
        // + y, it is (1,1), which gives an angle of 45 degrees.
        const XoGeVector3d upright = y + x * std::tan(text.oblique);  // of a slanted character
        result.oblique = std::atan(upright.dotProduct(result.direction) / heightFactor);
    }
    return result;
}
