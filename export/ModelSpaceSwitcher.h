#pragma once

#include <optional>

#include "host/ge/Matrix3d.h"

class XoDbDatabase;

// Puts the editor into model space and the world UCS for its lifetime. On a sheet without a viewport to enter, it
// changes nothing. Neither switch leaves an undo step or marks the drawing as modified.
class ZelModelSpaceSwitcher {
public:
    ZelModelSpaceSwitcher();
    ~ZelModelSpaceSwitcher();
    ZelModelSpaceSwitcher(const ZelModelSpaceSwitcher&) = delete;
    ZelModelSpaceSwitcher& operator=(const ZelModelSpaceSwitcher&) = delete;
    bool hasLeftSheet() const { return m_hasLeftSheet; }

private:
    XoDbDatabase* m_database;
    bool m_hasLeftSheet = false;
    std::optional<XoGeMatrix3d> m_savedUcs;
};
