#include "util/objects/EntitySymbolNames.h"

#include "host/db/entities/Entity.h"
#include "host/rx/ResultBuffer.h"

namespace {

wchar_t* hostString(const std::wstring& name) {
    return name.empty() ? nullptr : xoutNewString(name.c_str());
}

}  // namespace

wchar_t* entityLayerName(const XoDbEntity* entity) {
    return entity ? hostString(entity->layer()) : nullptr;
}

wchar_t* entityLinetypeName(const XoDbEntity* entity) {
    return entity ? hostString(entity->linetype()) : nullptr;
}
