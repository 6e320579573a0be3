// Keeps property data intact when the host copies objects, within a drawing or between drawings.
#pragma once

class XoDbIdMapping;

namespace Zel {

// Called by the session after every copy:
//   - copied holders enter the container of their drawing;
//   - where the target drawing kept its own definition of the same name, values and classifications are matched by
//   name;
//   - after a Bind, stored paths lead to the bound objects.
void mendCopiedPropertyData(const XoDbIdMapping& mapping);

}  // namespace Zel
