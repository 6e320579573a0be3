// Class records, the class dictionary, and the macros that tie a C++ class to its record.
//
//   class ZelThing : public XoRxObject {
//       XO_CLASS(ZelThing)
//   public: ...
//   };
//   XO_CLASS_BODY(ZelThing, XoRxObject, nullptr)      // in one ".cpp"
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "host/rx/Object.h"

class XoRxDictionary;
class XoRxProperty;

using XoRxObjectMaker = XoRxObject* (*)();
using XoRxMemberBuilder = std::function<void(XoRxClass*)>;  // fills a class with addMember, at its first use

class XoRxClass : public XoRxObject {
public:
    XoRxClass* isA() const override;
    static XoRxClass* desc();
    static XoRxClass* rxInit();

    const wchar_t* name() const { return m_name.c_str(); }
    XoRxClass* parent() const { return m_parent; }
    bool isDerivedFrom(const XoRxClass* ancestor) const;  // a class derives from itself; false for null
    const wchar_t* dxfName() const { return m_dxfName.c_str(); }
    const wchar_t* appName() const { return m_appName.c_str(); }
    int proxyFlags() const { return m_proxyFlags; }
    XoRxObject* create() const;  // null without a maker
    bool canCreate() const { return m_maker != nullptr; }

    void addExtension(const XoRxClass* protocol, XoRxObject* object);  // not owned; replaces an earlier one
    void removeExtension(const XoRxClass* protocol);
    XoRxObject* extension(const XoRxClass* protocol) const;  // its own, else that of the nearest ancestor

    void addMember(XoRxProperty* property);  // owned by the record from now on
    std::vector<XoRxProperty*> members();    // in order of adding, without those of the parents

private:
    friend XoRxClass* newXoRxClass(const wchar_t*, const wchar_t*, XoRxObjectMaker, int, const wchar_t*, const wchar_t*,
                                   XoRxMemberBuilder, XoRxClass**);
    friend std::vector<XoRxClass*> xorxClassesOf(const std::function<bool(const void*)>&);
    friend void xorxRetireClasses(const std::function<bool(const void*)>&);
    friend int xorxRemoveExtensions(const std::function<bool(const void*)>&);

    std::wstring m_name, m_dxfName, m_appName;
    XoRxClass* m_parent = nullptr;
    XoRxObjectMaker m_maker = nullptr;
    int m_proxyFlags = 0;
    XoRxMemberBuilder m_memberBuilder;
    std::vector<std::shared_ptr<XoRxProperty>> m_members;
    XoRxClass** m_cached = nullptr;  // the class's own pointer to this record: tells which library the class lives in
    std::vector<std::pair<const XoRxClass*, XoRxObject*>> m_extensions;
};

// Makes a record under the given names; `cached`, when given, receives it. On a taken name the new record takes the
// name over; the old one is retired but never freed, since caches may still point to it.
XoRxClass* newXoRxClass(const wchar_t* name, const wchar_t* parentName, XoRxObjectMaker maker = nullptr,
                        int proxyFlags = 0, const wchar_t* dxfName = nullptr, const wchar_t* appName = nullptr,
                        XoRxMemberBuilder memberBuilder = {}, XoRxClass** cached = nullptr);

XoRxClass* xorxFindClass(const wchar_t* name);              // null without one
XoRxDictionary* xorxClassDictionary();                      // all records by name, in order of making
std::vector<XoRxClass*> xorxAllClasses();                   // in order of making
XoRxClass* xorxFindClassByDxfName(const wchar_t* dxfName);  // null without one
[[noreturn]] void xorx_abort(const wchar_t* text);          // prints to the error stream and aborts

// The records whose cached pointer `belongs` claims: the classes of a library.
std::vector<XoRxClass*> xorxClassesOf(const std::function<bool(const void* cachedPointer)>& belongs);
// Takes out every record whose cached pointer `belongs` claims, with its members, maker and extensions: the classes of
// a library that is about to be closed.
void xorxRetireClasses(const std::function<bool(const void* cachedPointer)>& belongs);
// Takes out every protocol extension that `isStale` claims, without touching it. Answers how many.
int xorxRemoveExtensions(const std::function<bool(const void* object)>& isStale);

// The bodies behind the macros.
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

#define XO_CLASS_BODY_NAMED(Class, Name, ParentName, Maker, ProxyFlags, DxfName, AppName)                        \
    static XoRxClass* XO_JOIN(cachedClassRecord, __LINE__) = nullptr;                                            \
    XoRxClass* Class::desc() {                                                                                   \
        return xorxDescOf(XO_JOIN(cachedClassRecord, __LINE__), Name);                                           \
    }                                                                                                            \
    XoRxClass* Class::isA() const {                                                                              \
        return Class::desc();                                                                                    \
    }                                                                                                            \
    XoRxClass* Class::rxInit() {                                                                                 \
        return xorxInitClass(XO_JOIN(cachedClassRecord, __LINE__), Name, ParentName, Maker, ProxyFlags, DxfName, \
                             AppName);                                                                           \
    }

// A class of a module: its library, a decorator or the application's init calls rxInit.
#define XO_CLASS_BODY(Class, Parent, Maker) \
    XO_CLASS_BODY_NAMED(Class, L## #Class, L## #Parent, Maker, 0, nullptr, nullptr)

// A class of the host library: registered by xorxRegisterHostClasses, parents first, without a list to edit.
#define XO_HOST_CLASS_BODY(Class, Parent, Maker, DxfName)                           \
    XO_CLASS_BODY_NAMED(Class, L## #Class, L## #Parent, Maker, 0, DxfName, nullptr) \
    const XoRxHostClass XO_JOIN(hostClass, __LINE__)(L## #Class, L## #Parent, &Class::rxInit);

#define XO_JOIN2(a, b) a##b
#define XO_JOIN(a, b) XO_JOIN2(a, b)

// Maker for a class with a default constructor.
template <class T>
XoRxObject* xorxMake() {
    return new T;
}

struct XoRxHostClass {
    XoRxHostClass(const wchar_t* name, const wchar_t* parentName, XoRxClass* (*init)());
};
// A protocol extension of a host class, which `object` makes: attached once the classes are registered.
struct XoRxHostExtension {
    XoRxHostExtension(const wchar_t* className, const wchar_t* protocolName, XoRxObject* (*object)());
};
// Registers the classes of the host library; a second call does nothing.
void xorxRegisterHostClasses();
bool xorxIsHostClass(const XoRxClass* record);
