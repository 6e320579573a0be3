#include "base/anchors/TagAnchor.h"

#include "base/properties/Tags.h"
#include "system/text/Format.h"

using Volo::ErrorStatus;

ZEL_DB_CLASS_BODY(ZelDbTagAnchor, ZelDbPathAnchor, nullptr, nullptr)
ZEL_DB_CLASS_BODY(ZelDbFreeTagAnchor, ZelDbTagAnchor, xorxMake<ZelDbFreeTagAnchor>, L"ZEL_FREE_TAG_ANCHOR")
ZEL_DB_CLASS_BODY(ZelDbConstrainedTagAnchor, ZelDbTagAnchor, xorxMake<ZelDbConstrainedTagAnchor>,
                  L"ZEL_CONSTRAINED_TAG_ANCHOR")

ErrorStatus ZelDbTagAnchor::place(ZelDbAnchorableEntity& entity) {
    return Zel::refillTagTexts(entity, taggedObject());
}

void ZelDbTagAnchor::relations(ZelRelations& out) const {
    ZelDbPathAnchor::relations(out);
    out.append({hostId(), ZelRelationKind::TaggedObject});
}

ZelRmCString ZelDbFreeTagAnchor::describe() const {
    return xoFormat(L"%s, as a free tag", hostText());
}

ZelRmCString ZelDbConstrainedTagAnchor::describe() const {
    return xoFormat(L"%s, as a constrained tag", hostText());
}

ErrorStatus ZelDbConstrainedTagAnchor::place(ZelDbAnchorableEntity& entity) {
    const ErrorStatus status = carry(entity, m_hasFixedRotation ? Motion::LocationOnly : Motion::Whole);
    return status == ErrorStatus::Ok ? ZelDbTagAnchor::place(entity) : status;
}

ErrorStatus ZelDbConstrainedTagAnchor::fileOut(XoDbDwgFiler* filer) const {
    ZelDbTagAnchor::fileOut(filer);
    ZelClassVersion::write(filer, 1);
    return filer->writeBool(m_hasFixedRotation);
}

ErrorStatus ZelDbConstrainedTagAnchor::fileIn(XoDbDwgFiler* filer) {
    int16_t version = 0;
    ErrorStatus status = ZelDbTagAnchor::fileIn(filer);
    if (status == ErrorStatus::Ok)
        status = ZelClassVersion::read(filer, version, 1);
    return status == ErrorStatus::Ok ? filer->readBool(m_hasFixedRotation) : status;
}
