// Finds out whether an object of a reference can be replaced by one that the drawing has already.
#pragma once

#include <unordered_map>

#include "host/db/ObjectId.h"

class XoDbBlockTableRecord;
class XoDbObject;

// Whether two objects have the same values, apart from rounding. Their owners, and the names of table records, don't
// count.
//   Alone       They refer to no other objects.
//   Together    The same holds for the objects that they own or refer to, and these have the same names. Blocks of
//               external references must show the same.
//   ByContents  Like Together, but the names of blocks and styles don't count. Of what copies find by its name in their
//               drawing, such as layers, only the name does.
enum class XoDbCompared { Alone, Together, ByContents };
// `counterparts` lists objects to which the first one may refer, with those that count as the same for the second one.
using XoDbCounterparts = std::unordered_map<XoDbObjectId, XoDbObjectId>;
bool xodbAreAlike(const XoDbObject& a, const XoDbObject& b, XoDbCompared compared,
                  const XoDbCounterparts& counterparts = {});

// Returns whether two blocks are external references that show the same file in the same size and at the same place.
bool xodbShowTheSame(const XoDbBlockTableRecord& a, const XoDbBlockTableRecord& b);
