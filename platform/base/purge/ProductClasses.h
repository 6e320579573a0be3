#pragma once

class XoDbDatabase;

namespace Zel {

// Clears the drawing's instance counts of the product family's classes. Without this, a written file names the classes
// of objects that were erased.
void forgetProductClasses(XoDbDatabase& db);

}  // namespace Zel
