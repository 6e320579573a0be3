/*
 * Keeps the runtime records that describe classes, finds them by name, and answers type questions
 * by walking from a record to its parents. Static objects first collect the host's classes and
 * extensions; these turn into records only when xorxRegisterHostClasses runs. Modules call rxInit
 * themselves, and both ways end in newXoRxClass. One list holds the records for good, while the
 * class dictionary knows just the current record of a name. When a library goes, its records are
 * emptied but stay in the list, and an earlier record of the same name returns to the dictionary.
 */
#include "host/rx/Class.h"

#include <cstdio>
#include <cstdlib>
#include <map>

#include "host/rx/Dictionary.h"
#include "host/rx/Properties.h"
#include "system/text/Text.h"

namespace {

// Never freed, because cached pointers can refer to records that were replaced or removed.
std::vector<std::unique_ptr<XoRxClass>>& allRecords() {
    static auto* records = new std::vector<std::unique_ptr<XoRxClass>>;
    return *records;
}

// What a static XoRxHostClass object has announced, before there is a record for it. The key in
// hostClasses() is the class name.
struct HostClass {
    std::wstring parent;
    XoRxClass* (*init)();
    bool done = false;
};

// A function-local static, because static objects of other source files fill the map during static
// initialization, and C++ doesn't fix the order between source files.
std::map<std::wstring, HostClass>& hostClasses() {
    static std::map<std::wstring, HostClass> classes;
    return classes;
}

// Holds names instead of records, because no record needs to exist yet when the static object is
// constructed.
struct HostExtension {
    const wchar_t* className;
    const wchar_t* protocolName;
    XoRxObject* (*object)();
};
std::vector<HostExtension>& hostExtensions() {
    static std::vector<HostExtension> extensions;
    return extensions;
}

// Registers the parent first, because newXoRxClass looks it up by name just once, and a parent
// that came later would never be linked. A name that isn't in the map ends the recursion, as it
// does above XoRxObject, which has no parent.
void registerHostClass(const std::wstring& name) {
    const auto at = hostClasses().find(name);
    if (at == hostClasses().end() || at->second.done)
        return;
    // Set before the recursion, so that a class is started only once, however many derived classes
    // lead to it.
    at->second.done = true;
    registerHostClass(at->second.parent);
    at->second.init();
}

}  // namespace

XoRxObject::~XoRxObject() = default;

XO_HOST_CLASS_BODY(XoRxObject, , nullptr, nullptr)
XO_HOST_CLASS_BODY(XoRxClass, XoRxObject, nullptr, nullptr)

XoRxObject* XoRxObject::clone() const {
    return nullptr;
}
Volo::ErrorStatus XoRxObject::copyFrom(const XoRxObject*) {
    return Volo::ErrorStatus::NotApplicable;
}
bool XoRxObject::isEqualTo(const XoRxObject* other) const {
    return this == other;
}
// Gives no order, only 0 for equal and 1 for different, so a class whose objects are to be sorted
// must override it.
int XoRxObject::comparedTo(const XoRxObject* other) const {
    return isEqualTo(other) ? 0 : 1;
}
XoRxObject* XoRxObject::subQueryX(const XoRxClass*) const {
    return nullptr;
}

// The object's own answer from subQueryX goes before an extension of its class or ancestors. isA()
// can be null while the class isn't registered, and then there is no extension to find.
XoRxObject* XoRxObject::queryX(const XoRxClass* protocol) const {
    if (XoRxObject* own = subQueryX(protocol))
        return own;
    const XoRxClass* record = isA();
    return record ? record->extension(protocol) : nullptr;
}

bool XoRxObject::isKindOf(const XoRxClass* ancestor) const {
    const XoRxClass* record = isA();
    return record && record->isDerivedFrom(ancestor);
}

bool XoRxClass::isDerivedFrom(const XoRxClass* ancestor) const {
    if (!ancestor)
        return false;
    for (const XoRxClass* record = this; record; record = record->m_parent)
        if (record == ancestor)
            return true;
    return false;
}

XoRxObject* XoRxClass::create() const {
    return m_maker ? m_maker() : nullptr;
}

void XoRxClass::addExtension(const XoRxClass* protocol, XoRxObject* object) {
    // Keeps at most one entry per protocol in this record. The previous object is only forgotten,
    // not deleted.
    removeExtension(protocol);
    m_extensions.emplace_back(protocol, object);
}

void XoRxClass::removeExtension(const XoRxClass* protocol) {
    std::erase_if(m_extensions, [&](const auto& entry) { return entry.first == protocol; });
}

XoRxObject* XoRxClass::extension(const XoRxClass* protocol) const {
    // The search starts at the class itself, so its own extension hides one that an ancestor has
    // for the same protocol.
    for (const XoRxClass* record = this; record; record = record->m_parent)
        for (const auto& [key, object] : record->m_extensions)
            if (key == protocol)
                return object;
    return nullptr;
}

void XoRxClass::addMember(XoRxProperty* property) {
    m_members.emplace_back(property);
}

std::vector<XoRxProperty*> XoRxClass::members() {
    // The exchange clears the builder before it runs. It therefore runs once, and a builder that
    // itself calls members() doesn't start over.
    if (m_memberBuilder)
        std::exchange(m_memberBuilder, nullptr)(this);
    std::vector<XoRxProperty*> members;
    for (const auto& member : m_members)
        members.push_back(member.get());
    return members;
}

