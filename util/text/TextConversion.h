// Values as the user reads and types them.
#pragma once

#include "base/data/Variant.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

namespace Zelu {

// Units and precision as the host numbers them (see host/ed/UnitText.h); -1 means the setting of the drawing, or
// decimal units with two places while there is none. InvalidInput, and an empty text, for a value that is no number.
Volo::ErrorStatus angleToString(const ZelVariant& value, ZelRmCString& text, int unit = -1, int precision = -1,
                                const XoDbDatabase* database = nullptr);
Volo::ErrorStatus distanceToString(const ZelVariant& value, ZelRmCString& text, int unit = -1, int precision = -1,
                                   const XoDbDatabase* database = nullptr);

// The type must be one of the two kinds of real numbers. InvalidInput, and an empty value, for any other and for a text
// that is no such value.
Volo::ErrorStatus stringToAngle(const ZelRmCString& text, ZelVariant& value, uint16_t type = ZelVariant::kReal,
                                int unit = -1, const XoDbDatabase* database = nullptr);
Volo::ErrorStatus stringToDistance(const ZelRmCString& text, ZelVariant& value, uint16_t type = ZelVariant::kReal,
                                   int unit = -1, const XoDbDatabase* database = nullptr);

// In hundredths of a millimetre, or below 0: by layer, by block, default.
const wchar_t* lineweightToString(int lineweight, ZelRmCString& text);

void decodeMIFCIF(ZelRmCString& text);       // codes of characters, as old drawings hold them
void replaceLineBreaks(ZelRmCString& text);  // and tabs, by blanks

// Leaves out one more folder with each call: C:\a\b\c\f.txt, C:\a\...\c\f.txt, C:\a\...\f.txt, C:\a\f.txt. False when
// nothing is left to leave out, and for an empty path.
bool shortenPath(const wchar_t* path, ZelRmCString& shortened);

// How the user writes numbers.
constexpr uint32_t kListSeparator = 12, kDecimalSeparator = 14, kThousandsSeparator = 15;
void decimalSeparator(ZelRmCString& text);
void thousandsSeparator(ZelRmCString& text);
bool getLocaleText(uint32_t item, ZelRmCString& text);

const ZelRmCString& newGuidString(ZelRmCString& text);

}  // namespace Zelu
