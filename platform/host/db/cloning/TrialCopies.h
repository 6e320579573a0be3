// Copies records into an empty drawing, to see what they will become in the one for which they are meant. That one can
// have another unit.
#pragma once

#include <functional>
#include <memory>

#include "host/db/cloning/CloneEngine.h"

class XoDbTrialCopies {
public:
    // Changes new copies as the real ones will be changed.
    using Finish = std::function<void(const XoDbIdMapping& copies)>;
    using Rename = decltype(XoDbCloneRequest::rename);

    // `rename` names the records that the copies need.
    XoDbTrialCopies(XoDbDatabase& source, Rename rename, Finish finish);
    ~XoDbTrialCopies();
    const XoDbObject* copyOf(const XoDbObject& record);  // null if it can't be copied

private:
    XoDbDatabase& m_source;
    Rename m_rename;
    Finish m_finish;
    std::unique_ptr<XoDbDatabase> m_drawing;  // made for the first copy
    XoDbIdMapping m_records;                  // those that were copied already
};
