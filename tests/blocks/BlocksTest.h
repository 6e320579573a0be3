// A fixture for tests that work on anchors and multi-view blocks by typing commands.
#pragma once

#include "app/CoreServices.h"
#include "base/data/Append.h"
#include "base/entity/AnchorableEntity.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/input/InputQueue.h"
#include "system/text/Format.h"
#include "tests/support/AskingTest.h"
#include "ui/cmd/CommandGroupManager.h"

class BlocksTest : public AskingTest {
protected:
    using Token = XoEdInputToken;
    using Anchorable = XoDbOpened<ZelDbAnchorableEntity>;
    static constexpr XoDb::OpenMode kWrite = XoDb::OpenMode::ForWrite;

    // Takes ownership of the entity and passes it on to the current space. The drawing's defaults
    // are set first, while the entity is still in the caller's hands.
    XoDbObjectId add(std::unique_ptr<XoDbEntity> entity) {
        XoDbObjectId id;
        entity->setDatabaseDefaults(database());
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(entity), &id), Volo::ErrorStatus::Ok);
        return id;
    }
    // Collects the ids afresh on each call. Tests rely on the order of creation: front() is the
    // oldest entity and back() the newest.
    XoDbObjectIdArray entities() const {
        XoDbObjectIdArray ids;
        Zel::blockEntityIds(currentSpaceId(database()), ids);
        return ids;
    }
    // Runs a command that makes one entity, and returns it.
    XoDbObjectId draw(std::wstring_view typed) {
        run(typed);
        // If the command made nothing, this is the entity that was last before it, so a wrong
        // command shows up only in later checks.
        return entities().back();
    }
    // Runs a command on the objects as the pickfirst set.
    void runOn(const XoDbObjectIdArray& ids, std::wstring_view typed) {
        // The selection has to be queued before the command's text, or the command would start
        // without it.
        session().feed(Token::select(ids));
        run(typed);
    }
    XoDbObjectId addLayer(const wchar_t* name, bool isLocked = false) {
        XoDbObjectId id = xodbFindRecord(*database(), XoDbTable::Layers, name);
        // A layer that exists is returned as it is, and isLocked has no effect on it.
        if (!id.isNull())
            return id;
        auto* const layer = new XoDbLayerTableRecord;
        layer->setName(name);
        layer->setLocked(isLocked);
        EXPECT_EQ(XoDbOpened<XoDbSymbolTable>(database()->tableId(XoDbTable::Layers), kWrite)->add(layer, id),
                  Volo::ErrorStatus::Ok);
        layer->close();
        return id;
    }
    void lockLayerOf(XoDbObjectId id) {
        ASSERT_EQ(XoDbOpened<XoDbEntity>(id, kWrite)->setLayerId(addLayer(L"Locked", true)), Volo::ErrorStatus::Ok);
    }
    // Ids from before the call belong to the closed document. Fetch new ones with entities()
    // afterwards.
    void saveAndReopen() {
        const std::wstring path = session().home() + L"/saved.dwg";
        ASSERT_EQ(database()->saveAs(path.c_str()), Volo::ErrorStatus::Ok);
        ASSERT_EQ(session().closeDocument(document()), Volo::ErrorStatus::Ok);
        ASSERT_TRUE(session().openDocument(path.c_str()));
    }

    // The space at the end enters the point, so that calls can be strung together. The z
    // coordinate is dropped.
    static std::wstring typed(const XoGePoint3d& point) { return xoFormat(L"%.10f,%.10f ", point.x, point.y); }
    static testing::AssertionResult isNear(const XoGePoint3d& actual, const XoGePoint3d& expected) {
        return testing::AssertionResult(actual.distanceTo(expected) < 1e-5)
               << "it is at " << actual.x << "," << actual.y << "," << actual.z;
    }
    static testing::AssertionResult isAt(XoDbObjectId id, const XoGePoint3d& expected) {
        const Anchorable entity(id);
        return entity ? isNear(entity->location(), expected) : testing::AssertionFailure() << "it is erased";
    }
    // Checks the output since the last call.
    testing::AssertionResult printed(std::wstring_view part) {
        // This takes the text away. To look for two messages of one run, keep the result of
        // output() instead.
        const std::wstring text = output();
        return testing::AssertionResult(text.find(part) != std::wstring::npos) << xoToUtf8(text);
    }
    static bool menuOffers(const XoDbObjectIdArray& ids, std::wstring_view item) {
        const std::unique_ptr<CMenu> menu(zelCommandGroupManager()->buildPopUpMenu(Zel::commonClass(ids), ids));
        // Without a menu the loop does not start, and the answer is no.
        for (int i = 0; menu && i < menu->count(); ++i)
            if (menu->textAt(i) == item)
                return true;
        return false;
    }
};
