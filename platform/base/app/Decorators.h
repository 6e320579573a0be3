// Runtime classes of modules announce themselves here while their library is being loaded. They are registered with
// the host later, parents first, whatever order the linker gave the announcements.
//
//   ZEL_CLASS_BODY(ZelThing, ZelDbObject, xorxMake<ZelThing>)      // in one ".cpp" of the base library
#pragma once

#include <typeinfo>

#include "host/rx/Class.h"
#include "system/text/Text.h"

// Announces one class for as long as it lives: from the load of its library to the unload.
class ZelRxClassDecorator {
public:
    // `instance` is the address of the variable that will hold the library's handle: it is still empty while static
    // objects are built. Without an icon the id is -1.
    ZelRxClassDecorator(const std::type_info& type, const std::type_info& parent, XoRxClass* (*rxInit)(),
                        XoRxClass* (*desc)(), void* const* instance, const XoString& appName, int iconId = -1,
                        int secondId = -1);
    ~ZelRxClassDecorator();
    ZelRxClassDecorator(const ZelRxClassDecorator&) = delete;
    ZelRxClassDecorator& operator=(const ZelRxClassDecorator&) = delete;

    XoRxClass* rxClass() const { return m_desc(); }  // null until the class is registered
    const XoString& appName() const { return m_appName; }
    int iconId() const { return m_iconId; }
    void* instance() const { return *m_instance; }

private:
    friend class ZelDecoratorManager;
    void registerClass();

    const std::type_info &m_type, &m_parent;
    XoRxClass* (*m_rxInit)();
    XoRxClass* (*m_desc)();
    void* const* m_instance;
    XoString m_appName;
    int m_iconId, m_secondId;
    bool m_registered = false;
};

class ZelDecoratorManager {
public:
    static const ZelRxClassDecorator* find(const wchar_t* className);  // null for an unknown class
    // Icon id and the application whose resources hold the icon. False when the class, or its icon, is unknown.
    static bool classIconData(const XoRxClass* record, int& iconId, ZelRmCString& resourceModule);
    // Registers every class announced since the last call. A parent that nobody announced must be registered already.
    static void registerPending();
};

namespace Zel {
// How the user knows a class: its name's text in the resources of its application, or of the base; else the name
// itself.
ZelRmCString displayName(const XoRxClass* record);  // empty for null
}  // namespace Zel

// Handle of this library and the application that its classes belong to.
extern void* zelBaseInstance;

#define ZEL_CLASS_BODY_NAMED(Class, Parent, Maker, AppName, DxfName)                                             \
    XO_CLASS_BODY_NAMED(Class, L## #Class, L## #Parent, Maker, 0, DxfName, AppName)                              \
    static const ZelRxClassDecorator XO_JOIN(decorator, __LINE__)(typeid(Class), typeid(Parent), &Class::rxInit, \
                                                                  &Class::desc, &zelBaseInstance, AppName);

#define ZEL_CLASS_BODY(Class, Parent, Maker) ZEL_CLASS_BODY_NAMED(Class, Parent, Maker, L"ZelBase80", nullptr)
