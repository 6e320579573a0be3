// Finds out whether an object of a reference can be replaced by one that the drawing has already.
#pragma once

class XoDbObject;

// Whether two objects have the same values. Their owners, and the names of table records, don't count.
//   Alone     They refer to no other objects.
//   Together  The same holds for the objects that they own or refer to, and these have the same names. Blocks of
//             external references must show the same file.
enum class XoDbCompared { Alone, Together };
bool xodbAreAlike(const XoDbObject& a, const XoDbObject& b, XoDbCompared compared);
