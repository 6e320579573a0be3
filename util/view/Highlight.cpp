/*
 * Both ends of the scope open the entity anew, and an entity that can't be opened then is skipped.
 */
#include "util/view/Highlight.h"

#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"

ZelHighlight::ZelHighlight(XoDbObjectId entity) : m_entity(entity) {
    if (const XoDbOpened<XoDbEntity> opened(m_entity); opened)
        opened->highlight();
}
ZelHighlight::~ZelHighlight() {
    if (const XoDbOpened<XoDbEntity> opened(m_entity); opened)
        opened->unhighlight();
}
