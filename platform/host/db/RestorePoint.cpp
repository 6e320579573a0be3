/*
 * Opens a part in the drawing's journal on construction and ends it on destruction; in between,
 * restore() can take that part back. The drawing is kept by number and looked up at each use, so a
 * restore point can outlive it and then does nothing.
 */
#include "host/db/RestorePoint.h"

#include "host/db/DatabaseParts.h"
#include "host/db/ObjectAccess.h"

XoDbRestorePoint::XoDbRestorePoint(XoDbDatabase& drawing, bool isNested)
    : m_drawing(drawing.number()), m_isNested(isNested), m_transactions(drawing.transactionManager()->depth()) {
    drawing.parts().journal.beginPart();
}

XoDbDatabase* XoDbRestorePoint::drawing() const {
    return xodbDrawingByNumber(m_drawing);
}

XoDbRestorePoint::~XoDbRestorePoint() {
    if (!drawing())
        return;
    XoDbTransactionManager& transactions = *drawing()->transactionManager();
    // Transactions from before the start keep running: with m_transactions 1 and a depth of 3, two
    // are ended.
    while (transactions.depth() > m_transactions)
        transactions.end();
    drawing()->parts().journal.endPart();
}

bool XoDbRestorePoint::hasChanges() const {
    return drawing() && !drawing()->parts().journal.changedInPart().isEmpty();
}

bool XoDbRestorePoint::hasEffect() const {
    return drawing() && drawing()->parts().journal.hasPartEffect();
}

void XoDbRestorePoint::restore() {
    if (!drawing())
        return;
    XoDbTransactionManager& transactions = *drawing()->transactionManager();
    while (transactions.depth() > m_transactions)
        transactions.abort();
    ChangeJournal& journal = drawing()->parts().journal;
    // A command around this one or an outer transaction can still hold objects open, so then only
    // those changed in this part are closed.
    for (const XoDbObjectId id : m_isNested || m_transactions > 0 ? journal.changedInPart() : drawing()->openObjects())
        if (XoDbObject* const object = XoDbObjectAccess::peekOwn(id))
            XoDbObjectAccess::closeSilently(*object);
    journal.takeBackPart(/*destroysNew=*/!m_isNested);  // The command around it may know pointers to them.
}
