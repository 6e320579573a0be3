// Brings the product's styles and definitions along when parts of a drawing are copied into another one. Objects are
// named here before the drawing is written; they enter the copy under the same names, with all that they need.
//
//   context->reset();
//   context->prepare(styles, ZelDbStyle::desc(), 0, false);
//   source->wblock(copy, {}, {});
//   target->insert(transform, copy);      // a taken name keeps what is there, unless the flag is set now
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
    // The last three arguments have no effect here: callers pass what they know of the objects.
    void prepare(const XoDbObjectIdArray& ids, const XoRxClass* objectClass, uint32_t mode, bool cloneFlag);
    void announce(const XoDbObjectIdArray& ids, XoDbObjectId dictionary, bool = true, bool = true);

    bool flag() const { return m_flag; }
    void setFlag(bool flag) { m_flag = flag; }

    void roots(XoDbDatabase* database, XoDbObjectIdArray& ids) override;
    bool replaceExisting() override { return m_flag; }

private:
    XoDbObjectIdArray m_ids;
    bool m_flag = false;
};
