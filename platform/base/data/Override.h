// An override is a difference between one entity and its style. Subclasses file their data after the base class's.
#pragma once

#include "base/relations/Relations.h"
#include "host/db/filing/DwgFiler.h"

class ZelOverride : public XoRxObject {
    XO_CLASS(ZelOverride)

public:
    int32_t number() const { return m_number; }  // unique in its entity and never reused

    virtual Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const;
    virtual Volo::ErrorStatus fileIn(XoDbDwgFiler* filer);
    virtual void relations(ZelRelations& out) const;  // appends the objects that the override refers to
    virtual void transformWithSizes(const XoGeMatrix3d& matrix);

private:
    friend class ZelDbEntity;
    int32_t m_number = 0;
};
