#pragma once

#include "host/db/Object.h"
#include "host/rx/ResultBuffer.h"

// Stores a chain of values with any group codes. The code of an id determines the kind of reference: 330 soft pointer,
// 340 hard pointer, 350 soft owner, 360 hard owner. Handles (codes 320 and 1005) are stored as text.
class XoDbXrecord : public XoDbObject {
    XO_CLASS(XoDbXrecord)

public:
    resbuf* chain() const;  // a copy, which the caller frees with xoutRelRb; null if empty
    const resbuf* peek() const { return m_chain.get(); }
    Volo::ErrorStatus setChain(const resbuf* chain);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoResbufPtr m_chain;
};

// Write and read a chain of values.
Volo::ErrorStatus xodbFileChain(XoDbDwgFiler& filer, const resbuf* chain);
Volo::ErrorStatus xodbReadChain(XoDbDwgFiler& filer, XoResbufPtr& chain);
