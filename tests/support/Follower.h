// An entity that keeps one unit to the right of another entity, or of the start of a curve. Only one source file of a
// test program can include this header, because it defines the class record.
#pragma once

#include <stdexcept>

#include "base/entity/DbEntity.h"
#include "host/db/Opened.h"

class Follower : public ZelDbEntity {
    XO_CLASS(Follower)
public:
    void relations(ZelRelations& out) const override {
        ZelDbEntity::relations(out);
        out.append({m_host, ZelRelationKind::AnchorHost});
    }
    void follow(XoDbObjectId) override {
        ++follows;
        if (isFailing)
            throw std::runtime_error("lost");
        XoGePoint3d start;
        if (const XoDbOpened<ZelDbEntity> host(m_host); host)
            setLocation(host->location() + XoGeVector3d(1, 0, 0));
        else if (const XoDbOpened<XoDbCurve> curve(m_host); curve && curve->startPoint(start) == Volo::ErrorStatus::Ok)
            setLocation(start + XoGeVector3d(1, 0, 0));
    }
    void setHost(XoDbObjectId host) { assign(m_host, host); }
    static inline int follows = 0;
    static inline bool isFailing = false;

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override {
        ZelDbEntity::fileOut(filer);
        return filer->writeSoftPointerId(m_host);
    }
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override {
        ZelDbEntity::fileIn(filer);
        return filer->readSoftPointerId(m_host);
    }

private:
    XoDbObjectId m_host;
};
XO_CLASS_BODY_NAMED(Follower, L"Follower", L"ZelDbEntity", xorxMake<Follower>, 0, L"FOLLOWER", nullptr)
