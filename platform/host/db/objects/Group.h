#pragma once

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

// A named set of entities, stored in the drawing's dictionary of groups. Each member lists the group among its
// persistent reactors, so that the groups of an entity can be found. A copy of a member has the same reactors but is
// not a member, so check the group's own list.
class XoDbGroup : public XoDbObject {
    XO_CLASS(XoDbGroup)

public:
    std::wstring name() const;  // its key in the dictionary of groups
    const std::wstring& description() const { return m_description; }
    bool isSelectable() const { return m_isSelectable; }
    bool isAnonymous() const;
    Volo::ErrorStatus setDescription(const wchar_t* description);
    Volo::ErrorStatus setSelectable(bool isSelectable);

    XoDbObjectIdArray members() const;  // members that are not erased, in order
    bool has(XoDbObjectId id) const;
    Volo::ErrorStatus append(XoDbObjectId id);  // AlreadyListed for a member
    Volo::ErrorStatus append(const XoDbObjectIdArray& ids);
    Volo::ErrorStatus remove(XoDbObjectId id);  // NotListed if it is not a member
    Volo::ErrorStatus clear();

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_members;
    std::wstring m_description;
    bool m_isSelectable = true;
};
