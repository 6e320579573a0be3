// Runtime class records, the dictionary that lists them, and the macros that give a C++ class its record.
//
//   class ZelThing : public XoRxObject {
//       XO_CLASS(ZelThing)
//   public: ...
//   };
//   XO_CLASS_BODY(ZelThing, XoRxObject, nullptr)      // in one source file
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "host/rx/Object.h"

class XoRxDictionary;
class XoRxProperty;

using XoRxObjectMaker = XoRxObject* (*)();
using XoRxMemberBuilder = std::function<void(XoRxClass*)>;  // calls addMember, at the first use of members()

class XoRxClass : public XoRxObject {
public:
    XoRxClass* isA() const override;
    static XoRxClass* desc();
    static XoRxClass* rxInit();

    const wchar_t* name() const { return m_name.c_str(); }
    XoRxClass* parent() const { return m_parent; }
    bool isDerivedFrom(const XoRxClass* ancestor) const;  // true for the class itself, false for null
    const wchar_t* dxfName() const { return m_dxfName.c_str(); }
    const wchar_t* appName() const { return m_appName.c_str(); }
    int proxyFlags() const { return m_proxyFlags; }
    XoRxObject* create() const;  // null if the class has no maker
    bool canCreate() const { return m_maker != nullptr; }

    void addExtension(const XoRxClass* protocol, XoRxObject* object);  // not owned; replaces the previous one
    void removeExtension(const XoRxClass* protocol);
    // Returns the extension of this class or of its nearest ancestor that has one; null if there is none.
    XoRxObject* extension(const XoRxClass* protocol) const;

    void addMember(XoRxProperty* property);  // takes ownership
    std::vector<XoRxProperty*> members();    // in the order they were added, without inherited ones

private:
    friend XoRxClass* newXoRxClass(const wchar_t*, const wchar_t*, XoRxObjectMaker, int, const wchar_t*, const wchar_t*,
                                   XoRxMemberBuilder, XoRxClass**);
    friend std::vector<XoRxClass*> xorxClassesOf(const std::function<bool(const void*)>&);
    friend void xorxRetireClasses(const std::function<bool(const void*)>&);
    friend int xorxRemoveAdditions(const std::function<bool(const void*)>&);

    std::wstring m_name, m_dxfName, m_appName;
    XoRxClass* m_parent = nullptr;
    XoRxObjectMaker m_maker = nullptr;
    int m_proxyFlags = 0;
    XoRxMemberBuilder m_memberBuilder;
    std::vector<std::shared_ptr<XoRxProperty>> m_members;
    // An address in the library that defines the class: of the static pointer to this record in the class's source
    // file, or else of the code that made the record.
    const void* m_origin = nullptr;
    std::vector<std::pair<const XoRxClass*, XoRxObject*>> m_extensions;
};

// Creates and registers a class record, and stores it in `*cached` unless `cached` is null. If the name is taken, the
// new record replaces the old one, which is never freed because cached pointers can still refer to it.
XoRxClass* newXoRxClass(const wchar_t* name, const wchar_t* parentName, XoRxObjectMaker maker = nullptr,
                        int proxyFlags = 0, const wchar_t* dxfName = nullptr, const wchar_t* appName = nullptr,
                        XoRxMemberBuilder memberBuilder = {}, XoRxClass** cached = nullptr);

XoRxClass* xorxFindClass(const wchar_t* name);      // null if not found
XoRxDictionary* xorxClassDictionary();              // all records by name, in the order they were created
std::vector<XoRxClass*> xorxAllClasses();           // in the order they were created
[[noreturn]] void xorx_abort(const wchar_t* text);  // prints to the error stream and aborts

// Returns the classes of a library. `belongs` returns whether an address is in that library.
std::vector<XoRxClass*> xorxClassesOf(const std::function<bool(const void* origin)>& belongs);
// Removes the classes of a library that is about to be closed, with their members, makers and extensions.
void xorxRetireClasses(const std::function<bool(const void* origin)>& belongs);
// Removes the members and protocol extensions for which `isStale` returns true, and returns how many extensions those
// were. A library can add both to the classes of others.
int xorxRemoveAdditions(const std::function<bool(const void* object)>& isStale);

// The functions that the macros below call.
XoRxClass* xorxDescOf(XoRxClass*& cached, const wchar_t* name);
XoRxClass* xorxInitClass(XoRxClass*& cached, const wchar_t* name, const wchar_t* parentName, XoRxObjectMaker maker,
                         int proxyFlags, const wchar_t* dxfName, const wchar_t* appName);

#define XO_CLASS(Class)              \
public:                              \
    XoRxClass* isA() const override; \
    static XoRxClass* desc();        \
    static XoRxClass* rxInit();      \
                                     \
private:

#define XO_CLASS_BODY_NAMED(Class, Name, ParentName, Maker, ProxyFlags, DxfName, AppName)                              \
    XO_CLASS_BODY_CACHED(XO_JOIN(cachedClassRecord, __COUNTER__), Class, Name, ParentName, Maker, ProxyFlags, DxfName, \
                         AppName)

#define XO_CLASS_BODY_CACHED(CachedRecord, Class, Name, ParentName, Maker, ProxyFlags, DxfName, AppName) \
    static XoRxClass* CachedRecord = nullptr;                                                            \
    XoRxClass* Class::desc() {                                                                           \
        return xorxDescOf(CachedRecord, Name);                                                           \
    }                                                                                                    \
    XoRxClass* Class::isA() const {                                                                      \
        return Class::desc();                                                                            \
    }                                                                                                    \
    XoRxClass* Class::rxInit() {                                                                         \
        return xorxInitClass(CachedRecord, Name, ParentName, Maker, ProxyFlags, DxfName, AppName);       \
    }

// Defines a class of a module. The module registers it by calling rxInit.
#define XO_CLASS_BODY(Class, Parent, Maker) \
    XO_CLASS_BODY_NAMED(Class, L## #Class, L## #Parent, Maker, 0, nullptr, nullptr)

// Defines a class of the host library. xorxRegisterHostClasses registers it, after its parent.
#define XO_HOST_CLASS_BODY(Class, Parent, Maker, DxfName)                           \
    XO_CLASS_BODY_NAMED(Class, L## #Class, L## #Parent, Maker, 0, DxfName, nullptr) \
    const XoRxHostClass XO_JOIN(hostClass, __COUNTER__)(L## #Class, L## #Parent, &Class::rxInit);

#define XO_JOIN2(a, b) a##b
#define XO_JOIN(a, b) XO_JOIN2(a, b)

// The maker of a class with a default constructor.
template <class T>
XoRxObject* xorxMake() {
    return new T;
}

// A static object of this type adds a class to those that xorxRegisterHostClasses registers.
struct XoRxHostClass {
    XoRxHostClass(const wchar_t* name, const wchar_t* parentName, XoRxClass* (*init)());
};
// A static object of this type adds a protocol extension to a host class. xorxRegisterHostClasses calls `object`, which
// returns the extension.
struct XoRxHostExtension {
    XoRxHostExtension(const wchar_t* className, const wchar_t* protocolName, XoRxObject* (*object)());
};
// Registers the classes of the host library; a second call does nothing.
void xorxRegisterHostClasses();
bool xorxIsHostClass(const XoRxClass* record);
