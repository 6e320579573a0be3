/*
 * Builds multi-view blocks in three stages: block() makes a plain block with a line, define()
 * makes a definition that shows this block, and place() puts a reference to the definition into
 * the drawing. Each stage takes the id that the one before it returned. Tests can then change the
 * view direction or feed input to commands.
 */
#pragma once

#include "base/blocks/MvBlockDef.h"
#include "base/blocks/MvBlockRef.h"
#include "host/db/entities/Lines.h"
#include "host/gs/ViewState.h"
#include "tests/blocks/BlocksTest.h"

class MvBlocksTest : public BlocksTest {
protected:
    using Reference = XoDbOpened<ZelDbMvBlockRef>;

    // A block with a line from its origin to 3,0.
    XoDbObjectId block(const wchar_t* name) {
        XoDbBlockTableRecord* record = nullptr;
        XoDbObjectId id;
        EXPECT_EQ(Zel::createBlock(name, database(), record, id), Volo::ErrorStatus::Ok);
        // The new record arrives open and must be closed before addTo() opens it for writing.
        record->close();
        addTo(id, new XoDbLine({}, {3, 0, 0}));
        return id;
    }
    // Hands the entity over to the block and closes it. Callers go on with the id.
    static XoDbObjectId addTo(XoDbObjectId block, XoDbEntity* entity) {
        XoDbObjectId id;
        EXPECT_EQ(XoDbOpened<XoDbBlockTableRecord>(block, kWrite)->append(entity, id), Volo::ErrorStatus::Ok);
        entity->close();
        return id;
    }
    // A definition that shows the block from everywhere.
    XoDbObjectId define(const wchar_t* name, XoDbObjectId block) {
        auto* const definition = new ZelDbMvBlockDef;
        definition->setViewBlockSet(
            {Zel::mvBlockRepresentation(database(), ZelDbDispRepMvBlockRef::desc()), {{block}}});
        XoDbObjectId id;
        EXPECT_EQ(ZelDbMvBlockDefDictionary(database()).add(name, definition, &id), Volo::ErrorStatus::Ok);
        definition->close();
        return id;
    }
    XoDbObjectId place(XoDbObjectId definition, const XoGePoint3d& location = {}, double rotation = 0,
                       double scale = 1) {
        auto reference = std::make_unique<ZelDbMvBlockRef>();
        reference->setDefinition(definition);
        reference->setLocation(location);
        reference->setRotation(rotation);
        reference->blockRefSetScale(XoGeScale3d(scale, scale, scale));
        return add(std::move(reference));
    }
    void lookFrom(const XoGeVector3d& direction) {
        // Starting from the current view keeps its other settings.
        XoGsViewState view = XoGsViewState::current(database());
        view.direction = direction;
        view.store();
    }
    void feed(std::initializer_list<Token> tokens) {
        // All tokens are queued before anything runs, so commands find their whole input waiting.
        for (const Token& token : tokens)
            session().feed(token);
        run();
    }
};
