#include "host/db/RestorePoint.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"

XoDbRestorePoint::XoDbRestorePoint(XoDbDatabase& drawing, bool isNested)
    : m_drawing(drawing), m_isNested(isNested), m_transactions(drawing.transactionManager()->depth()) {
    m_drawing.parts().journal.beginPart();
}

XoDbRestorePoint::~XoDbRestorePoint() {
    XoDbTransactionManager& transactions = *m_drawing.transactionManager();
    while (transactions.depth() > m_transactions)
        transactions.end();
    m_drawing.parts().journal.endPart();
}

void XoDbRestorePoint::restore() {
    XoDbTransactionManager& transactions = *m_drawing.transactionManager();
    while (transactions.depth() > m_transactions)
        transactions.abort();
    ChangeJournal& journal = m_drawing.parts().journal;
    for (const XoDbObjectId id : m_isNested || m_transactions > 0 ? journal.changedInPart() : m_drawing.openObjects())
        if (XoDbObject* const object = XoDbObjectAccess::peekOwn(id))
            XoDbObjectAccess::closeSilently(*object);
    journal.takeBackPart();
}
