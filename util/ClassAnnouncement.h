// Announces the module's runtime classes. Each subsystem lists its own in a RuntimeClasses.cpp:
//
//   const ZelRxClassDecorator kClasses[] = {zelCoreClass<ZelGripLocation, ZelGrip>(kLocationIcon)};
//
// The host registers them before the application starts, parents first.
#pragma once

#include "base/app/Decorators.h"
#include "util/text/CoreTexts.h"

extern void* zelCoreInstance;  // The handle of this library; null until it has been opened.

template <class Class, class Parent>
ZelRxClassDecorator zelCoreClass(int iconId = -1) {
    return {typeid(Class), typeid(Parent), &Class::rxInit, &Class::desc, &zelCoreInstance, kZelCoreName, iconId};
}
