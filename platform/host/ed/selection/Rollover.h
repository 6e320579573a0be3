// Highlights what is under the cursor while an object is asked for, as far as the selection filters let it.
#pragma once

#include "host/db/SubentityPath.h"

class XoEdInputWait;

class XoEdRollover {
public:
    explicit XoEdRollover(const XoEdInputWait& wait) : m_wait(wait) {}
    ~XoEdRollover() { highlight({}); }
    XoEdRollover(const XoEdRollover&) = delete;
    XoEdRollover& operator=(const XoEdRollover&) = delete;

    void update();  // after each cursor move
    // What is highlighted now; an empty path when nothing is. Of the innermost one that lives.
    static const XoDbFullSubentPath& current();

private:
    void highlight(const XoDbFullSubentPath& path);

    const XoEdInputWait& m_wait;
    XoDbFullSubentPath m_path;
};
