/*
 * Holds the shared state of the style system: slots for plug-ins, the objects being created, and
 * one dictionary reactor for each observed style class. theHelper gives access to the single
 * instance. addReactor makes a class's ZelStyleDictReactor for its first listener, and the reactor
 * goes away with its last one. Dictionaries are opened through the records of ZelStyleRegister,
 * and removeThoseOf drops the plug-ins, listeners and objects that belong to one library.
 */
#include "ui/styles/StyleHelper.h"

#include "app/subsystems/Styles.h"
#include "base/app/Settings.h"
#include "base/data/Dictionaries.h"
#include "host/ap/HostServices.h"
#include "host/rx/LibraryRange.h"
#include "host/rx/ReactorPointer.h"
#include "ui/styles/StyleRegister.h"

using Volo::ErrorStatus;

namespace {

// A slot holds one plug-in. With A in place, setting A again is fine, but B gets AlreadyThere
// until the slot has been cleared with null.
template <class Plugin>
ErrorStatus plugIn(Plugin*& place, Plugin* plugin) {
    if (plugin && place && place != plugin)
        return ErrorStatus::AlreadyThere;
    place = plugin;
    return ErrorStatus::Ok;
}

// The section is built from the module, for instance "Preferences\VunUiBldSrv80". The text already
// in folder is passed along to getText, so set it before the call. The status is Ok whatever was
// read; look at folder for the outcome.
ErrorStatus libraryFolder(const wchar_t* module, const wchar_t* key, XoString& folder) {
    const std::unique_ptr<ZelRegistryInfo> settings(ZelRegistryInfo::create(true, getZelRegPath().c_str(), module));
    const std::wstring section = std::wstring(L"Preferences\\") + module;
    folder = XoString(settings->getText(section.c_str(), key, folder.c_str()));
    return ErrorStatus::Ok;
}

}  // namespace

XoGeVector3d ZelStylePreviewParameter::getViewDirection() const {
    static constexpr int8_t kDirections[][3] = {{0, 0, 1}, {0, 0, -1},  {-1, 0, 0}, {1, 0, 0}, {0, -1, 0},
                                                {0, 1, 0}, {-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}};
    constexpr int32_t kTop = 2;
    // Ten directions starting at 2 make 11 the last valid kind. Kind 2 gives (0, 0, 1), kind 8
    // gives index 6, which is (-1, -1, 1), and kinds such as 1 or 12 fall back to index 0. The
    // vectors are not scaled to unit length.
    const int32_t last = kTop + static_cast<int32_t>(std::size(kDirections)) - 1;
    const auto& [x, y, z] = kDirections[viewKind < kTop || viewKind > last ? 0 : viewKind - kTop];
    return {static_cast<double>(x), static_cast<double>(y), static_cast<double>(z)};
}

ZelStyleHelper& ZelStyleHelper::theHelper() {
    static ZelStyleHelper theOne;
    return theOne;
}

ErrorStatus ZelStyleHelper::setStructuralMemberStyleHelper(IZelStructuralMemberStyleHelper* plugin) {
    return plugIn(m_structuralMemberStyleHelper, plugin);
}
ErrorStatus ZelStyleHelper::setWbxStyleHelper(IVunStyleHelper* plugin) {
    return plugIn(m_wbxStyleHelper, plugin);
}
ErrorStatus ZelStyleHelper::setStyleInternalUtil(IZelStyleInternalUtil* plugin) {
    return plugIn(m_styleInternalUtil, plugin);
}
ErrorStatus ZelStyleHelper::setStyleImportPalette(IZelStyleImportPalette* plugin) {
    return plugIn(m_styleImportPalette, plugin);
}
ErrorStatus ZelStyleHelper::setImportCommandExtension(IZelStyleImportCommnadExtension* plugin) {
    return plugIn(m_importCommandExtension, plugin);
}
ErrorStatus ZelStyleHelper::setStyleLibraryManager(IZelDiStyleLibraryManager* plugin) {
    return plugIn(m_styleLibraryManager, plugin);
}
ErrorStatus ZelStyleHelper::setContentLibraryManager(IZelContentLibraryManager* plugin) {
    return plugIn(m_contentLibraryManager, plugin);
}

size_t ZelStyleHelper::removeThoseOf(const XoRxLibraryRange& library) {
    size_t count = 0;
    // Takes the slots by reference, so that the members themselves become null, and counts each
    // one cleared.
    const auto forget = [&](auto*&... plugins) {
        ((library.owns(plugins) ? (plugins = nullptr, void(++count)) : void()), ...);
    };
    forget(m_structuralMemberStyleHelper, m_wbxStyleHelper, m_styleInternalUtil, m_styleImportPalette,
           m_importCommandExtension, m_styleLibraryManager, m_contentLibraryManager);
    for (const auto& [styleClass, reactor] : m_dictReactors)
        count += reactor->removeThoseOf(library);
    // Has to follow the loop above, which may have taken the last listener from a reactor. This
    // keeps the same rule as removeReactor: no reactor without listeners.
    std::erase_if(m_dictReactors, [](const auto& entry) { return !entry.second->hasListeners(); });
    return count + library.eraseFrom(m_creatingObjects);
}
// Registered during static initialisation. The helper is only created on first use inside the
// lambda, so the order of initialisation between source files doesn't matter.
static const XoRxLeftoverCheck kForgetsPlugins(L"a style plug-in", [](const XoRxLibraryRange& library) {
    return ZelStyleHelper::theHelper().removeThoseOf(library);
});

// The latest object counts as the current one, which allows nesting: after A and then B it is B,
// and once B is removed it is A again.
IVoloBaseObject2* ZelStyleHelper::creatingObject() const {
    return m_creatingObjects.isEmpty() ? nullptr : m_creatingObjects.back().get();
}

