// The dictionary key of a snapshot: the 128 bits of a GUID as 26 characters of the alphabet 0-9, A-V.
#pragma once

#include "system/text/Text.h"

ZelRmCString makeSnapshotKey(const ZelRmCString& guid);

int hexDigitValue(wchar_t digit);  // Returns 0 for anything but 0-9 and A-F.
wchar_t keyDigit(int value);       // Takes 0 to 31.

// Five hexadecimal digits a, b, c, d and e make four groups of five bits. The last three bits of a GUID are its tail.
int keyGroup1(int a, int b);
int keyGroup2(int b, int c);
int keyGroup3(int c, int d);
int keyGroup4(int d, int e);
int keyTail(int digit);
