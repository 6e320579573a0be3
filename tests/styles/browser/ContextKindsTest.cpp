// The contexts of the structural and building-systems modules, which this file plays.
#include "base/entity/DbEntity.h"
#include "base/entity/StyleExtensions.h"
#include "host/ed/input/GetInput.h"
#include "tests/styles/browser/BrowserTest.h"
#include "ui/styles/StyleRegister.h"
#include "util/selection/Pickfirst.h"

class VunDbDuct : public ZelDbEntity {
    XO_CLASS(VunDbDuct)
public:
    XoDbObjectId system, preference;
};
// Derives from VunDbDuct without adding to it, so asDuct can take it. What sets it apart is that
// Plugins::setStyleId refuses it, which lets a test put one failing object into a selection.
class SpecialDuct : public VunDbDuct {
    XO_CLASS(SpecialDuct)
};
XO_CLASS_BODY(VunDbDuct, ZelDbEntity, xorxMake<VunDbDuct>)
XO_CLASS_BODY(SpecialDuct, VunDbDuct, xorxMake<SpecialDuct>)

#define TEST_STYLE(Name)             \
    class Name : public ZelDbStyle { \
        XO_CLASS(Name)               \
    };                               \
    XO_CLASS_BODY_NAMED(Name, L## #Name, L"ZelDbStyle", xorxMake<Name>, 0, L## #Name, nullptr)
TEST_STYLE(MemberStyle)
TEST_STYLE(DuctSystem)
TEST_STYLE(DuctPreference)
TEST_STYLE(OtherStyle)

namespace {

// kDucts narrows kDuctSystems to one object class: the middle part is the key of the registered
// styles and the last part names the class. The first test expects it to take a VunDbDuct but turn
// down the derived SpecialDuct.
constexpr const wchar_t *kMembers = L"ZEL_STRUCTURALMEMBER_STYLES", *kDuctSystems = L"VUN_DUCTSYSTEMDEFS",
                        *kDuctPreferences = L"VUN_DUCT_PARTCATPREF_STYLES",
                        *kDucts = L"SYSDEF:VUN_DUCTSYSTEMDEFS:VunDbDuct";

// The cast is unchecked, so the object must really be a VunDbDuct or derive from it. Constness is
// dropped so that getters and setters can share this one function; the setters start from a
// non-const object.
VunDbDuct& asDuct(const XoDbObject& object) {
    return const_cast<VunDbDuct&>(static_cast<const VunDbDuct&>(object));
}

// Every object is a beam and belongs to a duct system; only electrical system 5 has valid styles.
struct Plugins final : IZelStructuralMemberStyleHelper, IVunStyleHelper, ZelDbEntityRoutingPrefEx {
    ErrorStatus checkMember(const XoDbObject&, const wchar_t* type) override {
        return type == std::wstring(L"Beam") ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
    }
    // The number alone decides, and the id and name are ignored: 5 gives Ok and 6 gives
    // NotApplicable.
    ErrorStatus validateStyle(int32_t system, XoDbObjectId, const wchar_t*) override {
        return system == 5 ? ErrorStatus::Ok : ErrorStatus::NotApplicable;
    }
    ErrorStatus getSystemId(const XoDbObject& object, XoDbObjectId& id) override {
        return id = asDuct(object).system, ErrorStatus::Ok;
    }
    ErrorStatus setSystemId(XoDbObject& object, XoDbObjectId id) override {
        return asDuct(object).system = id, ErrorStatus::Ok;
    }
    int32_t systemKind(const XoDbObject&) override { return 1; }

    ErrorStatus getStyleId(const XoDbObject& object, XoDbObjectId& id) const override {
        return id = asDuct(object).preference, ErrorStatus::Ok;
    }
    // The class test comes before the assignment, so a refused SpecialDuct keeps the preference it
    // had.
    ErrorStatus setStyleId(XoDbObject& object, XoDbObjectId id) const override {
        return object.isKindOf(SpecialDuct::desc()) ? ErrorStatus::InvalidInput
                                                    : (asDuct(object).preference = id, ErrorStatus::Ok);
    }
    ErrorStatus checkStyle(const XoDbObject&, XoDbObjectId) const override { return ErrorStatus::Ok; }
    // Goes through setStyleId, so a SpecialDuct is refused here as well. The wrapper must hand out
    // an object, because the pointer is dereferenced right after getObject.
    ErrorStatus setOnCreatingObject(IVoloBaseObject2& wrapper, XoDbObjectId id) const override {
        XoDbObject* object = nullptr;
        wrapper.getObject(object);
        return setStyleId(*object, id);
    }
};

struct SystemExtension final : ZelDbEntitySystemDefEx {
    ErrorStatus getStyleId(const XoDbObject& object, XoDbObjectId& id) const override {
        return id = asDuct(object).system, ErrorStatus::Ok;
    }
    ErrorStatus setStyleId(XoDbObject& object, XoDbObjectId id) const override {
        return asDuct(object).system = id, ErrorStatus::Ok;
    }
    ErrorStatus checkStyle(const XoDbObject&, XoDbObjectId) const override { return ErrorStatus::Ok; }
};

// Holds its duct by value, so the pointer from getObject is valid only as long as the wrapper
// lives, and the caller must not delete it.
struct DuctWrapper final : XoComObject<IVoloBaseObject2> {
    HRESULT createObject(XoDbObjectId, const wchar_t*) override { return E_NOTIMPL; }
    HRESULT getObject(XoDbObject*& object) override { return object = &duct, S_OK; }
    HRESULT setObject(XoDbObject*) override { return S_OK; }
    HRESULT modified(int32_t) override { return S_OK; }
    VunDbDuct duct;
};

class ContextKinds : public BrowserTest {
protected:
    ContextKinds() {
        VunDbDuct::rxInit(), SpecialDuct::rxInit();
        registerStyle(kMembers, ZelDbEntity::desc(), MemberStyle::rxInit());
        registerStyle(kDuctSystems, nullptr, DuctSystem::rxInit());
        registerStyle(kDuctPreferences, nullptr, DuctPreference::rxInit());
        // Three keys share one style class, which is why the panel row below expects the name
        // OtherStyle. The last key is registered like the others and still must get no context.
        for (const wchar_t* key : {L"VUN_ELECSYSTEMDEFS", L"VUN_PANEL_STYLES", L"NOT_IN_THE_ADD_TABLE"})
            registerStyle(key, nullptr, OtherStyle::rxInit());
    }
    static void registerStyle(const wchar_t* key, XoRxClass* objectClass, XoRxClass* styleClass) {
        ZelStyleRegister::theRegister().addStyle(L"Tests", key, objectClass, styleClass, ZelDict::desc(), false, true);
    }
    // Not called by the constructor, so a test can first look at the contexts without helpers. One
    // Plugins object serves as member helper, style helper and routing extension.
    void plugIn() {
        m_helper.setStructuralMemberStyleHelper(&m_plugins);
        m_helper.setWbxStyleHelper(&m_plugins);
        VunDbDuct::desc()->addExtension(ZelDbEntityRoutingPrefEx::desc(), &m_plugins);
        VunDbDuct::desc()->addExtension(ZelDbEntitySystemDefEx::desc(), &m_systemExtension);
    }
    static ZelDiStyleContext& context(const wchar_t* key) { return *manager().getContext(key); }
    XoDbObjectId addStyle(const wchar_t* contextKey, const wchar_t* name) {
        return addRecord(*std::unique_ptr<ZelDict>(m_helper.openDictForClass(context(contextKey).styleType())), name);
    }

    Plugins m_plugins;
    SystemExtension m_systemExtension;
};

TEST_F(ContextKinds, DescribeThemselvesAndKnowTheirObjects) {
    const XoDbObjectId duct = append(std::make_unique<VunDbDuct>()), special = append(std::make_unique<SpecialDuct>());
    // Before plugIn nothing can answer for a duct, so the context declines it, and checking a
    // style of an electrical system reports the absent helper.
    EXPECT_FALSE(context(kDuctSystems).isApplicable(duct));
    EXPECT_EQ(context(L"VUN_ELECSYSTEMDEFS:5").validateStyle({}, L"A"), ErrorStatus::ServiceNotRegistered);
    plugIn();
    const struct {
        const wchar_t *key, *name, *category, *property;
        int order;
        bool allowsAdding, takesDuct, takesSpecialDuct, listsStandard;
    } cases[] = {
        {L"ZEL_STRUCTURALMEMBER_STYLES:Beam", L"Beam", nullptr, L"StyleId", 0, true, true, true, true},
        {L"ZEL_STRUCTURALMEMBER_STYLES:Brace", L"Brace", nullptr, L"StyleId", 0, true, false, false, true},
        {kDuctSystems, L"Duct System", L"HVAC", L"SystemId", 5, false, true, true, true},
        {kDucts, L"VunDbDuct", L"HVAC", L"SystemId", 5, true, true, false, true},
        {kDuctPreferences, L"Duct Routing Preferences", L"HVAC", L"RoutingPreferenceId", 5, false, true, true, true},
        {L"VUN_ELECSYSTEMDEFS:5", L"Cable Tray System", L"Electrical", L"SystemId", 4, false, false, false, true},
        {L"VUN_ELECSYSTEMDEFS:6", L"Conduit System", L"Electrical", L"SystemId", 4, false, false, false, false},
        {L"VUN_PANEL_STYLES", L"OtherStyle", L"Electrical", L"StyleId", 4, true, false, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(xoToUtf8(c.key));
        ZelDiStyleContext* found = manager().getContext(c.key);
        ASSERT_NE(found, nullptr);
        EXPECT_STREQ(found->displayTypeName(), c.name);
        // The null test has to come first, since a wstring must not be built from a null pointer.
        EXPECT_TRUE(!c.category || found->category() == std::wstring(c.category));
        EXPECT_STREQ(found->stylePropertyName(), c.property);
        EXPECT_EQ(found->categoryOrder(), c.order);
        EXPECT_EQ(found->allowAddingObject(), c.allowsAdding);
        EXPECT_EQ(found->isApplicable(duct), c.takesDuct);
        EXPECT_EQ(found->isApplicable(special), c.takesSpecialDuct);
        EXPECT_EQ(found->validateStyle({}, L"Standard") == ErrorStatus::Ok, c.listsStandard);
    }
    // Comparing addresses shows that looking up by class and object leads to the very context that
    // the key finds, not to an equal copy.
    EXPECT_EQ(manager().getContext(VunDbDuct::desc(), XoDbOpened<XoDbEntity>(duct).get()), &context(kDucts));
    EXPECT_EQ(manager().getContext(L"NOT_IN_THE_ADD_TABLE"), nullptr);
    registerStyle(L"ZEL_DOOR_STYLES", nullptr, OtherStyle::desc());
    EXPECT_EQ(manager().getContext(L"ZEL_DOOR_STYLES"), nullptr);
    EXPECT_EQ(manager().getObjectClass(MemberStyle::desc()), ZelDbEntity::desc());
    EXPECT_EQ(manager().getObjectClass(ZelDbMaskBlockRef::desc()), nullptr);
}

TEST_F(ContextKinds, NamesThatWouldRunSomethingAreNotTyped) {
    Names typed;
    // Takes the place of the real add command and records what arrives at its prompts. The marker
    // separates a command that ran without getting a name, {started}, from one that was not
    // started, {}.
    const auto readAnswers = [&] {
        typed.push_back(L"started");
        for (std::wstring answer; xoedGetString(false, L"", answer) == XoResult::Normal;)
            typed.push_back(answer);
    };
    session().defineCommand(L"BeamAdd", 0, readAnswers);
    session().defineCommand(L"VunDuctAdd", 0, readAnswers);
    const wchar_t* const beams = L"ZEL_STRUCTURALMEMBER_STYLES:Beam";
    // An acceptable name is preceded by the option that asks for it, _Style for beams and _System
    // for ducts. With (erase) or a name holding a line break the beam command still starts, but
    // gets neither option nor name. The duct style named !x starts nothing, and execute returns
    // InvalidInput.
    const struct {
        const wchar_t *context, *name;
        Names typed;
    } cases[] = {
        {beams, L"W12", {L"started", L"_Style", L"W12"}},
        {beams, L"(erase)", {L"started"}},
        {beams, L"W\nERASE", {L"started"}},
        {kDucts, L"Supply", {L"started", L"_System", L"Supply"}},
        {kDucts, L"!x", {}},
    };
    for (const auto& c : cases) {
        const ErrorStatus status = context(c.context).getAddingCommand()->execute(addStyle(c.context, c.name));
        EXPECT_EQ(status, c.typed.empty() ? ErrorStatus::InvalidInput : ErrorStatus::Ok);
        run();
        EXPECT_EQ(std::exchange(typed, {}), c.typed);
    }
}

TEST_F(ContextKinds, SystemsAndPreferencesAreSetThroughThePlugins) {
    plugIn();
    const XoDbObjectId supply = addStyle(kDucts, L"Supply"), round = addStyle(kDuctPreferences, L"Round");
    auto* const wrapper = new DuctWrapper;
    const XoComPtr<IVoloBaseObject2> reference(wrapper);
    wrapper->duct.system = addStyle(kDucts, L"Return");
    wrapper->duct.preference = addStyle(kDuctPreferences, L"Square");
    // From here until removeCreatingObject the adding commands write into this wrapper's duct at
    // once, with no run() in between. It also makes the preference context allow adding, which the
    // first test expects to be refused otherwise.
    m_helper.setCreatingObject(wrapper);
    EXPECT_TRUE(context(kDuctPreferences).allowAddingObject());
    EXPECT_EQ(context(kDucts).getAddingCommand()->execute(supply), ErrorStatus::Ok);
    EXPECT_EQ(context(kDuctPreferences).getAddingCommand()->execute(round), ErrorStatus::Ok);
    EXPECT_EQ(wrapper->duct.system, supply);
    EXPECT_EQ(wrapper->duct.preference, round);
    m_helper.removeCreatingObject(wrapper);
    EXPECT_EQ(context(kDuctPreferences).getAddingCommand()->execute(round), ErrorStatus::NoDictionary);

    const XoDbObjectId duct = append(std::make_unique<VunDbDuct>());
    // setStyleId refuses the SpecialDuct. The command still changes the other duct and returns Ok,
    // and the refusal shows up as a count in the output.
    Zelu::setPickfirstIds({duct, append(std::make_unique<SpecialDuct>())});
    EXPECT_EQ(context(kDuctPreferences).getApplyingCommand()->execute(round), ErrorStatus::Ok);
    EXPECT_EQ(XoDbOpened<VunDbDuct>(duct)->preference, round);
    EXPECT_EQ(output(), L"Apply Routing Preference\n\n1 object could not be changed.\n");

    Zelu::setPickfirstIds({duct});
    EXPECT_EQ(context(kDucts).getApplyingCommand()->execute(supply), ErrorStatus::Ok);
    EXPECT_EQ(XoDbOpened<VunDbDuct>(duct)->system, supply);
    EXPECT_EQ(output(), L"Apply System Definition\n\n");
}

TEST_F(ContextKinds, PreviewsAndTheLibraryDialogNeedTheirModule) {
    // PreviewRefused cannot be confused with ServiceNotRegistered, so it proves that the utility's
    // own status is passed on. The dialog returns the key it was called with as a file, which
    // reveals the key the mask context uses.
    struct Utility final : IZelStyleInternalUtil {
        ErrorStatus getPreviewImage(XoDbObjectId, const ZelStylePreviewParameter&, CBitmap*&) override {
            return ErrorStatus::PreviewRefused;
        }
        ErrorStatus showContentLibraryDialog(XoRxClass*, const wchar_t* key, ZelRmCStringArray& files) override {
            return files.append(key), ErrorStatus::Ok;
        }
    } utility;
    ZelRmCStringArray paths;
    CBitmap* image = nullptr;
    masks().addReactor(&m_log);
    EXPECT_EQ(masks().showContentLibraryDialog(paths), ErrorStatus::ServiceNotRegistered);
    EXPECT_EQ(manager().getPreviewImage({}, {}, image), ErrorStatus::ServiceNotRegistered);
    m_helper.setStyleInternalUtil(&utility);
    EXPECT_EQ(manager().getPreviewImage({}, {}, image), ErrorStatus::PreviewRefused);
    EXPECT_EQ(masks().showContentLibraryDialog(paths), ErrorStatus::Ok);
    EXPECT_EQ(paths, ZelRmCStringArray{L"MaskBlockAdd"});
    // The reactor was added before the first, failing call, so a single entry means that the
    // failure told nobody and the success told once.
    EXPECT_EQ(m_log.take(), Names{L"change 1"});
    // utility is a local, so the helper must let go of its address before the test returns.
    m_helper.setStyleInternalUtil(nullptr);
}

}  // namespace
