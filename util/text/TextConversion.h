// Converts values from and to the texts that the user reads and types.
#pragma once

#include "base/data/Variant.h"
#include "host/rx/ErrorStatus.h"

class XoDbDatabase;

namespace Zelu {

// For units and precision, see host/ed/input/UnitText.h; -1 means the setting of the drawing or, without a drawing,
// decimal units with two places. Returns InvalidInput and an empty text if the value isn't a number.
Volo::ErrorStatus angleToString(const ZelVariant& value, ZelRmCString& text, int unit = -1, int precision = -1,
                                const XoDbDatabase* database = nullptr);
Volo::ErrorStatus distanceToString(const ZelVariant& value, ZelRmCString& text, int unit = -1, int precision = -1,
                                   const XoDbDatabase* database = nullptr);

// `type` must be kFloat or kReal. Returns InvalidInput and an empty value for other types and for invalid texts.
Volo::ErrorStatus stringToAngle(const ZelRmCString& text, ZelVariant& value, uint16_t type = ZelVariant::kReal,
                                int unit = -1, const XoDbDatabase* database = nullptr);
Volo::ErrorStatus stringToDistance(const ZelRmCString& text, ZelVariant& value, uint16_t type = ZelVariant::kReal,
                                   int unit = -1, const XoDbDatabase* database = nullptr);

// The lineweight is in hundredths of a millimetre; -1, -2 and -3 mean by layer, by block and default.
const wchar_t* lineweightToString(int lineweight, ZelRmCString& text);

void decodeMIFCIF(ZelRmCString& text);       // replaces character codes found in old drawings
void replaceLineBreaks(ZelRmCString& text);  // replaces line breaks and tabs by spaces

// Each call leaves out one more folder: C:\a\b\c\f.txt, C:\a\...\c\f.txt, C:\a\...\f.txt, C:\a\f.txt. Returns false if
// the path can't be shortened any more, or is empty.
bool shortenPath(const wchar_t* path, ZelRmCString& shortened);

// The user's regional settings for numbers.
constexpr uint32_t kListSeparator = 12, kDecimalSeparator = 14, kThousandsSeparator = 15;
void decimalSeparator(ZelRmCString& text);
void thousandsSeparator(ZelRmCString& text);
bool getLocaleText(uint32_t item, ZelRmCString& text);

const ZelRmCString& newGuidString(ZelRmCString& text);

}  // namespace Zelu
