// Keeps property data intact when the host copies objects, within a drawing or between drawings.
#pragma once

class XoDbIdMapping;

namespace Zel {

// Called by the session after every copy:
//   - copied holders enter the container of their drawing;
//   - classifications are matched by name, and those that the target drawing lacks are added;
//   - sets whose definition was not copied get one that holds their values (see ArrivedSets.h);
//   - tags from another drawing go on showing values as they did there (see TagLooks.h);
//   - after a Bind, stored paths lead to the bound objects.
void mendCopiedPropertyData(const XoDbIdMapping& mapping);

}  // namespace Zel
