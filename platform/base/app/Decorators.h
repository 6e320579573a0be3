// Registers the runtime classes of a module. Each class has a static decorator, which is constructed while its library
// is being loaded. The classes of all new decorators are then registered with the host, parents first.
//
//   ZEL_CLASS_BODY(ZelThing, ZelDbObject, xorxMake<ZelThing>)      // in one ".cpp" of the base library
#pragma once

#include <typeinfo>

#include "host/rx/Class.h"
#include "system/text/Text.h"

// Lists one class from the loading of its library until the unloading.
class ZelRxClassDecorator {
public:
    // `instance` is the address of the variable that holds the library's handle. The variable itself is still null
    // while static objects are constructed. `iconId` is -1 for a class without an icon.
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
    // Gets the icon id and the application whose resources contain the icon. Returns false for a class without one.
    static bool classIconData(const XoRxClass* record, int& iconId, ZelRmCString& resourceModule);
    // Registers every class whose decorator is new since the last call. A parent without a decorator must be registered
    // already.
    static void registerPending();
};

namespace Zel {
// Returns the name of a class for the user. This is the text that the resources of its application, or else of the base
// library, have for the class name. Without such a text it is the class name. While the session shows DXF class names,
// it is the name in ".dxf" files.
ZelRmCString displayName(const XoRxClass* record);  // empty for null
}  // namespace Zel

// The handle of this library; null while it is not loaded.
extern void* zelBaseInstance;

#define ZEL_CLASS_BODY_NAMED(Class, Parent, Maker, AppName, DxfName)                                                \
    XO_CLASS_BODY_NAMED(Class, L## #Class, L## #Parent, Maker, 0, DxfName, AppName)                                 \
    static const ZelRxClassDecorator XO_JOIN(decorator, __COUNTER__)(typeid(Class), typeid(Parent), &Class::rxInit, \
                                                                     &Class::desc, &zelBaseInstance, AppName);

#define ZEL_CLASS_BODY(Class, Parent, Maker) ZEL_CLASS_BODY_NAMED(Class, Parent, Maker, L"ZelBase80", nullptr)
