// Called only by other modules.
#pragma once

#include "util/images/CommonImages.h"

// Checks whether a piece of code leaks system objects (drawing objects and user objects). Objects of the shared images
// are not counted.
//
//   ZelUiTestResourceLeaks check(L"options dialog");      // prints the result to the debugger at the end of the scope
class ZelUiTestResourceLeaks {
public:
    enum TemporaryMaps : int { kDrawingObjects = 1, kImageLists = 2, kDeviceContexts = 4, kMenus = 8 };

    // First deletes the temporary maps that `flags` select.
    explicit ZelUiTestResourceLeaks(const ZelRmCString& caseName, int flags = 0);
    virtual ~ZelUiTestResourceLeaks() { stop(); }
    ZelUiTestResourceLeaks(const ZelUiTestResourceLeaks&) = delete;
    ZelUiTestResourceLeaks& operator=(const ZelUiTestResourceLeaks&) = delete;

    // Deletes the objects that the window classes keep temporarily for handles of the system. The classes of this host
    // have no handles and keep no such objects, so there is nothing to delete for any flag.
    static void deleteTemporaryMaps(int flags);

    void start() { begin(L"start"); }
    void reset() { begin(L"reset"); }
    void stop() { compare(L"stop", true); }
    void report() { compare(L"report", false); }
    void printComparison();  // prints the latest comparison again

    void setCaseName(const ZelRmCString& name) { m_caseName = name; }
    ZelRmCString caseName() const;

    // Only lines up to this level are printed: 1 for differences (the default), 4 for each count, 5 for unchanged
    // counts.
    void setVerbosity(int level) { m_verbosity = level; }
    bool shouldOutput(int level) const { return level <= m_verbosity; }
    void output(int level, const wchar_t* text) const;
    int resultLevel() const { return m_resultLevel; }  // 4 after a difference was found
    void raiseResultLevel(int level) { m_resultLevel = std::max(m_resultLevel, level); }

protected:
    struct Counts {
        int drawingObjects = 0, userObjects = 0;
    };
    // The number of objects that the shared images added.
    virtual int expectedDrawingChange() const { return m_imagesAtStop.drawingObjects - m_imagesAtStart.drawingObjects; }
    virtual int expectedUserChange() const { return m_imagesAtStop.userObjects - m_imagesAtStart.userObjects; }

private:
    void begin(const wchar_t* label);
    void compare(const wchar_t* label, bool isLast);
    Counts countAll(const wchar_t* label);
    Counts countImages() const;

    const ZelCommonImages m_images;  // loads the shared images before the first count
    bool m_isStarted = false;
    int m_resultLevel = 0, m_verbosity = 1;
    Counts m_atStart, m_atStop, m_imagesAtStart, m_imagesAtStop;
    ZelRmCString m_caseName, m_message;
};
