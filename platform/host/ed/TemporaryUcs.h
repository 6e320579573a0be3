// A UCS that a grip or a prompt sets only while it waits for the user. Input that isn't meant for it, such as a value
// in the properties palette, still counts from the UCS that the user has set.
#pragma once

#include <optional>

#include "host/ge/Matrix3d.h"

class XoDbDatabase;

// Declares for its lifetime that the UCS of the current drawing is temporary.
class XoEdTemporaryUcs {
public:
    explicit XoEdTemporaryUcs(const XoGeMatrix3d& ofUser);
    ~XoEdTemporaryUcs();
    XoEdTemporaryUcs(const XoEdTemporaryUcs&) = delete;
    XoEdTemporaryUcs& operator=(const XoEdTemporaryUcs&) = delete;

private:
    friend class XoEdUcsOfUser;
    const XoDbDatabase* m_drawing;
    XoGeMatrix3d m_ofUser;
};

// For the length of a scope, makes the UCS current that the user has set. Undo doesn't notice it.
class XoEdUcsOfUser {
public:
    XoEdUcsOfUser();
    ~XoEdUcsOfUser();
    XoEdUcsOfUser(const XoEdUcsOfUser&) = delete;
    XoEdUcsOfUser& operator=(const XoEdUcsOfUser&) = delete;

private:
    std::optional<XoGeMatrix3d> m_temporary;  // none if there is no other one than the user's
};
