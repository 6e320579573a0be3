#pragma once

#include "host/db/Object.h"
#include "host/rx/ResultBuffer.h"

// Keeps a chain of typed values, of any codes. Ids are filed by code: 330 soft pointer, 340 hard pointer, 350 soft
// owner, 360 hard owner; handles in 1005 and 320 are text.
class XoDbXrecord : public XoDbObject {
    XO_CLASS(XoDbXrecord)

public:
    resbuf* chain() const;  // a new one, freed by xoutRelRb; null when empty
    const resbuf* peek() const { return m_chain.get(); }
    Volo::ErrorStatus setChain(const resbuf* chain);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    XoResbufPtr m_chain;
};

// A chain in a filer, with its length.
Volo::ErrorStatus xodbFileChain(XoDbDwgFiler& filer, const resbuf* chain);
Volo::ErrorStatus xodbReadChain(XoDbDwgFiler& filer, XoResbufPtr& chain);
