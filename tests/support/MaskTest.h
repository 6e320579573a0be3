// Masks and their definitions in a host session.
#pragma once

#include "base/blocks/MaskBlockDef.h"
#include "base/blocks/MaskBlockRef.h"
#include "base/data/Append.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/input/InputQueue.h"
#include "system/resources/Menu.h"
#include "system/ui/UiScript.h"
#include "tests/support/AskingTest.h"
#include "tests/support/ProfileText.h"

// Masks take two steps here: define() stores a profile under a name in the drawing's dictionary,
// and place() appends a reference to that definition to the current space.
class MaskTest : public AskingTest {
protected:
    using Token = XoEdInputToken;
    static constexpr const char* kSquare = "0,0 100,0 100,100 0,100";

    XoDbObjectId define(const wchar_t* name, const std::string& shape = kSquare) {
        auto definition = std::make_unique<ZelDbMaskBlockDef>();
        XoDbObjectId id;
        EXPECT_EQ(definition->setProfile(profileOf(shape)), Volo::ErrorStatus::Ok);
        EXPECT_EQ(ZelDbMaskBlockDefDictionary(database()).add(name, definition.get(), &id), Volo::ErrorStatus::Ok);
        // Once added, the object is no longer the test's to delete, only to close, so the
        // unique_ptr must let go of it first.
        definition.release()->close();
        return id;
    }

    XoDbObjectId place(XoDbObjectId definition, const XoGeMatrix3d& frame = {}, const XoGeScale3d& scale = {}) {
        auto mask = std::make_unique<ZelDbMaskBlockRef>();
        mask->initFromDatabase(database());
        mask->setDefinition(definition);
        mask->setCoordinateSystem(frame);
        mask->blockRefSetScale(scale);
        XoDbObjectId id;
        // The move hands the mask over, so everything has to be set on it before; the caller keeps
        // only the id.
        EXPECT_EQ(Zel::appendToCurrentSpace(std::move(mask), &id), Volo::ErrorStatus::Ok);
        return id;
    }

    XoDbObjectIdArray masks() const { return Zel::objectsOfClass(database(), ZelDbMaskBlockRef::desc()); }
    static std::string shapeOf(XoDbObjectId definition) {
        // The opened definition is a temporary that lasts until the whole expression ends, so the
        // profile stays readable while textOf() works.
        return textOf(*XoDbOpened<ZelDbMaskBlockDef>(definition)->profile());
    }
    static XoGeMatrix3d at(double x, double y) { return XoGeMatrix3d::translation({x, y, 0}); }

    // Selects the objects before the command, and then types.
    void runOn(const XoDbObjectIdArray& objects, std::wstring_view typed) {
        // run() goes on until all input is used up, so the selection has to be fed before it.
        session().feed(Token::select(objects));
        run(typed);
    }
    static void answer(const wchar_t* dialog, decltype(XoUiAnswer::fields) fields = {}, int32_t button = 1) {
        // Call this before the command that shows the dialog; an answer that no dialog takes makes
        // TearDown() fail.
        XoUiScript::instance().expect(dialog, L"", {.button = button, .fields = std::move(fields)});
    }

    // Returns text such as "First|(Greyed)|-|Last", or "none". Deletes the menu.
    static std::wstring itemsOf(CMenu* made) {
        // Owned from here on, so each way out deletes it. A null menu gives "none", an empty one
        // an empty text.
        const std::unique_ptr<CMenu> menu(made);
        std::wstring items = menu ? L"" : L"none";
        for (int i = 0; menu && i < menu->count(); ++i) {
            const std::wstring text = menu->stateAt(i) & kMenuSeparator ? L"-" : menu->textAt(i).c_str();
            // The bar goes before each item but the first. A separator that is greyed as well
            // would read "(-)".
            items += (i ? L"|" : L"") + (menu->stateAt(i) & kMenuGreyed ? L"(" + text + L")" : text);
        }
        return items;
    }
};
