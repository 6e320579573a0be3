#pragma once

#include "host/db/Object.h"
#include "host/db/OpenObject.h"

// A named set of entities, an entry of the drawing's dictionary of groups. A member has the group among its persistent
// reactors, through which groups are found; a copy of a member keeps that mark and is no member.
class XoDbGroup : public XoDbObject {
    XO_CLASS(XoDbGroup)

public:
    std::wstring name() const;  // its key; empty outside the dictionary
    const std::wstring& description() const { return m_description; }
    bool isSelectable() const { return m_isSelectable; }
    bool isAnonymous() const;
    Volo::ErrorStatus setDescription(const wchar_t* description);
    Volo::ErrorStatus setSelectable(bool isSelectable);
    Volo::ErrorStatus setAnonymous();  // gives it the next free "*G<n>"

    XoDbObjectIdArray members() const;  // live ones, in order
    bool has(XoDbObjectId id) const;
    Volo::ErrorStatus append(XoDbObjectId id);  // AlreadyListed
    Volo::ErrorStatus append(const XoDbObjectIdArray& ids);
    Volo::ErrorStatus remove(XoDbObjectId id);  // NotListed
    Volo::ErrorStatus clear();

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoDbObjectIdArray m_members;
    std::wstring m_description;
    bool m_isSelectable = true;
};
