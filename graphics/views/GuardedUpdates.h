// These update a view or device, unless they are already updating the same object. Null is ignored.
#pragma once

class XoGsDevice;
class XoGsView;

void zelUpdateView(XoGsView* view);
void zelUpdateDevice(XoGsDevice* device);