XoRxClass* newXoRxClass(const wchar_t* name, const wchar_t* parentName, XoRxObjectMaker maker, int proxyFlags,
                        const wchar_t* dxfName, const wchar_t* appName, XoRxMemberBuilder memberBuilder,
                        XoRxClass** cached) {
    // Removing the old record first moves the name to the end of the dictionary. A mere put()
    // would leave the new record in the old one's place and break the order of creation.
    xorxClassDictionary()->remove(name);
    auto& made = allRecords().emplace_back(std::make_unique<XoRxClass>());
    made->m_name = name;
    // The parent must be registered by now: if it isn't found, the class stays without one, and
    // isDerivedFrom fails for all its ancestors.
    made->m_parent = parentName && *parentName ? xorxFindClass(parentName) : nullptr;
    made->m_maker = maker;
    made->m_proxyFlags = proxyFlags;
    made->m_dxfName = dxfName ? dxfName : L"";
    made->m_appName = appName ? appName : L"";
    made->m_memberBuilder = std::move(memberBuilder);
    // Without a cached pointer, the return address stands for the origin. It lies in the code that
    // called this function, so the record counts as belonging to the caller's library.
    made->m_origin = cached ? static_cast<const void*>(cached) : __builtin_return_address(0);
    xorxClassDictionary()->put(name, made.get());
    if (cached)
        *cached = made.get();
    return made.get();
}

XoRxDictionary* xorxClassDictionary() {
    static auto* classes = new XoRxDictionary;  // outlives the static objects of every library
    return classes;
}

XoRxClass* xorxFindClass(const wchar_t* name) {
    return static_cast<XoRxClass*>(xorxClassDictionary()->at(name));
}

std::vector<XoRxClass*> xorxAllClasses() {
    std::vector<XoRxClass*> records;
    for (const auto& entry : xorxClassDictionary()->entries())
        records.push_back(static_cast<XoRxClass*>(entry.object));
    return records;
}

void xorx_abort(const wchar_t* text) {
    std::fprintf(stderr, "%s\n", xoToUtf8(text).c_str());
    std::abort();
}

// Includes classes that another library has replaced, because objects of them can still exist.
std::vector<XoRxClass*> xorxClassesOf(const std::function<bool(const void*)>& belongs) {
    std::vector<XoRxClass*> records;
    // Retired records have no origin any more and are passed over.
    for (const auto& record : allRecords())
        if (record->m_origin && belongs(record->m_origin))
            records.push_back(record.get());
    return records;
}

// Must run while the library is still open, because destroying the members and the builder can
// call its code. The records themselves remain, since cached pointers and derived classes can
// refer to them.
void xorxRetireClasses(const std::function<bool(const void*)>& belongs) {
    for (XoRxClass* record : xorxClassesOf(belongs)) {
        record->m_members.clear();
        record->m_memberBuilder = nullptr;
        record->m_maker = nullptr;
        record->m_extensions.clear();
        // Also keeps this record from being chosen below as the earlier one of its own name.
        record->m_origin = nullptr;
        // If another record has taken the name since, the dictionary entry belongs to that one and
        // stays.
        if (xorxFindClass(record->name()) != record)
            continue;
        xorxClassDictionary()->remove(record->name());
        const auto isReplaced = [record](const auto& other) {
            return other->m_origin && other->m_name == record->m_name;
        };
        // Searches from the newest record back. If library A made a class, B replaced it and B is
        // now retired, the record from A is entered again, at the end of the dictionary.
        const auto earlier = std::find_if(allRecords().rbegin(), allRecords().rend(), isReplaced);
        if (earlier != allRecords().rend())
            xorxClassDictionary()->put(record->name(), earlier->get());
    }
}

int xorxRemoveAdditions(const std::function<bool(const void*)>& isStale) {
    int removed = 0;
    for (XoRxClass* record : xorxAllClasses()) {
        std::erase_if(record->m_members, [&](const auto& member) { return isStale(member.get()); });
        removed += std::erase_if(record->m_extensions, [&](const auto& entry) { return isStale(entry.second); });
    }
    return removed;
}

XoRxClass* xorxDescOf(XoRxClass*& cached, const wchar_t* name) {
    if (!cached)
        cached = xorxFindClass(name);  // stays null if not found: the class may be registered later
    return cached;
}

// The first call makes the record. A later one returns it, or makes a new one if the name has left
// the dictionary. If the name now leads to a different record than the cached one, the program
// aborts, because desc() and the dictionary would disagree.
XoRxClass* xorxInitClass(XoRxClass*& cached, const wchar_t* name, const wchar_t* parentName, XoRxObjectMaker maker,
                         int proxyFlags, const wchar_t* dxfName, const wchar_t* appName) {
    if (cached) {
        XoRxClass* found = xorxFindClass(name);
        if (found && found != cached)
            xorx_abort(L"Class mismatch");
        if (found)
            return found;
    }
    return newXoRxClass(name, parentName, maker, proxyFlags, dxfName, appName, {}, &cached);
}

XoRxHostClass::XoRxHostClass(const wchar_t* name, const wchar_t* parentName, XoRxClass* (*init)()) {
    hostClasses()[name] = {parentName, init};
}

XoRxHostExtension::XoRxHostExtension(const wchar_t* className, const wchar_t* protocolName, XoRxObject* (*object)()) {
    hostExtensions().push_back({className, protocolName, object});
}

// Classes come first, because an extension needs the records of both its class and its protocol. A
// second call finds the classes marked as done and the list of extensions emptied.
void xorxRegisterHostClasses() {
    for (auto& entry : hostClasses())
        registerHostClass(entry.first);
    for (const HostExtension& extension : std::exchange(hostExtensions(), {}))
        xorxFindClass(extension.className)->addExtension(xorxFindClass(extension.protocolName), extension.object());
}

// Decides by name alone, so a record that has replaced a host class counts as one too.
bool xorxIsHostClass(const XoRxClass* record) {
    return record && hostClasses().contains(record->name());
}
