// Copies objects from one drawing to another: entities to its model space, styles and definitions to its dictionaries,
// together with everything they refer to. Each drawing is locked while it is read or changed.
//
// Existing objects with the same name are kept. Only in mode 1, block definitions and materials that the copied styles
// use can replace existing ones.
#pragma once

#include <map>

#include "host/db/ObjectId.h"
#include "host/rx/ErrorStatus.h"

namespace Zelu {

// Ids, grouped by the owner of their copies: the target's block table or its dictionary of materials.
using IdsByOwner = std::map<XoDbObjectId, XoDbObjectIdArray>;

// `objectClass` and `cloneFlag` are passed to the product's copy context, and `contextFlag` is set there while the
// source is written. Returns LockFailed if the source can't be locked. Failures are printed.
Volo::ErrorStatus copyObjectsToDatabase(XoDbDatabase* source, const XoDbObjectIdArray& ids,
                                        const XoRxClass* objectClass, uint32_t mode, XoDbDatabase* target,
                                        bool allowOverwrite, bool contextFlag, bool cloneFlag);

// Finds the blocks and materials to which the objects refer, directly or indirectly. Returns InvalidInput if `target`
// is null.
Volo::ErrorStatus collectBlocksAndMaterials(XoDbDatabase* target, const XoDbObjectIdArray& ids, IdsByOwner& found);

}  // namespace Zelu

// Does the same for several copies with the same options. Prints only the status of a refused insertion, and makes the
// target's document current while inserting.
class ZelObjectCopier {
public:
    // Returns InvalidInput if a drawing or the class is null, and NotApplicable if `ids` is empty.
    Volo::ErrorStatus copyObjects(XoDbDatabase* source, XoDbDatabase* target, const XoDbObjectIdArray& ids,
                                  const XoRxClass* objectClass, bool cloneFlag);

    bool useTransactions() const { return m_useTransactions; }  // undoes a failed insertion
    void setUseTransactions(bool use) { m_useTransactions = use; }
    bool allowOverwrite() const { return m_allowOverwrite; }
    void setAllowOverwrite(bool allow) { m_allowOverwrite = allow; }
    bool contextFlag() const {
        return m_contextFlag;
    }  // if off, dependent objects are not updated during the insertion
    void setContextFlag(bool flag) { m_contextFlag = flag; }
    uint32_t mode() const { return m_mode; }
    void setMode(uint32_t mode) { m_mode = mode; }

private:
    Volo::ErrorStatus insert(XoDbDatabase* target, XoDbDatabase* written) const;

    bool m_useTransactions = false, m_allowOverwrite = true, m_contextFlag = true;
    uint32_t m_mode = 1;
};
