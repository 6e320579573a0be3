/*
 * Finds leaks by counting system objects at two moments and comparing the counts, less what the
 * shared images added. The first counts are taken by begin and the second by compare, which needs
 * a begin before it. The comparison works on the stored counts, so it can be printed again without
 * new counting. Text reaches the debugger only if its level is within the verbosity.
 */
#include "util/windows/ResourceLeaks.h"

#include "system/process/DebugOutput.h"
#include "system/text/Format.h"

namespace {

constexpr const wchar_t* kClassName = L"ZelUiTestResourceLeaks";
enum Level : int { kDifference = 1, kRawCounts = 4, kUnchanged = 5 };
constexpr int kLeakResult = 4;

// A negative number means that more was released than created, and it counts as a difference just
// as a leak does.
int appendVerdict(std::wstring& message, const wchar_t* kind, int leaked) {
    if (leaked > 0)
        message += xoFormat(L"%s resources leaked = %i", kind, leaked);
    else if (leaked < 0)
        message += xoFormat(L"extra %s resources released = %i", kind, -leaked);
    else
        message += xoFormat(L"%s resources unchanged", kind);
    return leaked ? kDifference : kUnchanged;
}

}  // namespace

ZelUiTestResourceLeaks::ZelUiTestResourceLeaks(const ZelRmCString& caseName, int flags) : m_caseName(caseName) {
    deleteTemporaryMaps(flags);
    start();
}

void ZelUiTestResourceLeaks::deleteTemporaryMaps(int) {}

ZelRmCString ZelUiTestResourceLeaks::caseName() const {
    return m_caseName.empty() ? ZelRmCString(L"<unnamed case>") : m_caseName;
}

void ZelUiTestResourceLeaks::output(int level, const wchar_t* text) const {
    if (text && shouldOutput(level))
        xoDebugPrint(text);
}

ZelUiTestResourceLeaks::Counts ZelUiTestResourceLeaks::countImages() const {
    Counts counts;
    m_images.estimateGuiObjects(counts.drawingObjects, counts.userObjects);
    return counts;
}

ZelUiTestResourceLeaks::Counts ZelUiTestResourceLeaks::countAll(const wchar_t* label) {
    const Counts counts = {xoGuiCount(XoGuiKind::Drawing), xoGuiCount(XoGuiKind::User)};
    m_message.format(L"[%s::%s] %s - GDI objects = %i, USER objects = %i\n", kClassName, label, caseName(),
                     counts.drawingObjects, counts.userObjects);
    output(kRawCounts, m_message.c_str());
    return counts;
}

void ZelUiTestResourceLeaks::begin(const wchar_t* label) {
    // The stop counts begin equal to the start counts, so by default a comparison printed before
    // any compare shows no change.
    m_atStop = m_atStart = countAll(label);
    m_imagesAtStop = m_imagesAtStart = countImages();
    m_isStarted = true;
    raiseResultLevel(0);
}

void ZelUiTestResourceLeaks::compare(const wchar_t* label, bool isLast) {
    // After a stop, a further one, such as that of the destructor, ends here and leaves the
    // results alone. The note appears only from verbosity 5.
    if (!m_isStarted) {
        m_message.format(L"[%s] %s - resource check has not been started.\n", kClassName, label);
        output(kUnchanged, m_message.c_str());
        return;
    }
    m_imagesAtStop = countImages();
    m_atStop = countAll(label);
    printComparison();
    m_isStarted = !isLast;
}

void ZelUiTestResourceLeaks::printComparison() {
    std::wstring message = xoFormat(L"[%s] %s - ", kClassName, caseName());
    // Growth from 100 to 107 objects, of which the images added 5, gives 107 - 5 - 100 = 2 leaked.
    const int drawingLevel =
        appendVerdict(message, L"GDI", m_atStop.drawingObjects - expectedDrawingChange() - m_atStart.drawingObjects);
    message += L", ";
    const int userLevel =
        appendVerdict(message, L"USER", m_atStop.userObjects - expectedUserChange() - m_atStart.userObjects);
    m_message = message + L".\n";
    // The lower level is the more urgent one. A difference in just one kind gives min(1, 5) = 1,
    // so the whole line is printed even at the default verbosity.
    const int level = std::min(drawingLevel, userLevel);
    if (level != kUnchanged)
        raiseResultLevel(kLeakResult);
    output(level, m_message.c_str());
}
