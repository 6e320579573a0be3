// What the tests of the style browser, the material commands and the display levels share.
#pragma once

#include "base/data/Append.h"
#include "base/data/Dictionaries.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/gs/ViewState.h"
#include "tests/support/HostTest.h"

class StylesTest : public HostTest {
protected:
    // Runs `change` as a command, so that U takes it back.
    void command(const std::function<void()>& change) {
        // The command is defined anew on each call, so it runs the change passed last.
        session().defineCommand(L"Change", 0, change);
        run(L"CHANGE\n");
    }
    // Adds the record, or a new entry of the dictionary if none is given, and closes it. Callers
    // go on with the returned id and have to open the object again to use it. A failed addition is
    // reported, but does not end the test.
    static XoDbObjectId addRecord(ZelDict dictionary, const wchar_t* name, ZelDbDictRecord* record = nullptr) {
        XoDbObjectId id;
        record = record ? record : dictionary.newEntry();
        EXPECT_EQ(dictionary.add(name, record, &id), Volo::ErrorStatus::Ok);
        record->close();
        return id;
    }
    XoDbObjectId append(std::unique_ptr<XoDbEntity> entity) {
        XoDbObjectId id;
        entity->setDatabaseDefaults(database());
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(entity), &id), Volo::ErrorStatus::Ok);
        return id;
    }
    // The first call in a drawing creates the layer, and later calls find it by name, so several
    // entities can share it.
    void moveToLockedLayer(XoDbObjectId entity) {
        XoDbObjectId id;
        const XoDbOpened<XoDbSymbolTable> layers(database()->tableId(XoDbTable::Layers), XoDb::OpenMode::ForWrite);
        if (layers->find(L"Locked", id) != Volo::ErrorStatus::Ok) {
            auto* layer = new XoDbLayerTableRecord;
            layer->setName(L"Locked");
            layer->setLocked(true);
            layers->add(layer, id);
            layer->close();
        }
        XoDbOpened<XoDbEntity>(entity, XoDb::OpenMode::ForWrite)->setLayerId(id);
    }
    void lookFrom(const XoGeVector3d& direction) {
        XoGsViewState view = XoGsViewState::current(database());
        view.direction = direction;
        view.height = 100;
        // A failed assertion leaves just this helper; the calling test goes on.
        ASSERT_EQ(view.store(), Volo::ErrorStatus::Ok);
    }
    bool said(std::wstring_view text) { return output().find(text) != std::wstring::npos; }
};
