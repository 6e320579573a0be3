// Where the lines of a grid lie along one of its axes.
//
//   0   startOffset                            endOffset   extent
//   :------------|---------|---------|---------|-----------:
//                  baySize
//
// The values are lengths, or angles on the circular axis of a radial grid. The setters never move lines: change any
// number of values, then call `recompute` once.
//
// Each line has a key that it keeps while others are added or removed, and a bay has the key of the line at its start.
// The lines of a repeating axis come and go at its end, and those of an evenly spaced one before its last line. A line
// that comes back has its former key. When lines that were set by hand are replaced by regular ones, a new line takes
// the key of the line at its place.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "host/rx/ErrorStatus.h"

class XoDbDwgFiler;

enum class ZelLayoutMode : int32_t {
    Manual = 0,       // each line or node stays where it was put
    Repeat = 1,       // one spacing is repeated from the start offset on
    SpaceEvenly = 2,  // the present number of lines or nodes is spread between the offsets
};

namespace Zel {

// The most lines of one axis, and the most nodes of a layout curve.
inline constexpr int32_t kMaxLayoutLines = 100'000;

// Returns how many whole bays fit into a length, allowing for rounding. The result can exceed the range of an integer.
double wholeBays(double length, double baySize);

// Returns DamagedDrawing for a number that is no layout mode.
Volo::ErrorStatus readLayoutMode(XoDbDwgFiler& filer, ZelLayoutMode& mode);

}  // namespace Zel

class ZelLayoutAxis {
public:
    ZelLayoutAxis() = default;              // one repeated bay of length 1
    explicit ZelLayoutAxis(double extent);  // one repeated bay of that length

    double extent() const { return m_extent; }
    double baySize() const { return m_baySize; }  // only used in repeat mode
    double startOffset() const { return m_startOffset; }
    double endOffset() const { return m_endOffset; }
    ZelLayoutMode mode() const { return m_mode; }
    // These return InvalidInput for an extent or bay size that is not positive, and for a negative offset.
    Volo::ErrorStatus setExtent(double extent);
    Volo::ErrorStatus setBaySize(double baySize);
    Volo::ErrorStatus setStartOffset(double offset);
    Volo::ErrorStatus setEndOffset(double offset);
    void setMode(ZelLayoutMode mode) { m_mode = mode; }

    // Switches to repeat mode with this bay size.
    Volo::ErrorStatus repeatBays(double baySize);
    // Switches to even spacing with this number of bays. Returns OutOfRange if that takes too many lines.
    Volo::ErrorStatus divideIntoBays(int32_t count);

    const std::vector<double>& lines() const { return m_lines; }  // in ascending order
    int32_t lineCount() const { return static_cast<int32_t>(m_lines.size()); }
    int32_t bayCount() const { return lineCount() > 0 ? lineCount() - 1 : 0; }
    // Accepts a line on top of another one or beyond the extent. Returns OutOfRange if the axis is full.
    Volo::ErrorStatus addLine(double offset);
    // Removes the nearest line, of two equally near ones the first. Returns KeyNotFound if there is none, and
    // OutOfRange if an evenly spaced axis has only its two ends left.
    Volo::ErrorStatus removeLine(double offset);

    int32_t keyOfLine(int32_t index) const { return m_keys[static_cast<size_t>(index)]; }
    int32_t lineWithKey(int32_t key) const;                            // an index, or -1
    int32_t lastAddedLine() const { return lineWithKey(m_addedKey); }  // by `addLine`; -1 if there is none
    void exchangeKeys(int32_t line, int32_t other) {
        std::swap(m_keys[static_cast<size_t>(line)], m_keys[static_cast<size_t>(other)]);
    }
    void renumberLines();  // gives the lines the keys 0, 1, 2 and so on
    // Becomes one repeated bay of that length, and keeps the keys of the first lines.
    void restart(double extent);

    // Places the lines according to the mode; an evenly spaced axis keeps at least its two ends. Returns OutOfRange for
    // too many lines, and InvalidInput if the offsets leave no room.
    Volo::ErrorStatus recompute();
    void scaleBy(double factor);

    // These return an index, or -1 if there is none. Bay k lies between line k and line k + 1.
    int32_t nearestLine(double offset) const;
    int32_t bayAt(double offset, double tolerance) const;
    // Ignores lines that coincide. Returns the extent if there is no bay.
    double smallestBay() const;
    // Returns the extent, or the last line if that lies beyond it.
    double span() const;

    void fileOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileIn(XoDbDwgFiler& filer);  // leaves the lines with new keys
    // The keys are stored apart from the rest, because older drawings do not have them.
    void fileKeysOut(XoDbDwgFiler& filer) const;
    Volo::ErrorStatus fileKeysIn(XoDbDwgFiler& filer);

    bool operator==(const ZelLayoutAxis&) const = default;

private:
    void setLineCount(size_t count);
    void setInnerLineCount(size_t count);
    void takeKeysByPlace(const std::vector<double>& lines);
    std::vector<double> regularLines(size_t count, double step) const;
    double room() const { return m_extent - m_startOffset - m_endOffset; }

    double m_extent = 1, m_baySize = 1, m_startOffset = 0, m_endOffset = 0;
    ZelLayoutMode m_mode = ZelLayoutMode::Repeat;
    ZelLayoutMode m_modeOfLines = ZelLayoutMode::Repeat;  // the one in which the present lines were placed
    std::vector<double> m_lines{0, 1};
    std::vector<int32_t> m_keys{0, 1};  // those of the lines, then those of lines that can come back
    int32_t m_nextKey = 2, m_addedKey = -1;
};
