/*
 * Tests the register of style kinds and the helper that reports on styles, along with a table of
 * add commands. Register and helper are single objects that outlive a test, so whatever a test
 * adds to them has to be taken out again; the fixture does this for its own key only. Styles are
 * added to a real dictionary in the drawing, which is what makes the helper notify its listeners.
 */
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/CommandStack.h"
#include "system/com/Com.h"
#include "tests/support/HostTest.h"
#include "ui/styles/AddTable.h"
#include "ui/styles/StyleHelper.h"
#include "ui/styles/StyleRegister.h"

using Volo::ErrorStatus;

namespace {

constexpr const wchar_t* kKey = L"ZEL_TEST_STYLES";

// Uses layer key styles, whose dictionary can be a plain one.
class StyleRegistry : public HostTest {
protected:
    StyleRegistry() { add(kKey); }
    // Also removes the record after it was replaced by one in lower case, since removeStyle
    // ignores case. Other keys must be removed by the test that adds them.
    ~StyleRegistry() override { styles.removeStyle(kKey); }

    bool add(const wchar_t* key, XoRxClass* styleClass = xorxFindClass(L"ZelDbLayerKeyStyle")) {
        return styles.addStyle(L"Tests", key, xorxFindClass(L"ZelDbEntity"), styleClass, ZelDict::desc(), false, true);
    }
    std::vector<std::wstring> keys() const {
        std::vector<std::wstring> all;
        ZelStyleRegisterData* record = nullptr;
        // getStyleData returns false past the last record. The register can hold other styles, so
        // only the test's keys are kept, in the register's order. Both spellings are needed
        // because starts_with minds the case.
        for (int i = 0; styles.getStyleData(i, record); ++i)
            if (record->getKey().starts_with(L"ZEL_TEST") || record->getKey().starts_with(L"zel_test"))
                all.push_back(record->getKey());
        return all;
    }
    std::unique_ptr<ZelDict> dictionary() {
        return std::unique_ptr<ZelDict>(helper.openDictForClass(xorxFindClass(L"ZelDbLayerKeyStyle")));
    }
    XoDbObjectId addStyle(const wchar_t* name) {
        XoDbObjectId id;
        // The dictionary stays open until the end of the function, so its listeners hear of the
        // change only when the caller gets the id or shortly before.
        const auto dict = dictionary();
        ZelDbDictRecord* const style = dict->newEntry();
        EXPECT_EQ(dict->add(name, style, &id), ErrorStatus::Ok);
        style->close();
        return id;
    }

    ZelStyleRegister& styles = ZelStyleRegister::theRegister();
    ZelStyleHelper& helper = ZelStyleHelper::theHelper();
};

// Serves only as an object with a name, so the interface's methods are not implemented.
class Wrapper final : public XoComObject<IVoloBaseObject2> {
public:
    explicit Wrapper(const char* name) : name(name) {}
    HRESULT createObject(XoDbObjectId, const wchar_t*) override { return E_NOTIMPL; }
    HRESULT getObject(XoDbObject*&) override { return E_NOTIMPL; }
    HRESULT setObject(XoDbObject*) override { return E_NOTIMPL; }
    HRESULT modified(int32_t) override { return E_NOTIMPL; }
    const std::string name;
};

class DictionaryListener final : public IZelStyleDictReactor {
public:
    XoRxClass* styleClass() override { return xorxFindClass(L"ZelDbLayerKeyStyle"); }
    void dictionaryClosed(XoDbObjectId) override {}
    void dictionaryModified(const XoDbObject* dictionary) override {
        // A null dictionary means a general announcement and not a change of one dictionary, so
        // the two are counted apart. Counting comes before the throw, so a broken listener still
        // records the call.
        ++(dictionary ? changes : announcements);
        if (isBroken)
            throw std::runtime_error("broken");
    }
    int changes = 0, announcements = 0;
    bool isBroken = false;
};

}  // namespace

TEST_F(StyleRegistry, NewRecordReplacesOneWithSameKey) {
    const ZelStyleRegisterData* const first = helper.findRegisterData(xorxFindClass(L"ZelDbLayerKeyStyle"));
    ASSERT_TRUE(first);
    EXPECT_TRUE(add(L"ZEL_TEST_OTHERS"));
    // Differs from the first key only in case, so it replaces that record. The new one goes to the
    // end, which is why it comes second in the list below.
    EXPECT_TRUE(add(L"zel_test_styles"));
    EXPECT_FALSE(add(L""));
    EXPECT_FALSE(add(L"ZEL_TEST_OTHERS", XoDbObject::desc()));  // not a style class, so the record stays
    EXPECT_EQ(keys(), (std::vector<std::wstring>{L"ZEL_TEST_OTHERS", L"zel_test_styles"}));
    EXPECT_EQ(first->getKey(), kKey);  // callers can still use the old record
    // The fixture doesn't remove this key, so the test has to.
    styles.removeStyle(L"ZEL_test_OTHERS");
    EXPECT_EQ(keys(), std::vector<std::wstring>{L"zel_test_styles"});
}

TEST_F(StyleRegistry, OnlyStylesCanBeMarked) {
    const XoDbObjectId style = addStyle(L"One");
    // The root dictionary is an object of the drawing but not a style, so it is refused.
    EXPECT_FALSE(styles.markStyle(database()->rootDictionaryId()));
    EXPECT_TRUE(styles.markStyle(style));
    // The result tells whether the call changed anything, so repeating it returns false. The same
    // holds for the calls with true below.
    EXPECT_FALSE(styles.markStyle(style));
    EXPECT_FALSE(styles.isStyleUnmarked(style));
    EXPECT_TRUE(styles.markStyle(style, true));
    EXPECT_FALSE(styles.markStyle(style, true));
}

