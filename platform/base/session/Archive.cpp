/*
 * Keeps the set of types whose objects may be saved in an archive, which starts with ZelUiState.
 */
#include "base/session/Archive.h"

#include <set>
#include <typeindex>

#include "base/session/UiState.h"
#include "host/rx/LibraryRange.h"

// Being local to the function, the set exists as soon as another static initializer registers a
// type.
static std::set<std::type_index>& archivableTypes() {
    static std::set<std::type_index> types{typeid(ZelUiState)};
    return types;
}

// A type_index refers to type information inside the library that defines the type, so it must not
// outlast that library.
static const XoRxLeftoverCheck kForgetsTypes(nullptr, [](const XoRxLibraryRange& library) {
    return std::erase_if(archivableTypes(), [&](const std::type_index& type) { return library.contains(type.name()); });
});

void Zel::registerArchivable(const std::type_info& type, bool isArchivable) {
    if (isArchivable)
        archivableTypes().insert(type);
    else
        archivableTypes().erase(type);
}

bool Zel::isArchivable(const ZelArchivable& object) {
    // This looks up the dynamic type, so a class derived from a registered one must be registered
    // itself.
    return archivableTypes().contains(typeid(object));
}