ErrorStatus ZelStyleHelper::setCreatingObject(IVoloBaseObject2* object) {
    if (!object)
        return ErrorStatus::NullHandle;
    if (m_creatingObjects.contains(object))
        return ErrorStatus::AlreadyListed;
    // Must be read before the append, which changes what creatingObject returns.
    const XoComPtr<IVoloBaseObject2> previous(creatingObject());
    m_creatingObjects.append(object);
    notifyReactors(previous.get(), object);
    return ErrorStatus::Ok;
}

ErrorStatus ZelStyleHelper::removeCreatingObject(IVoloBaseObject2* object) {
    if (!object)
        return ErrorStatus::NullHandle;
    // Keeps the object alive until the reactors have been told, even if the list held the last
    // other reference.
    const XoComPtr<IVoloBaseObject2> removed(object);
    if (!m_creatingObjects.remove(removed))
        return ErrorStatus::NotListed;
    const XoComPtr<IVoloBaseObject2> current(creatingObject());
    notifyReactors(object, current.get());
    return ErrorStatus::Ok;
}

// Collects the reactors first and then calls them, the latest one first. Each pointer is tested
// just before its call, since an earlier call may have made a reactor disappear.
void ZelStyleHelper::notifyReactors(IVoloBaseObject2* previous, IVoloBaseObject2* current) {
    std::vector<XoReactorPointer<ZelStyleHelperReactor>> reactors;
    m_reactors.notify([&](ZelStyleHelperReactor& reactor) { reactors.emplace_back(&reactor); });
    for (auto reactor = reactors.rbegin(); reactor != reactors.rend(); ++reactor)
        if (*reactor)
            (*reactor)->creatingObjectChanged(previous, current);
}

ErrorStatus ZelStyleHelper::addReactor(IZelStyleDictReactor* listener) {
    if (!listener)
        return ErrorStatus::InvalidInput;
    const XoRxClass* const styleClass = listener->styleClass();
    if (!styleClass)
        return ErrorStatus::NullObject;
    // Creates an empty entry for a class that is new to the map; the check below fills it. Later
    // listeners of the same class share that reactor.
    auto& reactor = m_dictReactors[styleClass];
    if (!reactor)
        reactor = std::make_unique<ZelStyleDictReactor>(styleClass);
    reactor->addListener(listener);
    return ErrorStatus::Ok;
}

ErrorStatus ZelStyleHelper::removeReactor(IZelStyleDictReactor* listener) {
    if (!listener)
        return ErrorStatus::InvalidInput;
    // The listener is asked for its class again, so it has to give the same one as in addReactor.
    // Otherwise its entry isn't found.
    const XoRxClass* const styleClass = listener->styleClass();
    if (!styleClass)
        return ErrorStatus::NullObject;
    const auto reactor = m_dictReactors.find(styleClass);
    if (reactor == m_dictReactors.end())
        return ErrorStatus::NotListed;
    reactor->second->removeListener(listener);
    if (!reactor->second->hasListeners())
        m_dictReactors.erase(reactor);
    return ErrorStatus::Ok;
}

ZelStyleDictReactor* ZelStyleHelper::dictReactorFor(const XoRxClass* styleClass) const {
    const auto reactor = m_dictReactors.find(styleClass);
    return reactor == m_dictReactors.end() ? nullptr : reactor->second.get();
}

// Any of the three classes of a record will do, and the first matching record wins. Null skips the
// loop, which otherwise ends when getStyleData has no record for the index.
ZelStyleRegisterData* ZelStyleHelper::findRegisterData(const XoRxClass* anyOfThem) const {
    ZelStyleRegisterData* record = nullptr;
    for (int i = 0; anyOfThem && ZelStyleRegister::theRegister().getStyleData(i, record); ++i)
        if (record->objectClass() == anyOfThem || record->styleClass() == anyOfThem ||
            record->dictionaryClass() == anyOfThem)
            return record;
    return nullptr;
}

// The caller owns the returned object. A null db stands for the working database; the result is
// null if there is none or the class isn't registered.
ZelDict* ZelStyleHelper::openDictForClass(const XoRxClass* anyOfThem, XoDbDatabase* db) const {
    const ZelStyleRegisterData* const record = findRegisterData(anyOfThem);
    if (!db)
        db = xodbHostApplicationServices()->workingDatabase();
    if (!db || !record)
        return nullptr;
    std::unique_ptr<XoRxObject> made(record->dictionaryClass()->create());
    auto* styles = xoCast<ZelDict>(made.get());
    // Ownership is released only after the cast has succeeded. Otherwise made deletes the
    // unsuitable object, and a plain ZelDict takes its place.
    if (styles)
        made.release();
    else
        styles = new ZelDict;
    styles->set(record->getKey().c_str(), record->styleClass(), record->objectClass(), record->flag(), db);
    return styles;
}

bool ZelStyleHelper::isWBXStyleClass(const XoRxClass* styleClass) const {
    // Looked up by name at run time, so the result is false for every class as long as this one
    // isn't registered.
    const XoRxClass* const buildingSystems = xorxFindClass(L"VunDbDictRecord");
    return styleClass && buildingSystems && styleClass->isDerivedFrom(buildingSystems);
}

ErrorStatus ZelStyleHelper::getPLVContentLibraryDirectory(XoString& folder) const {
    return libraryFolder(L"VivAvuVeve80", L"SILocationRoot", folder);
}
ErrorStatus ZelStyleHelper::getWBXContentLibraryDirectory(XoString& folder) const {
    return libraryFolder(L"VunUiBldSrv80", L"SISystermLocationRoot", folder);
}

bool isStyledObjectBeingMade() {
    return ZelStyleHelper::theHelper().creatingObject() != nullptr;
}
