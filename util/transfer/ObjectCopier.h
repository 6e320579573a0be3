// Copies objects of one drawing into another: entities into its model space, styles and definitions under their names
// into its dictionaries, all with whatever they need. Both drawings are locked while they are worked on.
//
// A name that is taken in the target keeps what is there. In mode 1 the block definitions and materials that the copied
// styles use can take the place of those of the same name.
#pragma once

#include <map>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zelu {

// Ids by the owner that their copies get: the target's block table or its dictionary of materials.
using IdsByOwner = std::map<XoDbObjectId, XoDbObjectIdArray>;

// `objectClass` and `cloneFlag` are handed to the product's copy context; `contextFlag` is set there while the source
// is written. LockFailed when the source can't be locked; failures are printed.
Volo::ErrorStatus copyObjectsToDatabase(XoDbDatabase* source, const XoDbObjectIdArray& ids,
                                        const XoRxClass* objectClass, uint32_t mode, XoDbDatabase* target,
                                        bool allowOverwrite, bool contextFlag, bool cloneFlag);

// The blocks and materials that can be reached from the objects, each once. InvalidInput without a target.
Volo::ErrorStatus collectBlocksAndMaterials(XoDbDatabase* target, const XoDbObjectIdArray& ids, IdsByOwner& found);

}  // namespace Zelu

// The same with its choices kept, for several copies. It prints nothing, and makes the target's document the current
// one while it inserts.
class ZelObjectCopier {
public:
    // InvalidInput without a drawing or a class, NotApplicable without ids.
    Volo::ErrorStatus copyObjects(XoDbDatabase* source, XoDbDatabase* target, const XoDbObjectIdArray& ids,
                                  const XoRxClass* objectClass, bool cloneFlag);

    bool useTransactions() const { return m_useTransactions; }  // a failed insert is taken back
    void setUseTransactions(bool use) { m_useTransactions = use; }
    bool allowOverwrite() const { return m_allowOverwrite; }
    void setAllowOverwrite(bool allow) { m_allowOverwrite = allow; }
    bool contextFlag() const { return m_contextFlag; }  // off: nobody follows what arrives
    void setContextFlag(bool flag) { m_contextFlag = flag; }
    uint32_t mode() const { return m_mode; }
    void setMode(uint32_t mode) { m_mode = mode; }

private:
    Volo::ErrorStatus insert(XoDbDatabase* target, XoDbDatabase* written) const;

    bool m_useTransactions = false, m_allowOverwrite = true, m_contextFlag = true;
    uint32_t m_mode = 1;
};
