#include "layers/snapshots/SnapshotKey.h"

namespace {

constexpr std::wstring_view kAlphabet = L"0123456789ABCDEFGHIJKLMNOPQRSTUV";
constexpr size_t kGuidDigits = 32, kDigitsPerBlock = 5;

}  // namespace

int hexDigitValue(wchar_t digit) {
    const size_t value = kAlphabet.substr(0, 16).find(digit);
    return value == std::wstring_view::npos ? 0 : static_cast<int>(value);
}

wchar_t keyDigit(int value) {
    return kAlphabet[static_cast<size_t>(value) % kAlphabet.size()];
}

int keyGroup1(int a, int b) {
    return 2 * a + b / 8;
}
int keyGroup2(int b, int c) {
    return 4 * (b % 8) + c / 4;
}
int keyGroup3(int c, int d) {
    return 8 * (c % 4) + d / 2;
}
int keyGroup4(int d, int e) {
    return 16 * (d % 2) + e;
}
int keyTail(int digit) {
    return digit % 8;
}

ZelRmCString makeSnapshotKey(const ZelRmCString& guid) {
    std::vector<int> digits;
    for (const wchar_t character : xoUpper(guid))
        if (character != L'-' && character != L'{' && character != L'}')
            digits.push_back(hexDigitValue(character));
    digits.resize(kGuidDigits);

    std::wstring key;
    for (size_t at = 0; at + kDigitsPerBlock <= kGuidDigits; at += kDigitsPerBlock) {
        const int* const d = &digits[at];
        key += {keyDigit(keyGroup1(d[0], d[1])), keyDigit(keyGroup2(d[1], d[2])), keyDigit(keyGroup3(d[2], d[3])),
                keyDigit(keyGroup4(d[3], d[4]))};
    }
    key += {keyDigit(keyGroup1(digits[kGuidDigits - 2], digits.back())), keyDigit(keyTail(digits.back()))};
    return key;
}
