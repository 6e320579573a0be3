/*
 * Tests automation objects, their change notifications, variants and GUIDs. Box gets its
 * properties from a static table; a client looks up a property's id by name and then uses the id
 * to get or put the value. Listener is connected to a Box through its connection point, is asked
 * before a put and told after it, and records what it was told.
 */
#include "system/com/Automation.h"

#include <gtest/gtest.h>

namespace {

class IBox : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid{"{6F1B2A50-1234-4ABC-8DEF-00112233AABB}"};
};

class Box : public XoAutomationObject<Box, IBox> {
public:
    static std::span<const XoAutomationProperty<Box>> properties() {
        // A row holds the name, the id, the getter and, if the property can be changed, the
        // setter. "Sides" has none, so a put to id 2 gives DISP_E_MEMBERNOTFOUND. The table is
        // static because the returned span only points to it.
        static constexpr XoAutomationProperty<Box> kProperties[] = {
            {L"StyleName", 1, [](const Box& box, XoVariant& value) { return value = box.m_style, S_OK; },
             [](Box& box, const XoVariant& value) { return box.m_style = value.toText().value_or(L"?"), S_OK; }},
            {L"Sides", 2, [](const Box&, XoVariant& value) { return value = 4, S_OK; }},
        };
        return kProperties;
    }

private:
    std::wstring m_style = L"Standard";
};

// Records its notifications. It can forbid changes, and can remove itself during a notification.
class Listener : public XoComObject<IPropertyNotifySink> {
public:
    ~Listener() override { ++destroyedCount; }
    HRESULT OnChanged(int32_t id) override {
        changes.push_back(id);
        // With `point` set, the listener disconnects during its first notification, so the list of
        // listeners changes while it is being worked through.
        return point ? point->Unadvise(cookie) : S_OK;
    }
    // S_FALSE refuses the change, and the put then returns E_ACCESSDENIED.
    HRESULT OnRequestEdit(int32_t) override { return forbids ? S_FALSE : S_OK; }

    std::vector<int32_t> changes;
    bool forbids = false;
    XoComPtr<IConnectionPoint> point;
    uint32_t cookie = 0;
    // Shared by all listeners, so a test has to set it to 0 before it counts.
    static inline int destroyedCount = 0;
};

constexpr XoGuid kBoxClass{"{6F1B2A51-1234-4ABC-8DEF-00112233AABB}"};

}  // namespace

TEST(Automation, CreatesObjectByClassIdAndSetsPropertyByName) {
    XoComPtr<IDispatch> box;
    EXPECT_EQ(CoCreateInstance(kBoxClass, 1, IDispatch::kIid, box.receive()), REGDB_E_CLASSNOTREG);
    xoRegisterComClass(kBoxClass, []() -> IUnknown* { return static_cast<IBox*>(new Box); });
    // The class is known by now, but its object lacks this interface, which gives a different
    // error.
    EXPECT_EQ(CoCreateInstance(kBoxClass, 1, IPropertyNotifySink::kIid, box.receive()), E_NOINTERFACE);
    ASSERT_EQ(CoCreateInstance(kBoxClass, 1, IDispatch::kIid, box.receive()), S_OK);
    xoRegisterComClass(kBoxClass, nullptr);
    EXPECT_TRUE(box.query<IBox>());
    EXPECT_EQ(box.query<IUnknown>(), box.query<IBox>().query<IUnknown>());  // both are the same object

    int32_t id = 0;
    XoVariant value;
    // Names are found whatever their case. The number 12 put below is stored as text by the
    // setter.
    ASSERT_EQ(box->idOfName(L"stylename", id), S_OK);
    EXPECT_EQ(box->put(id, 12), S_OK);
    EXPECT_EQ(box->get(id, value), S_OK);
    EXPECT_EQ(value.toText(), L"12");
    EXPECT_EQ(box->put(2, 5), DISP_E_MEMBERNOTFOUND);
    EXPECT_EQ(box->idOfName(L"Colour", id), DISP_E_UNKNOWNNAME);
}

TEST(Automation, NotifiesListenersOfEveryPut) {
    const XoComPtr<IDispatch> box(new Box);
    XoComPtr<IConnectionPoint> point;
    ASSERT_EQ(box.query<IConnectionPointContainer>()->FindConnectionPoint(
                  IPropertyNotifySink::kIid, reinterpret_cast<IConnectionPoint**>(point.receive())),
              S_OK);
    XoComPtr<Listener> staying(new Listener), leaving(new Listener);
    uint32_t cookie = 0;
    // `leaving` is connected first, so its removal during the first put happens before the turn of
    // `staying`, which must not be skipped.
    ASSERT_EQ(point->Advise(leaving.get(), &leaving->cookie), S_OK);
    ASSERT_EQ(point->Advise(staying.get(), &cookie), S_OK);
    leaving->point = point;
    box->put(1, L"A");
    box->put(1, L"B");
    EXPECT_EQ(leaving->changes, std::vector<int32_t>{1});
    EXPECT_EQ(staying->changes, (std::vector<int32_t>{1, 1}));
    staying->forbids = true;
    EXPECT_EQ(box->put(1, L"C"), E_ACCESSDENIED);
    EXPECT_EQ(point->Unadvise(cookie), S_OK);
    EXPECT_EQ(point->Unadvise(cookie), CONNECT_E_NOCONNECTION);
    // `leaving` holds the point, and the point held `leaving` until Unadvise(). A reference left
    // on either side would keep a listener alive and the count below 2.
    Listener::destroyedCount = 0;
    staying.reset();
    leaving.reset();
    EXPECT_EQ(Listener::destroyedCount, 2);
}

TEST(Automation, ConvertsVariants) {
    // std::nullopt means that the value can't be converted. True is -1 as a number, as usual in
    // Automation. 1e12 doesn't fit into 32 bits, so it has no number, but it is not 0 and so
    // counts as true. The text "false" has a truth value but no number.
    const struct {
        XoVariant value;
        std::optional<int32_t> number;
        std::optional<bool> flag;
        std::optional<std::wstring> text;
    } cases[] = {
        {{}, 0, false, L""},
        {2.5, 2, true, L"2.5"},
        {true, -1, true, L"True"},
        {L" 7 ", 7, true, L" 7 "},
        {L"false", std::nullopt, false, L"false"},
        {L"wall", std::nullopt, std::nullopt, L"wall"},
        {1e12, std::nullopt, true, L"1000000000000"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.value.toInt(), c.number);
        EXPECT_EQ(c.value.toBool(), c.flag);
        EXPECT_EQ(c.value.toText(), c.text);
    }
}

TEST(Guids, ConvertToTextAndBack) {
    const XoGuid guid = xoNewGuid();
    const std::wstring text = xoGuidText(guid);
    // The text of a GUID is plain ASCII, so narrowing it character by character loses nothing.
    EXPECT_EQ(XoGuid(std::string(text.begin(), text.end())), guid);
    EXPECT_NE(guid, xoNewGuid());
    EXPECT_EQ(xoGuidText(IDispatch::kIid), L"{00020400-0000-0000-C000-000000000046}");
    // The last group is one digit short, which gives a null GUID rather than a partly filled one.
    EXPECT_TRUE(XoGuid("{00020400-0000-0000-C000-00000000004}").isNull());
}