TEST_F(StyleRegistry, NotifiesReactorsOfObjectsBeingCreated) {
    class Listener : public ZelStyleHelperReactor {
    public:
        void creatingObjectChanged(IVoloBaseObject2* previous, IVoloBaseObject2* current) override {
            // The cast relies on the test passing nothing but Wrapper objects to the helper.
            for (const IVoloBaseObject2* object : {previous, current})
                story += object ? static_cast<const Wrapper*>(object)->name : "-";
        }
        std::string story;
    } listener;
    helper.addReactor(&listener);
    const XoComPtr<Wrapper> a(new Wrapper("a")), b(new Wrapper("b"));
    EXPECT_EQ(helper.setCreatingObject(a.get()), ErrorStatus::Ok);
    EXPECT_EQ(helper.setCreatingObject(b.get()), ErrorStatus::Ok);
    // The object a is still listed beneath b, so it can't be added twice.
    EXPECT_EQ(helper.setCreatingObject(a.get()), ErrorStatus::AlreadyListed);
    // Takes out an object that isn't the newest, so b stays the current one.
    EXPECT_EQ(helper.removeCreatingObject(a.get()), ErrorStatus::Ok);
    EXPECT_EQ(helper.creatingObject(), b.get());
    EXPECT_EQ(helper.removeCreatingObject(b.get()), ErrorStatus::Ok);
    EXPECT_EQ(helper.removeCreatingObject(b.get()), ErrorStatus::NotListed);
    // Read it in pairs of previous and current object: "-a", "ab", "ab" and "b-". These are the
    // four calls that succeed; the third pair comes from removing a while b is current.
    EXPECT_EQ(listener.story,
              "-aabab"
              "b-");
    // The listener is a local variable, so the helper must let go of it before the test ends.
    helper.removeReactor(&listener);
}

TEST_F(StyleRegistry, NotifiesListenersOfDictionaryChanges) {
    DictionaryListener early, listener, broken;
    EXPECT_EQ(helper.addReactor(&early), ErrorStatus::Ok);
    addStyle(L"One");
    EXPECT_EQ(early.changes, 0);  // there was no dictionary when the listener was added
    // The listener was accepted although it had no dictionary to watch, so it can be removed once,
    // and a second try finds nothing.
    EXPECT_EQ(helper.removeReactor(&early), ErrorStatus::Ok);
    EXPECT_EQ(helper.removeReactor(&early), ErrorStatus::NotListed);

    broken.isBroken = true;
    helper.addReactor(&listener);
    helper.addReactor(&broken);
    // The dictionary exists by now, so both listeners hear of this style. The one that throws is
    // dropped, and its exception must not keep the other from being told.
    addStyle(L"Two");
    addStyle(L"Three");
    EXPECT_EQ(listener.changes, 2);
    EXPECT_EQ(broken.changes, 1);  // then it was removed

    // While a command of this name runs, single changes are not passed on. notifyModified then
    // sends one announcement with a null dictionary, so changes stays at 2 and announcements
    // becomes 1.
    session().defineCommand(L"ZelInplaceEditSaveAll", XoEdCommandFlag::Modal, [&] {
        addStyle(L"Four");
        helper.dictReactorFor(listener.styleClass())->notifyModified();
    });
    run(L"ZELINPLACEEDITSAVEALL ");
    EXPECT_EQ(listener.changes, 2);
    EXPECT_EQ(listener.announcements, 1);

    run(L"CLOSEALL\n");  // the listener outlives the drawing
    EXPECT_EQ(helper.removeReactor(&listener), ErrorStatus::Ok);
}

TEST_F(StyleRegistry, AcceptsOnePluginOfEachKind) {
    class Library : public IZelDiStyleLibraryManager {
        ZelDictionaryDataProvider* dataProvider(const wchar_t*, const wchar_t*, bool) override { return nullptr; }
    } first, second;
    EXPECT_EQ(helper.setStyleLibraryManager(&first), ErrorStatus::Ok);
    // A manager that is set is not replaced; it has to be cleared with null first.
    EXPECT_EQ(helper.setStyleLibraryManager(&second), ErrorStatus::AlreadyThere);
    EXPECT_EQ(helper.styleLibraryManager(), &first);
    EXPECT_EQ(helper.setStyleLibraryManager(nullptr), ErrorStatus::Ok);
    EXPECT_EQ(helper.setStyleLibraryManager(&second), ErrorStatus::Ok);
    // Both managers are local variables, so none may stay set when the test ends.
    EXPECT_EQ(helper.setStyleLibraryManager(nullptr), ErrorStatus::Ok);
}

TEST(AddTable, RowsAreFoundByExactKey) {
    ASSERT_TRUE(ZelDiAddTable::find(L"ZEL_POLYGON_STYLES"));
    EXPECT_STREQ(ZelDiAddTable::find(L"ZEL_POLYGON_STYLES")->addCommand, L"_ZelPolygonAdd");
    // Unlike the register, this table minds the case of a key.
    EXPECT_FALSE(ZelDiAddTable::find(L"zel_polygon_styles"));
    EXPECT_FALSE(ZelDiAddTable::find(L"ZEL_STRUCTURALMEMBER_STYLES"));
    EXPECT_FALSE(ZelDiAddTable::find(L"ZEL_PIPESYSTEMDEFS:1"));
}
