// An override is a difference between one entity and its style. Subclasses file their data after the base class's.
#pragma once

#include "base/relations/Relations.h"
#include "host/db/filing/DwgFiler.h"

class ZelOverride : public XoRxObject {
    XO_CLASS(ZelOverride)

public:
    ZelOverride();
    ~ZelOverride() override;
    ZelOverride(const ZelOverride& other);
    ZelOverride& operator=(const ZelOverride&) = default;

    int32_t number() const { return m_number; }  // unique in its entity and never reused

    virtual Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const;
    virtual Volo::ErrorStatus fileIn(XoDbDwgFiler* filer);
    virtual void relations(ZelRelations& out) const;  // appends the objects that the override refers to
    virtual void transformWithSizes(const XoGeMatrix3d& matrix);

    // These write and read an override together with its class. Without the module that defines the class, the entity
    // keeps the override's data and writes it back unchanged.
    static Volo::ErrorStatus write(XoDbDwgFiler& filer, const ZelOverride& one);
    static Volo::ErrorStatus read(XoDbDwgFiler& filer, std::unique_ptr<ZelOverride>& made);

    // Returns whether there are overrides of these classes, also on entities that are in no drawing.
    static bool exist(const std::vector<XoRxClass*>& classes);

private:
    friend class ZelDbEntity;
    int32_t m_number = 0;
};
