/*
 * Drives the program by scripts and turns the drawing that results into text or into a picture
 * made of lines, so that it can be compared with an earlier result. tryTreatment() stores the name
 * of the treatment before applying it, and that name decides which lines isCompared() lets through
 * to description() and picture(). behaviour() builds on description(), moving one object at a time
 * and taking the move back. Handles and reference prefixes can differ between equal drawings, so
 * they are replaced or removed before the comparison.
 */
#include "tests/objects/Trial.h"

#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "host/db/ChangeJournal.h"
#include "host/db/Database.h"
#include "host/db/Opened.h"
#include "host/db/entities/Entity.h"
#include "host/db/objects/Dictionary.h"
#include "host/db/tables/BlockTableRecord.h"
#include "program/ScriptReader.h"
#include "system/process/Output.h"

namespace {

// Replaces the handles of other objects by their positions in the drawing. A number can look like a handle, so only
// words that follow the name of what they identify count.
std::wstring withPositions(const std::wstring& line, const std::map<std::wstring, std::wstring>& positions) {
    static const std::wregex kHandle(L"^([0-9A-F]+) |(object|curve|by|(?:XoDb|Zel)[A-Za-z0-9]+) ([0-9A-F]+)\\b");
    std::wstring result;
    size_t end = 0;
    for (std::wsregex_iterator at(line.begin(), line.end(), kHandle), last; at != last; ++at) {
        // Group 1 takes part only if the line starts with a handle. Otherwise the handle is in
        // group 3, behind the word in group 2.
        const int group = (*at)[1].matched ? 1 : 3;
        const auto known = positions.find((*at)[group]);
        // An unknown number stays as it is: end does not advance, so the next piece copied
        // includes it.
        if (known == positions.end())
            continue;
        const auto start = static_cast<size_t>(at->position(group));
        // If 2F is at #3, "object 2F on" yields "object ", then "#3", and end moves behind 2F, so
        // that " on" follows later.
        result += line.substr(end, start - end) + known->second;
        end = start + static_cast<size_t>(at->length(group));
    }
    return result + line.substr(end);
}

// Removes what precedes the names of layers and blocks in, and bound from, the references that the treatments attach.
std::string withoutReferenceNames(const std::string& line) {
    // The repetition removes nested prefixes: "outer|made_Wall" becomes "Wall". The word boundary
    // keeps "homemade_Wall" whole.
    static const std::regex kPrefix("\\b((inches|locked|made|outer|shown|turned)[|_])+");
    return std::regex_replace(line, kPrefix, "");
}

}  // namespace

// The name must be set before apply() runs, as comparisons made there read it. m_treatment is a
// view and no copy, so the characters must outlive those comparisons. Closing the documents keeps
// them from the next treatment.
void Trial::tryTreatment(const Treatment& treatment) {
    SCOPED_TRACE(treatment.name);
    m_treatment = treatment.name;
    treatment.apply(*this);
    for (XoApDocument* const open : xoapDocManager()->documents())
        EXPECT_EQ(session().closeDocument(open), Volo::ErrorStatus::Ok);
}

// An exception drops a line only if it names the current treatment and the line starts with its
// text. Without exceptions each line counts.
bool Trial::isCompared(std::string_view line) const {
    const std::vector<ObjectKind::Exception>& exceptions = GetParam().exceptions;
    return std::none_of(exceptions.begin(), exceptions.end(), [&](const ObjectKind::Exception& exception) {
        return exception.treatment == m_treatment && line.starts_with(exception.lines);
    });
}

void Trial::make() {
    script("%new");
    makeHere();
}

// Sets a fixed view first, so the script of the kind does not depend on what was shown before.
void Trial::makeHere() {
    script("ZOOM\nWindow\n-50,-50\n150,150\n" + GetParam().script);
}

void Trial::openMade() {
    script("%open C:\\made.dwg");
}

// Takes two passes over the objects: positions must be complete before a line is rewritten,
// because an object can refer to a later one.
std::string Trial::description() {
    std::map<std::wstring, std::wstring> positions;  // by handle
    for (const std::wstring& summary : shown(L"objects"))
        positions.emplace(summary.substr(0, summary.find(L' ')), L"#" + std::to_wstring(positions.size() + 1));
    std::wstring text;
    for (const std::wstring& summary : shown(L"objects")) {
        const std::wstring handle = summary.substr(0, summary.find(L' '));
        // Exceptions are matched against the trimmed line with its handles and reference names
        // still in it, while the text keeps the indentation.
        for (const wchar_t* subject : {L"object", L"lines"})
            for (const std::wstring& line : shown(subject, handle))
                if (isCompared(xoToUtf8(xoTrimmed(line))))
                    text += withPositions(line, positions) + L'\n';
    }
    return withoutReferenceNames(xoToUtf8(text));
}

