/*
 * Checks texts that follow annotation scales, fields that write their text, groups and constraint
 * groups. A test builds a drawing in memory, adds entities to it and looks at them again through
 * XoDbOpened, which keeps an object open until the end of its scope. Inner blocks and temporaries
 * therefore decide when an object is closed and the next call may work on it.
 */
#include "Samples.h"
#include "host/db/cloning/IdMapping.h"
#include "host/db/entities/Text.h"
#include "host/db/objects/AnnotationScales.h"
#include "host/db/objects/Assoc.h"
#include "host/db/objects/Field.h"
#include "host/db/objects/Group.h"

namespace {

TEST(AnnotationScales, TextHasTheSizeOfTheVisitedScale) {
    XoDbDatabase drawing;
    auto& scales = *xodbObjectContextManager(&drawing)->contextCollection(xodbAnnotationScaleCollectionName);
    auto* text = new XoDbText;
    text->setTextString(L"A");
    text->setHeight(2);
    const XoDbObjectId id = addEntity(drawing, text);
    const XoRxClass* annotative = XoDbAnnotativeObjectPE::desc();
    EXPECT_NE(id.runtimeClass()->extension(annotative), nullptr);
    const XoDbOpened<XoDbText> opened(id, OpenMode::ForWrite);
    // The text has one scale as soon as it is annotative: adding just 1:20 below gives the two
    // that the loop visits.
    ASSERT_EQ(xoCast<XoDbAnnotativeObjectPE>(opened->queryX(annotative))->setAnnotative(opened.get(), true),
              ErrorStatus::Ok);
    auto* contexts = xoCast<XoDbObjectContextPE>(opened->queryX(XoDbObjectContextPE::desc()));
    ASSERT_EQ(contexts->addContext(opened.get(), scales.find(L"1:20")), ErrorStatus::Ok);
    EXPECT_EQ(contexts->addContext(opened.get(), scales.find(L"1:20")), ErrorStatus::AlreadyListed);

    // Measures anew at each call, because the extents depend on the scale in force at that moment.
    const auto height = [&] {
        XoDbExtents box;
        opened->getGeomExtents(box);
        return box.size().y;
    };
    const double outside = height();
    std::vector<double> inside;
    // While the iterator lives, the text has the size for the scale being visited. The first one
    // gives the height from outside, 1:20 gives 20 times that, and after the loop the former
    // height must be back.
    for (XoDbEntityScaleIterator at(*opened); !at.done(); at.next())
        inside.push_back(height());
    ASSERT_EQ(inside.size(), 2u);
    EXPECT_DOUBLE_EQ(inside[0], outside);
    EXPECT_DOUBLE_EQ(inside[1], 20 * outside);
    EXPECT_DOUBLE_EQ(height(), outside);
    drawing.setCannoscale(xoCast<XoDbAnnotationScale>(XoDbOpened<XoDbObject>(scales.find(L"1:20")).get()));
    EXPECT_DOUBLE_EQ(height(), 20 * outside);
}

TEST(Fields, EvaluationSetsTheTextAndConversionKeepsIt) {
    struct Counter : XoDbFieldEvaluator {
        int value = 0;
        ErrorStatus evaluate(const XoDbField& field, XoDbObjectId, int context, std::wstring& text) override {
            // The result tells how often the evaluator ran and that the context reached it: the
            // first call gives 1 * 32 = 32, the second 2 * 32 = 64.
            text = field.fieldCode() + std::to_wstring(++value * context);
            return ErrorStatus::Ok;
        }
    } counter;
    xodbRegisterFieldEvaluator(L"Counter", &counter);
    XoDbDatabase drawing;
    const XoDbObjectId id = addEntity(drawing, new XoDbText);
    {
        const XoDbOpened<XoDbText> text(id, OpenMode::ForWrite);
        // A field belongs to the text by lying in its extension dictionary under kXoDbFieldKey, so
        // that dictionary has to exist before it is opened.
        text->makeExtensionDictionary();
        const XoDbOpened<XoDbDictionary> dictionary(text->extensionDictionaryId(), OpenMode::ForWrite);
        auto* field = new XoDbField;
        field->set(L"Counter", L"No. ");
        XoDbObjectId fieldId;
        dictionary->add(kXoDbFieldKey, field, fieldId);
        field->close();
    }
    const auto shown = [&] { return std::wstring(XoDbOpened<XoDbText>(id)->textString()); };
    ASSERT_EQ(xodbEvaluateFields(&drawing, nullptr, 32), ErrorStatus::Ok);
    EXPECT_EQ(shown(), L"No. 32");
    const XoDbObjectIdArray ids{id};
    xodbEvaluateFields(&drawing, &ids, 32);
    EXPECT_EQ(shown(), L"No. 64");
    // The name matches although its case differs. Had the field survived the conversion, the next
    // evaluation would show 3 * 32 = 96.
    ASSERT_EQ(xodbConvertFieldsToText(&drawing, {L"COUNTER"}), ErrorStatus::Ok);
    xodbEvaluateFields(&drawing, nullptr, 32);
    EXPECT_EQ(shown(), L"No. 64");
}

TEST(Groups, CopyOfAMemberIsNotAMember) {
    registerSamples();
    XoDbDatabase drawing;
    const XoDbObjectId member = addEntity(drawing, new SampleEntity);
    XoDbObjectId id;
    {
        const XoDbOpened<XoDbDictionary> groups(drawing.dictionaryId(XoDbHostDictionary::Groups), OpenMode::ForWrite);
        auto* group = new XoDbGroup;
        // The name "*" asks for a generated name, and the first one is *G1.
        ASSERT_EQ(groups->add(L"*", group, id), ErrorStatus::Ok);
        EXPECT_EQ(group->name(), L"*G1");
        EXPECT_EQ(group->append(member), ErrorStatus::Ok);
        EXPECT_EQ(group->append(member), ErrorStatus::AlreadyListed);
        group->close();
    }
    XoDbIdMapping mapping;
    drawing.deepCloneObjects({member}, drawing.modelSpaceId(), mapping);
    const XoDbObjectId copy = mapping.valueOf(member);
    // The copy takes over the reactor to the group, yet the group doesn't list it. A reactor is
    // thus no proof of membership; the group's own list is.
    EXPECT_EQ(XoDbOpened<SampleEntity>(copy)->persistentReactors(), XoDbObjectIdArray{id});
    EXPECT_EQ(XoDbOpened<XoDbGroup>(id)->members(), XoDbObjectIdArray{member});
}

TEST(ConstraintGroups, AddAndDeleteConstraints) {
    registerSamples();
    XoDbDatabase drawing;
    // With false the group is looked up and a null id means there is none; with true it is made.
    EXPECT_TRUE(xodbConstraintGroupId(drawing.modelSpaceId(), false).isNull());
    const XoDbOpened<XoDbAssoc2dConstraintGroup> group(xodbConstraintGroupId(drawing.modelSpaceId(), true),
                                                       OpenMode::ForWrite);
    XoDbFullSubentPath path{{addEntity(drawing, new SampleEntity)}, {XoDbSubentId::kEdge, 1}};
    XoArray<int> nodes;
    ASSERT_EQ(group->addFixConstraint(path, nodes), ErrorStatus::Ok);
    // The call returns several nodes. The first can't be deleted as a constraint; the second is
    // the constraint itself.
    EXPECT_EQ(group->deleteConstraint(nodes[0]), ErrorStatus::NotApplicable);
    EXPECT_EQ(group->deleteConstraint(nodes[1]), ErrorStatus::Ok);
    EXPECT_EQ(group->node(nodes[1]), nullptr);
}

}  // namespace
