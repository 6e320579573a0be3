// Adds new entities to a drawing.
#pragma once

#include <memory>
#include <vector>

#include "base/data/Access.h"

class ZelAppEditorServices;

namespace Zel {

// Appends the entity to the current space of `db`, or of the working drawing if it is null, and closes it. On failure
// the entity is deleted and `id` is left unchanged.
Volo::ErrorStatus appendToCurrentSpace(std::unique_ptr<XoDbEntity> entity, XoDbObjectId* id = nullptr,
                                       XoDbDatabase* db = nullptr);

// During this scope, the editor keeps in place what follows the entities that are cut or converted. With several heirs,
// it also reports what follows only the first one afterwards.
class CutScope {
public:
    explicit CutScope(XoDbDatabase* drawing, bool hasSeveralHeirs = false);
    ~CutScope();
    CutScope(const CutScope&) = delete;
    CutScope& operator=(const CutScope&) = delete;

private:
    XoDbDatabase* m_drawing;
    bool (ZelAppEditorServices::*m_set)(XoDbDatabase*, bool);
    bool m_wasActive = false;
};

// Replaces an entity by what a command has made of it, as xodbReplaceByPieces does. What follows the entity stays where
// it is and follows the first of `heirs`. What cannot be anchored to that one is released.
Volo::ErrorStatus replaceByHeirs(XoDbObjectId entity, std::vector<std::unique_ptr<XoDbEntity>> heirs,
                                 XoDbObjectIdArray* ids = nullptr);
// Adds what was made of an entity. With `replaces`, it takes the place of that one, with its id. But an entity on a
// locked layer stays, and the new one is appended to the current space.
Volo::ErrorStatus addConverted(std::unique_ptr<XoDbEntity> made, XoDbObjectId source, bool replaces,
                               XoDbObjectId* id = nullptr);

}  // namespace Zel
