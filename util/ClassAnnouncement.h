// Defines a runtime class of the module and registers it with the host, parents first, before the application starts:
//
//   ZEL_CORE_CLASS_BODY(ZelGripLocation, ZelGrip, xorxMake<ZelGripLocation>, ZelClassIcon::Location)
//
// The icon can be left out.
#pragma once

#include "base/app/Decorators.h"
#include "util/text/CoreTexts.h"

extern void* zelCoreInstance;  // The handle of this library; null until it has been opened.

namespace ZelClassIcon {  // Resource ids.
enum : int {
    Attribute = 9246,
    PolygonEdge = 9248,
    BlockLocation = 9252,
    PolygonVertex = 9255,
    BlockOffset = 9256,
    DetachAnchor = 11290,
    TagLocation = 18584,
    ProfileEdge = 23514,
    ProfileInsertionPoint = 23515,
    ProfileVertex = 23517,
    Location = 23882,
    AttributeJustification = 24394,
    AttributeWidth = 24395,
    EditAttributes = 24399,
};
}

template <class Class, class Parent>
ZelRxClassDecorator zelCoreClass(int iconId = -1) {
    return {typeid(Class), typeid(Parent), &Class::rxInit, &Class::desc, &zelCoreInstance, kZelCoreName, iconId};
}

#define ZEL_CORE_CLASS_BODY(Class, Parent, Maker, ...) \
    XO_CLASS_BODY(Class, Parent, Maker)                \
    static const ZelRxClassDecorator XO_JOIN(decorator, __COUNTER__) = zelCoreClass<Class, Parent>(__VA_ARGS__);
