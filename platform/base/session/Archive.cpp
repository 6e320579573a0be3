#include "base/session/Archive.h"

#include <set>
#include <typeindex>

#include "base/session/UiState.h"

static std::set<std::type_index>& archivableTypes() {
    static std::set<std::type_index> types{typeid(ZelUiState)};
    return types;
}

void Zel::registerArchivable(const std::type_info& type, bool isArchivable) {
    if (isArchivable)
        archivableTypes().insert(type);
    else
        archivableTypes().erase(type);
}

bool Zel::isArchivable(const ZelArchivable& object) {
    return archivableTypes().contains(typeid(object));
}
