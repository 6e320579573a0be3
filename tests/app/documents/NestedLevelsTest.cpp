// On which levels around a picked object a command can change data, and the documents affected by a list of objects.
#include "app/documents/NestedLevels.h"

#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/BlockReference.h"
#include "host/db/tables/BlockTableRecord.h"
#include "host/db/xref/ExternalReferences.h"
#include "siblings/project/Project.h"
#include "system/files/File.h"
#include "tests/support/HostTest.h"
#include "util/documents/OpenDocuments.h"

namespace {

// Checks on which levels of a picked path a command may change data, using a drawing that is
// attached as an external reference and has one line in it. The constructor sets this up for each
// test and keeps the ids of the reference and of the line inside. The first test changes the
// project settings and the file access step by step and compares six answers after each, so a
// later step builds on the earlier ones. The second test passes the same ids to the helpers that
// collect databases and classes, then starts a reference edit.
class NestedLevels : public HostTest {
protected:
    NestedLevels() {
        run(L"LINE 0,0 1,0 \n");
        m_own = only(*database());
        xoapDocManager()->saveDocumentAs(document(), m_file.c_str());
        session().closeDocument(document());
        session().newDocument();
        xoedXrefAttach(m_file.c_str(), L"", m_reference);
        // The way to the line leads from the reference to its block and from there to the database
        // of the attached file, so m_inside belongs to another database than m_reference.
        m_inside =
            only(*XoDbOpened<XoDbBlockTableRecord>(XoDbOpened<XoDbBlockReference>(m_reference)->blockTableRecord())
                      ->referenceDatabase());
    }
    // The drawing must have at least one object in model space, because the first id is taken
    // without a check.
    static XoDbObjectId only(const XoDbDatabase& drawing) {
        return XoDbOpened<XoDbBlockTableRecord>(drawing.modelSpaceId())->entityIds()[0];
    }
    bool isEligible(int mode, int level, bool inProject = false) {
        return zelIsNestedLevelEligible(document(), mode, inProject, m_inside, {m_reference}, level);
    }
    // Modes 0, 1 and 2 for the reference, then for the object in it.
    std::string all(bool inProject = false) {
        // For example, "yyy--y" allows modes 0 to 2 on the reference, but only mode 2 on the line
        // in it.
        std::string answers;
        for (const int level : {0, 1})
            for (const int mode : {0, 1, 2})
                answers += isEligible(mode, level, inProject) ? 'y' : '-';
        return answers;
    }

    std::wstring m_file = session().home() + L"/source.dwg";
    XoDbObjectId m_own, m_reference, m_inside;
};

}  // namespace

TEST_F(NestedLevels, DependOnModeProjectAndFileAccess) {
    EXPECT_TRUE(zelIsNestedLevelEligible(nullptr, 3, false, {}, {}, 0));
    // The path has one container, so levels 0 and 1 exist and 2 lies past the end.
    EXPECT_FALSE(isEligible(2, 2)) << "no such level";
    EXPECT_EQ(all(), "yyy--y");
    ZelProject::setLevelInPath(database(), 0);
    EXPECT_EQ(all(), "yyyy-y");
    ZelProject::setLevelInPath(database(), 1);
    EXPECT_EQ(all(), "--y-yy");
    EXPECT_EQ(all(true), "-yy--y");
    ZelProject::addProjectDrawing(m_file);
    EXPECT_EQ(all(true), "-yy-yy");

    // The last three letters are replaced, so source.dwg gives source.dwk. With that file open,
    // the answers for the line change from "-yy" to "---", while those for the reference stay.
    const std::wstring lockFile = m_file.substr(0, m_file.size() - 3) + L"dwk";
    XoFile lock;
    ASSERT_EQ(lock.open(lockFile, XoFileMode::Create, XoFileShare::Everything), XoFileStatus::Ok);
    EXPECT_EQ(all(), "--y---") << "another user has the drawing open";
}

TEST_F(NestedLevels, DrawingsOfObjectsAndReferenceEditsAreFound) {
    session().newDocument();
    std::vector<XoApDocument*> documents;
    getOpenDocuments(documents);
    EXPECT_EQ(documents.size(), 2u);
    std::vector<XoDbDatabase*> databases;
    // Three ids with one repeated give two databases and two classes, as a duplicate counts once.
    getUniqueDatabases({m_reference, m_inside, m_reference}, databases);
    EXPECT_EQ(databases.size(), 2u);
    std::vector<XoRxClass*> classes;
    getUniqueClasses({m_reference, m_inside, m_reference}, classes);
    EXPECT_EQ(classes.size(), 2u);

    xoapDocManager()->activateDocument(documents[0]);
    EXPECT_FALSE(isExternalReferenceEditActive());
    // Without a reference edit the answer is the current drawing; during one it is the drawing
    // that the reference comes from.
    EXPECT_EQ(getReferenceEditDatabase(), database());
    run(L"REFEDIT 0.5,0\n\n");
    EXPECT_TRUE(isExternalReferenceEditActive());
    EXPECT_TRUE(isExternalReferenceEditActive(database()));
    EXPECT_FALSE(isExternalReferenceEditActive(documents[1]->database()));
    EXPECT_EQ(getReferenceEditDatabase(), m_inside.database());
}
