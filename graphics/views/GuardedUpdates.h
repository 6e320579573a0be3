// Updates that are skipped while the same object is already being updated through them. Null does nothing.
#pragma once

class XoGsDevice;
class XoGsView;

void zelUpdateView(XoGsView* view);
void zelUpdateDevice(XoGsDevice* device);
