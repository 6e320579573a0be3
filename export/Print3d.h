#pragma once

namespace ZelExport {

// Asks for objects and queues the host's 3DPRINT for them. Product entities take part as temporary solids, which the
// application's editor reactor erases when that command ends.
void print3d();

}  // namespace ZelExport
