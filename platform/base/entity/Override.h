// What one object of the product has otherwise than its style. Subclasses file their data after their parent's.
#pragma once

#include "base/relations/Relations.h"
#include "host/db/filing/DwgFiler.h"

class ZelOverride : public XoRxObject {
    XO_CLASS(ZelOverride)

public:
    int32_t number() const { return m_number; }  // never given twice in one object

    virtual Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const;
    virtual Volo::ErrorStatus fileIn(XoDbDwgFiler* filer);
    virtual void relations(ZelRelations& out) const;  // appended
    virtual void transformWithSizes(const XoGeMatrix3d& matrix);

private:
    friend class ZelDbEntity;
    int32_t m_number = 0;
};
