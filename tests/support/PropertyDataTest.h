// A host session with helpers that create property data and return it as text.
#pragma once

#include "base/data/Access.h"
#include "base/properties/PathSets.h"
#include "base/properties/PropertySet.h"
#include "base/properties/ScheduleDataUtils.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/xref/ExternalReferences.h"
#include "system/text/Format.h"
#include "tests/support/AskingTest.h"

class PropertyDataTest : public AskingTest {
protected:
    using ErrorStatus = Volo::ErrorStatus;
    static constexpr XoDb::OpenMode kWrite = XoDb::OpenMode::ForWrite;
    template <class T>
    using Opened = XoDbOpened<T>;

    // Runs a step as a command, so that it is one undo step and is followed by the updates at a command's end.
    void inCommand(const std::function<void()>& step) {
        askWith([&] { return step(), 0; }, {});
    }

    // By default the definition has the integer "Number", which starts as 7.
    XoDbObjectId define(const wchar_t* name, const ZelRmCStringArray& classes, XoDbDatabase* db = nullptr,
                        const std::vector<ZelPropertyDef>& properties = {
                            {.name = L"Number", .type = ZelPropertyType::Integer, .defaultData = 7}}) {
        auto* const definition = new ZelDbPropertySetDef;
        definition->setAppliesTo(classes, false);
        for (const ZelPropertyDef& property : properties)
            EXPECT_EQ(definition->addProperty(property), ErrorStatus::Ok);
        XoDbObjectId id;
        EXPECT_EQ(ZelDbPropertySetDefDictionary(db ? db : database()).add(name, definition, &id), ErrorStatus::Ok);
        definition->close();
        return id;
    }
    XoDbObjectId definitionId(const wchar_t* name) { return ZelDbPropertySetDefDictionary(database()).idOf(name); }

    // Appends a new entity to a block, by default to the model space of the current drawing.
    XoDbObjectId add(XoDbEntity* entity, XoDbObjectId block = {}) {
        const Opened<XoDbBlockTableRecord> space(block.isNull() ? database()->modelSpaceId() : block, kWrite);
        entity->setDatabaseDefaults(space->database());
        XoDbObjectId id;
        EXPECT_EQ(space->append(entity, id), ErrorStatus::Ok);
        entity->close();
        return id;
    }
    XoDbObjectId newBlock(const wchar_t* name, XoDbDatabase* db = nullptr) {
        XoDbBlockTableRecord* block = nullptr;
        XoDbObjectId id;
        EXPECT_EQ(Zel::createBlock(name, db ? db : database(), block, id), ErrorStatus::Ok);
        block->close();
        return id;
    }
    static XoDbObjectIdArray entitiesIn(XoDbObjectId block) {
        XoDbObjectIdArray ids;
        Zel::blockEntityIds(block, ids);
        return ids;
    }
    XoDbObjectIdArray modelEntities() { return entitiesIn(database()->modelSpaceId()); }
    static XoDbObjectIdArray shownBy(XoDbObjectId reference) {
        return entitiesIn(Opened<XoDbBlockReference>(reference)->blockTableRecord());
    }

    // Saves a drawing that `fill` makes, and returns its path.
    std::wstring saveDrawing(const wchar_t* name, const std::function<void(XoDbDatabase&)>& fill) {
        XoDbDatabase drawing({.withoutDocument = true});
        fill(drawing);
        const std::wstring path = session().home() + L"/" + name;
        EXPECT_EQ(drawing.saveAs(path.c_str()), ErrorStatus::Ok);
        return path;
    }
    XoDbObjectId attachReference(const std::wstring& path, const wchar_t* at = L"0,0") {
        run(L"XATTACH " + path + L"\n" + at + L"\n");
        return modelEntities().back();
    }
    void saveAndReopen() {
        const std::wstring path = xoFormat(L"%s/reopened%d.dwg", session().home(), ++m_saves);
        ASSERT_EQ(database()->saveAs(path.c_str()), ErrorStatus::Ok);
        ASSERT_EQ(session().closeDocument(document()), ErrorStatus::Ok);
        ASSERT_TRUE(session().openDocument(path.c_str()));
    }

    static XoDbObjectId attach(const ZelObjectEntry& object, XoDbObjectId definition) {
        XoDbObjectId set;
        EXPECT_EQ(object.path.isEmpty() ? Zel::addPropertySet(*Opened<XoDbObject>(object.id, kWrite), definition, &set)
                                        : Zel::addPropertySet(object, definition, &set),
                  ErrorStatus::Ok);
        return set;
    }
    static ErrorStatus setValue(XoDbObjectId setId, const wchar_t* property, const ZelVariant& value) {
        const Opened<ZelDbPropertySet> set(setId, kWrite);
        const uint32_t id = Opened<ZelDbPropertySetDef>(set->definitionId())->property(property)->id;
        return set->setAt(id, value);
    }

    // The value that a tag would show for "Definition:Property"; "none" if there is none.
    static std::wstring valueOf(const ZelObjectEntry& object, const wchar_t* name) {
        return ZelScheduleDataUtils::formattedValue(object, *ZelPropertyName::parse(name)).value_or(L"none");
    }
    static std::wstring valueOf(XoDbObjectId object, const wchar_t* name) { return valueOf({object, {}}, name); }
    // The sets of an object with their levels, such as "Door@0 Door@1 Fire@1".
    static std::wstring setsOf(XoDbObjectId object, const XoDbObjectIdArray& path = {}) {
        ZelLocatedPropertySetMap located;
        ZelScheduleDataUtils::locatePropertySets(object, path, located);
        std::wstring text;
        for (const auto& [name, record] : located)
            for (const auto& found : record.sets)
                text += xoFormat(L"%s@%d ", name, found.level);
        return xoTrimmed(text);
    }

private:
    int m_saves = 0;
};
