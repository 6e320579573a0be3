// Joins and splits the sections of ".dwg" files, which DrawingFile.cpp describes, and restores damaged ones.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct XoDbDrawingSections {
    int32_t version = 0;  // the code of the release
    std::string_view header, classes, directory, bodies;
};

enum class XoDbSplitting {
    Whole,
    CutShort,  // Objects can be missing at the end.
};

uint32_t xodbCheckSum(std::string_view bytes);
// Returns everything that precedes the bodies.
std::string xodbStartOfDrawing(const XoDbDrawingSections& sections);
// Returns false if the file is not a drawing, is cut short, or a check sum is wrong. The bodies have none as a whole.
bool xodbSplitDrawing(std::string_view file, XoDbDrawingSections& sections,
                      XoDbSplitting splitting = XoDbSplitting::Whole);

// Corrects a single wrong bit in bytes that don't have their check sum. Returns false if more is wrong.
bool xodbCorrectBit(std::string& bytes, uint32_t checkSum);
// Restores what precedes the bodies: from the copy at the end of the file, or else by correcting a single bit.
void xodbRestoreStart(std::string& file);
