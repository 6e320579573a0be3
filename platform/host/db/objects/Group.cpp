/*
 * Keeps an ordered list of member ids together with the matching reactor on each member. Appending
 * and removing change both sides, while reading filters out erased members without dropping them
 * from the stored list, so a member whose erasure is undone shows up again in its old position.
 * The name isn't stored in the group but looked up in the owning dictionary.
 */
#include "host/db/objects/Group.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"
#include "host/db/objects/Dictionary.h"

using Volo::ErrorStatus;

XO_HOST_CLASS_BODY(XoDbGroup, XoDbObject, &xorxMake<XoDbGroup>, L"GROUP")

std::wstring XoDbGroup::name() const {
    const auto* groups = XoDbObjectAccess::peek<XoDbDictionary>(ownerId());
    return groups ? groups->nameOf(id()) : std::wstring();
}

bool XoDbGroup::isAnonymous() const {
    return name().starts_with(L'*');
}

ErrorStatus XoDbGroup::setDescription(const wchar_t* description) {
    return assign(m_description, description ? description : L"");
}
ErrorStatus XoDbGroup::setSelectable(bool isSelectable) {
    return assign(m_isSelectable, isSelectable);
}

XoDbObjectIdArray XoDbGroup::members() const {
    XoDbObjectIdArray live;
    for (const XoDbObjectId id : m_members)
        if (!id.isErased())
            live.push_back(id);
    return live;
}

bool XoDbGroup::has(XoDbObjectId id) const {
    return m_members.contains(id) && !id.isErased();
}

ErrorStatus XoDbGroup::append(XoDbObjectId id) {
    if (has(id))
        return ErrorStatus::AlreadyListed;
    // The group is checked before the member is touched, and the id is listed only after the
    // reactor was added. A failure at either step therefore leaves no half-made link.
    if (const auto status = assertWritable(); status != ErrorStatus::Ok)
        return status;
    const XoDbWriteAccess<XoDbObject> member(id);
    const auto status = member ? member->addPersistentReactor(this->id()) : member.status();
    if (status == ErrorStatus::Ok)
        m_members.append(id);
    return status;
}

ErrorStatus XoDbGroup::append(const XoDbObjectIdArray& ids) {
    // Ids that are already listed are passed over. Another failure ends the loop, and the ids
    // appended until then remain members.
    for (const XoDbObjectId id : ids)
        if (const auto status = append(id); status != ErrorStatus::Ok && status != ErrorStatus::AlreadyListed)
            return status;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbGroup::remove(XoDbObjectId id) {
    // Looks at the stored list instead of calling has, so that an erased member can be removed
    // too.
    if (!m_members.contains(id))
        return ErrorStatus::NotListed;
    const auto status = assertWritable();
    if (status != ErrorStatus::Ok)
        return status;
    m_members.remove(id);
    // A member that can't be opened is still taken off the list, and the result is Ok.
    if (const XoDbWriteAccess<XoDbObject> member(id); member)
        member->removePersistentReactor(this->id());
    return ErrorStatus::Ok;
}

ErrorStatus XoDbGroup::clear() {
    // Loops over a copy, because remove shortens m_members.
    const XoDbObjectIdArray all = m_members;
    for (const XoDbObjectId id : all)
        if (const auto status = remove(id); status != ErrorStatus::Ok)
            return status;
    return ErrorStatus::Ok;
}

ErrorStatus XoDbGroup::fileOut(XoDbDwgFiler* filer) const {
    XoDbObject::fileOut(filer);
    filer->writeString(m_description);
    filer->writeBool(m_isSelectable);
    return filer->writeIds(XoDbReferenceKind::SoftPointer, m_members);
}
ErrorStatus XoDbGroup::fileIn(XoDbDwgFiler* filer) {
    XoDbObject::fileIn(filer);
    filer->readString(m_description);
    filer->readBool(m_isSelectable);
    return filer->readIds(XoDbReferenceKind::SoftPointer, m_members);
}
