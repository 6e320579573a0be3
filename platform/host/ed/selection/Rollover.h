// Highlights the object under the cursor while a prompt asks for objects. Selection filters can prevent or change this.
#pragma once

#include "host/db/SubentityPath.h"

class XoEdInputWait;

class XoEdRollover {
public:
    explicit XoEdRollover(const XoEdInputWait& wait) : m_wait(wait) {}
    ~XoEdRollover() { highlight({}); }
    XoEdRollover(const XoEdRollover&) = delete;
    XoEdRollover& operator=(const XoEdRollover&) = delete;

    void update();  // Call this after each move of the cursor.
    // Returns the path that the innermost prompt highlights now. It is empty if nothing is highlighted.
    static const XoDbFullSubentPath& current();

private:
    void highlight(const XoDbFullSubentPath& path);

    const XoEdInputWait& m_wait;
    XoDbFullSubentPath m_path;
};
