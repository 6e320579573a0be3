// The record of an edit in a view: another module of the family has turned the view so that the user can work in an
// elevation or a section, and keeps here what is needed to turn it back. A drawing has at most one, for as long as that
// edit runs.
#pragma once

#include <memory>

#include "base/data/DbObject.h"
#include "host/db/tables/ViewRecords.h"

class ZelDbEditInView : public ZelDbObject {
    XO_CLASS(ZelDbEditInView)

public:
    struct State {
        XoDbObjectId originalViewport{}, temporaryViewport{};  // viewport table records
        XoDbViewData view{};                                   // this and the UCS: as they were before the edit
        XoGeMatrix3d ucs{};
        XoDbObjectId layout{};
        bool isInReferenceEdit = false;  // REFCLOSE would then end it
    };

    ZelDbEditInView() = default;
    explicit ZelDbEditInView(const State& state) : m_state(state) {}
    const State& state() const { return m_state; }

    // Adds the record to the drawing; erasing it ends the edit. Returns AlreadyThere if the drawing has one.
    static Volo::ErrorStatus start(XoDbDatabase* db, const State& state, XoDbObjectId& id);
    static XoDbObjectId of(const XoDbDatabase* db);  // null without one

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    State m_state;
};