std::string Trial::behaviour() {
    std::string text = description();
    // Counts back from the newest object: with three objects, "last-0" is object 3 and "last-2" is
    // object 1.
    for (int i = 0, count = objectCount(); i < count; ++i) {
        const int steps = undoSteps();
        script("%select last-" + std::to_string(i) + "\nMOVE\n0,0\n0,3");
        text += "--- after moving object " + std::to_string(count - i) + " alone:\n" + description();
        // Without a new step, U would take back something older, such as the making of the object.
        if (undoSteps() > steps)  // An anchor can hold the object where it is.
            script("U");
    }
    return text;
}

void Trial::expectBehaviour(const std::string& expected) {
    expectSameText(expected, behaviour());
}

void Trial::expectDescription(const std::string& expected) {
    expectSameText(expected, description());
}

void Trial::expectSameText(const std::string& expected, const std::string& actual) const {
    if (actual != expected)
        ADD_FAILURE() << "The description changed:\n" << changedLines(expected, actual) << "\nafter:" << log();
}

void Trial::expectPicture(const Picture& expected, const XoGeVector3d& direction) {
    if (const std::string changes = differences(expected, picture(direction)); !changes.empty())
        ADD_FAILURE() << "The picture changed:\n" << changes << "\nafter:" << log();
}

Picture Trial::picture(const XoGeVector3d& direction, const XoGeMatrix3d& transform) {
    XoGiViewInfo view;
    view.direction = direction.normal();
    XoGiRecorder recorder(database());
    recorder.setView(view);
    recorder.setHonourLayers(true);
    for (const XoDbObjectId id : XoDbOpened<XoDbBlockTableRecord>(database()->modelSpaceId())->entityIds())
        recorder.draw(XoDbOpened<XoDbEntity>(id).get());
    Picture picture;
    for (const std::string& shownLine : pictureOf(recorder, transform)) {
        // Unlike in description(), the reference names are gone before exceptions are matched.
        const std::string line = withoutReferenceNames(shownLine);
        if (isCompared(line))
            picture.insert(line);
    }
    return picture;
}

// Skips the blocks that hold model space and the paper layouts, since they are spaces of the
// drawing and not inserted parts.
int Trial::blocksWithoutReferences() {
    const XoScriptLines blocks = shown(L"blocks");
    return static_cast<int>(std::ranges::count_if(blocks, [](const std::wstring& line) {
        return !line.starts_with(L"block *Model") && !line.starts_with(L"block *Paper") &&
               line.find(L"references 0") != std::wstring::npos;
    }));
}

int Trial::objectCount() {
    return static_cast<int>(shown(L"objects").size());
}

int Trial::undoSteps() const {
    return database()->journal()->undoDepth();
}

std::set<std::string> Trial::recordsIn(const wchar_t* file) {
    // Starts without default contents, so the names found come from the file.
    XoDbDatabase drawing({.defaultContents = false, .withoutDocument = true});
    EXPECT_EQ(drawing.readDwgFile(file), Volo::ErrorStatus::Ok);
    std::set<std::string> names;
    drawing.forEachObject(XoDbSymbolTableRecord::desc(), [&](XoDbObjectId id) {
        names.insert(xoToUtf8(XoDbOpened<XoDbSymbolTableRecord>(id)->name()));
    });
    // Walks nested dictionaries with a stack instead of recursion. Visited ones are not
    // remembered, so this relies on the dictionaries forming a tree.
    std::vector<XoDbObjectId> dictionaries{drawing.rootDictionaryId()};
    while (!dictionaries.empty()) {
        const XoDbOpened<XoDbDictionary> dictionary(dictionaries.back());
        dictionaries.pop_back();
        for (XoDbDictionaryIterator at(*dictionary); !at.done(); at.next()) {
            names.insert(xoToUtf8(at.name()));
            if (at.objectId().isKindOf(XoDbDictionary::desc()))
                dictionaries.push_back(at.objectId());
        }
    }
    return names;
}
