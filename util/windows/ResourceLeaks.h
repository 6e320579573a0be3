#pragma once

#include "util/images/CommonImages.h"

// Tells whether a stretch of work leaves drawing objects or user objects behind. What the shared images take meanwhile
// doesn't count.
//
//   ZelUiTestResourceLeaks check(L"options dialog");      // until its end; the result is a line for the debugger
class ZelUiTestResourceLeaks {
public:
    // The flags name temporary handles to be dropped first; this system keeps none.
    explicit ZelUiTestResourceLeaks(const ZelRmCString& caseName, int flags = 0);
    virtual ~ZelUiTestResourceLeaks() { stop(); }
    ZelUiTestResourceLeaks(const ZelUiTestResourceLeaks&) = delete;
    ZelUiTestResourceLeaks& operator=(const ZelUiTestResourceLeaks&) = delete;

    void start() { begin(L"start"); }
    void reset() { begin(L"reset"); }
    void stop() { compare(L"stop", true); }
    void report() { compare(L"report", false); }
    void printComparison();  // of the latest counts, without counting again

    void setCaseName(const ZelRmCString& name) { m_caseName = name; }
    ZelRmCString caseName() const;

    // A line is told when its level is not above the verbosity, 1 at the start: 1 a difference, 4 each count, 5 no
    // difference.
    void setVerbosity(int level) { m_verbosity = level; }
    bool shouldOutput(int level) const { return level <= m_verbosity; }
    void output(int level, const wchar_t* text) const;
    int resultLevel() const { return m_resultLevel; }  // 4 once a difference was found
    void raiseResultLevel(int level) { m_resultLevel = std::max(m_resultLevel, level); }

protected:
    struct Counts {
        int drawingObjects = 0, userObjects = 0;
    };
    // How much the shared images grew.
    virtual int expectedDrawingChange() const { return m_imagesAtStop.drawingObjects - m_imagesAtStart.drawingObjects; }
    virtual int expectedUserChange() const { return m_imagesAtStop.userObjects - m_imagesAtStart.userObjects; }

private:
    void begin(const wchar_t* label);
    void compare(const wchar_t* label, bool isLast);
    Counts countAll(const wchar_t* label);
    Counts countImages() const;

    const ZelCommonImages m_images;  // keeps them from being loaded in between
    bool m_isStarted = false;
    int m_resultLevel = 0, m_verbosity = 1;
    Counts m_atStart, m_atStop, m_imagesAtStart, m_imagesAtStop;
    ZelRmCString m_caseName, m_message;
};
