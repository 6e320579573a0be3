// Creation jigs and the properties palette, with a small kind of object that has all that wrappers can offer.
#include "ui/create/PromptCreate.h"

#include "base/automation/BoundSpaces.h"
#include "base/automation/WrappedEntity.h"
#include "base/data/Access.h"
#include "base/entity/MassElem.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/ed/InputQueue.h"
#include "siblings/companion/Palette.h"
#include "system/ui/UiScript.h"
#include "tests/support/AskingTest.h"
#include "ui/create/PropertiesPalette.h"

namespace {

constexpr XoGuid kPegClass{"{5D1B50E4-9E0F-4B57-9E0C-3C1B0D9F7A01}"};
class IPeg : public IDispatch {
public:
    using Parent = IDispatch;
    static constexpr XoGuid kIid{"{5D1B50E4-9E0F-4B57-9E0C-3C1B0D9F7A02}"};
};

// Differs from its base class in the class id alone, which leads from the object to the wrapper
// registered under the same id.
class Peg : public ZelDbMassElem {
public:
    XoGuid automationClass() const override { return kPegClass; }
};

class PegWrapper final : public ZelEntityWrapper<PegWrapper, IPeg, Peg> {
public:
    // Offers the common properties without any of its own; the test changes the rotation through
    // them.
    static std::span<const XoAutomationProperty<PegWrapper>> properties() { return commonProperties(); }
};
// Registers the factory while statics are initialised, before a test runs. The wrapper is
// converted by way of IPeg, so the pointer handed out belongs to that interface.
const ZelAutomationClass kRegistered(kPegClass, []() -> IUnknown* { return static_cast<IPeg*>(new PegWrapper); });

// Places one peg: a point, then the rotation about it.
class PegPrompt : public ZelUiPromptCreateEx<Peg, IPeg> {
public:
    // One word for each drag that ended, in order, which lets a test compare the whole course as
    // one string.
    std::string story;
    std::vector<XoGePoint3d> placed;

private:
    // Drags again after a click or a change in the palette, with the same object, so a changed
    // property carries over to the next peg. Another status, such as a cancel, ends the loop.
    void doDrag() override {
        setDispPrompt(L"\nPlace: ");
        for (;;) {
            const int32_t met = drag();
            story += met == kNormal ? "placed " : met == kModeless ? "changed " : "ended";
            if (met == kNormal)
                place();
            else if (met != kModeless)
                return;
        }
    }
    int32_t sampler() override { return acquirePoint(m_point); }
    bool update() override {
        object()->setLocation(m_point);
        // Tells the palette that the location has changed, since the jig sets it on the object
        // directly.
        reportChange(ZelProperty::kLocation);
        return true;
    }
    void place() {
        // A copy goes into the drawing, because the object itself is needed for further dragging.
        // If appending fails, the copy still belongs to this method and is deleted here.
        auto* const copy = xoCast<XoDbEntity>(object()->clone());
        if (Zel::appendToCurrentSpace(copy) != Volo::ErrorStatus::Ok)
            delete copy;
        placed.push_back(m_point);
    }
    XoGePoint3d m_point;
};

class CreatePrompt : public AskingTest {
protected:
    // Starts the prompt as a command, queues the input and then runs until it is used up. The
    // story is copied out because the prompt exists only inside the command.
    std::string runPrompt(std::function<void()> feed) {
        std::string story;
        begin([&] {
            PegPrompt prompt;
            prompt.run();
            story = prompt.story;
            return 0;
        });
        feed();
        run();
        return story;
    }
};

}  // namespace

TEST_F(CreatePrompt, GoesOnWithWhatThePaletteChanged) {
    const int before = ZelCompanionPalette::current()->updates();
    EXPECT_EQ(runPrompt([&] {
                  session().feed(XoEdInputToken::move({1.0, 1.0}));
                  session().feed(XoEdInputToken::move({2.0, 1.0}));
                  session().feed(XoEdInputToken::palette(L"Rotation", L"1.5"));
                  session().feed(XoEdInputToken::click({5.0, 1.0}));
                  session().feed(XoEdInputToken::cancel());
              }),
              "changed placed ended");
    EXPECT_GT(ZelCompanionPalette::current()->updates(), before);
    const auto pegs = Zel::objectsOfClass(database(), ZelDbMassElem::desc());
    ASSERT_EQ(pegs.length(), 1);
    // The rotation was set before the click, so the peg placed afterwards must have it.
    EXPECT_DOUBLE_EQ(XoDbOpened<ZelDbEntity>(pegs[0])->rotation(), 1.5);
}
