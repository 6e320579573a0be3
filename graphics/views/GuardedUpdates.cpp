/*
 * Updates a view or device unless an update of the same object is still running, so a redraw that
 * asks for another does not recurse.
 */
#include "graphics/views/GuardedUpdates.h"

#include "host/gs/GraphicsManager.h"

template <class Object>
static void updateUnlessRunning(Object* object) {
    static std::set<Object*> running;
    if (!object || !running.insert(object).second)
        return;
    const auto forget = [](Object* updated) { running.erase(updated); };
    // Does not own the object: the deleter only takes it out of the set, even if update() throws.
    const std::unique_ptr<Object, decltype(forget)> guard(object, forget);
    object->update();
}

void zelUpdateView(XoGsView* view) {
    updateUnlessRunning(view);
}

void zelUpdateDevice(XoGsDevice* device) {
    updateUnlessRunning(device);
}
