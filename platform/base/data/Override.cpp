#include "base/data/Override.h"

#include <unordered_set>

#include "base/app/Decorators.h"
#include "host/db/filing/ObjectImage.h"

using Volo::ErrorStatus;

ZEL_CLASS_BODY(ZelOverride, XoRxObject, nullptr)

namespace {

std::unordered_set<const ZelOverride*> living;

// Stands for an override whose module is not loaded.
class StoredOverride : public ZelOverride {
public:
    StoredOverride(std::wstring className, XoDbObjectImage state)
        : m_className(std::move(className)), m_state(std::move(state)) {
        XoDbImageReader reader(m_state, XoDbDwgFiler::kCopyFiler);
        ZelOverride::fileIn(&reader);  // its number
    }

    const std::wstring& className() const { return m_className; }
    const XoDbObjectImage& state() const { return m_state; }

private:
    std::wstring m_className;
    XoDbObjectImage m_state;
};

// The classes of this library are always there when an entity is read, so their data needs no length. An empty name
// precedes that of any other class.
constexpr const wchar_t* kOwnApplication = L"ZelBase80";

void writeState(XoDbDwgFiler& filer, const XoDbObjectImage& state) {
    filer.writeCount(state.bytes.size());
    filer.writeBytes(state.bytes.data(), state.bytes.size());
    filer.writeCount(state.ids.size());
    for (size_t i = 0; i < state.ids.size(); ++i) {
        filer.writeInt8(static_cast<int8_t>(state.kind(i)));
        filer.writeId(state.kind(i), state.ids[i]);
    }
}

ErrorStatus readState(XoDbDwgFiler& filer, XoDbObjectImage& state) {
    size_t byteCount = 0, idCount = 0;
    filer.readCount(byteCount);
    state.bytes.resize(byteCount);
    filer.readBytes(state.bytes.data(), byteCount);
    filer.readCount(idCount);
    for (size_t i = 0; i < idCount && filer.status() == ErrorStatus::Ok; ++i) {
        int8_t kind = 0;
        XoDbObjectId id;
        filer.readInt8(kind);
        if (kind < 0 || kind > static_cast<int8_t>(XoDbReferenceKind::SoftPointer))
            filer.setStatus(ErrorStatus::DamagedDrawing);
        else
            filer.readId(static_cast<XoDbReferenceKind>(kind), id);
        state.kinds += static_cast<char>(kind);
        state.ids.append(id);
    }
    return filer.status();
}

std::unique_ptr<ZelOverride> newOverride(const std::wstring& className) {
    const XoRxClass* const record = xorxFindClass(className.c_str());
    const bool isOverride = record && record->isDerivedFrom(ZelOverride::desc());
    return std::unique_ptr<ZelOverride>(isOverride ? static_cast<ZelOverride*>(record->create()) : nullptr);
}

}  // namespace

ZelOverride::ZelOverride() {
    living.insert(this);
}
ZelOverride::ZelOverride(const ZelOverride& other) : XoRxObject(other), m_number(other.m_number) {
    living.insert(this);
}
ZelOverride::~ZelOverride() {
    living.erase(this);
}

bool ZelOverride::exist(const std::vector<XoRxClass*>& classes) {
    return std::ranges::any_of(
        living, [&](const ZelOverride* one) { return std::ranges::find(classes, one->isA()) != classes.end(); });
}

ErrorStatus ZelOverride::fileOut(XoDbDwgFiler* filer) const {
    return filer->writeInt32(m_number);
}
ErrorStatus ZelOverride::fileIn(XoDbDwgFiler* filer) {
    return filer->readInt32(m_number);
}
void ZelOverride::relations(ZelRelations&) const {}
void ZelOverride::transformWithSizes(const XoGeMatrix3d&) {}

ErrorStatus ZelOverride::write(XoDbDwgFiler& filer, const ZelOverride& one) {
    const auto* const stored = dynamic_cast<const StoredOverride*>(&one);
    if (!stored && std::wstring_view(one.isA()->appName()) == kOwnApplication) {
        filer.writeString(one.isA()->name());
        return one.fileOut(&filer);
    }
    XoDbObjectImage state;
    if (!stored) {
        XoDbImageWriter writer(state, filer.kind());
        if (const ErrorStatus status = one.fileOut(&writer); status != ErrorStatus::Ok)
            filer.setStatus(status);
    }
    filer.writeString(L"");
    filer.writeString(stored ? stored->className() : one.isA()->name());
    writeState(filer, stored ? stored->state() : state);
    return filer.status();
}

ErrorStatus ZelOverride::read(XoDbDwgFiler& filer, std::unique_ptr<ZelOverride>& made) {
    std::wstring className;
    filer.readString(className);
    if (!className.empty()) {
        made = newOverride(className);
        return made ? made->fileIn(&filer) : ErrorStatus::DamagedDrawing;  // its data cannot be skipped
    }
    XoDbObjectImage state;
    filer.readString(className);
    if (const ErrorStatus status = readState(filer, state); status != ErrorStatus::Ok)
        return status;
    made = newOverride(className);
    if (!made) {
        made = std::make_unique<StoredOverride>(std::move(className), std::move(state));
        return ErrorStatus::Ok;
    }
    XoDbImageReader reader(state, filer.kind());
    return made->fileIn(&reader);
}
