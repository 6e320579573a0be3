// Copies the product's styles and definitions when parts of a drawing are copied into another one. The objects are
// registered here before the source drawing is written. They are copied under the same names, together with everything
// that they need.
//
//   context->reset();
//   context->prepare(styles, ZelDbStyle::desc(), 0, false);
//   source->wblock(copy, {}, {});
//   target->insert(transform, copy);      // records that exist in the target are kept, or replaced if the flag is set
//   context->reset();
#pragma once

#include "host/db/cloning/CloneTracker.h"
#include "host/rx/Class.h"

class ZelCopyContext : public XoDbCloneTracker {
public:
    ZelCopyContext() { xodbSetCloneTracker(this); }
    ~ZelCopyContext() override;
    ZelCopyContext(const ZelCopyContext&) = delete;
    ZelCopyContext& operator=(const ZelCopyContext&) = delete;

    void reset();
    // Both register objects to be copied.
    void prepare(const XoDbObjectIdArray& ids, const XoRxClass* objectClass, uint32_t mode, bool cloneFlag);
    void add(const XoDbObjectIdArray& ids);

    bool flag() const { return m_flag; }
    void setFlag(bool flag) { m_flag = flag; }

    void roots(XoDbDatabase* database, XoDbObjectIdArray& ids) override;
    void addNeeded(XoDbObjectIdArray& entities) override;
    bool createStandard(const XoDbObject& record, XoDbDatabase& target) override;
    Pairs blocksShownAlike(const XoDbObject& record, const XoDbObject& present) override;
    bool replaceExisting() override { return m_flag; }
    bool keepsBoth(const XoDbObject& record) override;
    std::unique_ptr<XoDbObject> scaledCopy(const XoDbObject& record, double factor) override;

private:
    XoDbObjectIdArray m_ids;
    bool m_flag = false;
};
