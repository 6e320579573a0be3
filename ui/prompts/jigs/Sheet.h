// A prompt of several fields, each a prompt of its own. The sheet asks one after the other, goes on as each answer
// says, and is the client that draws the preview of its jig-driven fields.
//
//   class ZelUiPromptBox : public ZelUiPromptSheet {
//       ZelUiPromptPointDynamic m_corner{..., this};
//       ZelUiPromptAngleDynamic m_rotation{..., this};
//       ZelUiPromptBox() { addPrompt(&m_corner), addPrompt(&m_rotation); }
//       int fieldDraw(ZelUiPrompt* field, ZelStreamVolo& stream) override;
//   };
//
// Unless the tables say otherwise a value leads to the next field in order, and cancel or an empty answer end the
// sheet. Hooks run after the next field was chosen and may choose another with setNext.
#pragma once

#include <map>

#include "host/ge/Matrix3d.h"
#include "ui/prompts/jigs/JigClient.h"

class ZelRegistryInfo;

class ZelUiPromptSheet : public ZelUiPrJigBase {
public:
    enum Event : int32_t { Begins, Ends, FieldBegins, Value, Cancel, Empty, Keyword, Sample, Update, Draw };

    ZelUiPromptSheet() : ZelUiPrJigBase(nullptr, nullptr) {}
    ~ZelUiPromptSheet() override;  // ends a sheet that still runs

    // --- What sheets override; the defaults do nothing. What the hooks answer has no effect. ---
    int run() override;  // the last field's result
    int jigSampler(int32_t& isRefused) override;
    int jigUpdate() override;
    int jigDraw(ZelStreamVolo& stream) override;
    virtual int fieldSampler(ZelUiPrompt* field, int32_t& isRefused);
    virtual int fieldUpdate(ZelUiPrompt* field);
    virtual int fieldDraw(ZelUiPrompt* field, ZelStreamVolo& stream);
    virtual int onBegin();
    virtual int onEnd();
    virtual int onFieldBegin(ZelUiPrompt* field);
    virtual int onValue(ZelUiPrompt* field);
    virtual int onCancel(ZelUiPrompt* field);
    virtual int onNone(ZelUiPrompt* field);
    virtual int onKeyword(ZelUiPrompt* field);
    virtual void notify(int32_t event);
    // Which fields were used last: indices, the latest at the end. The subclass keeps them, for longer than the sheet
    // if it likes; null: no memory.
    virtual std::vector<uint16_t>* promptMemoryMRU();
    virtual void settingsStore(ZelRegistryInfo*& store, ZelRmCString& section);  // null: no settings

    // --- Fields: not owned, mostly members of the subclass. A null successor ends the sheet. ---
    void addPrompt(ZelUiPrompt* field);
    void addPrompt(ZelUiPrompt* field, ZelUiPrompt* afterValue, ZelUiPrompt* afterCancel);
    void addPrompt(ZelUiPrompt* field, ZelUiPrompt* afterValue, ZelUiPrompt* afterCancel, ZelUiPrompt* afterEmpty);
    void markPrompt(ZelUiPrompt* /*field*/) {}  // nobody asks for marks
    // A keyword that jumps to a field; with an owner only from there. Without such a keyword the field is asked again.
    void addKeyword(const wchar_t* keyword, ZelUiPrompt* target) { addKeyword(keyword, nullptr, target); }
    void addKeyword(const wchar_t* keyword, ZelUiPrompt* owner, ZelUiPrompt* target);
    ZelUiPrompt* current() const { return m_current; }
    ZelUiPrompt* next() const { return m_next; }
    void setNext(ZelUiPrompt* field) { m_next = field; }
    void setCurrent(ZelUiPrompt* field);                       // and remembers its use
    ZelUiPrompt* nextInOrder(const ZelUiPrompt* field) const;  // the first for null and for a stranger
    int indexOf(const ZelUiPrompt* field) const;               // -1 for these

    // --- For callers that drive the sheet: begin, goCurrent while there is a next field, end ---
    int begin();
    int goCurrent();
    void handleResult(int result);
    void end();
    void endIfActive();

    // --- Choosing by use: of two fields the one used later. Without memory of both nothing changes. ---
    void setNextFocusLRU(ZelUiPrompt* candidate);  // against the planned next field; never the current one
    bool preferMoreRecent(ZelUiPrompt*& field, ZelUiPrompt* other) const;  // true when it was replaced

    double readSetting(const wchar_t* key, double byDefault);
    int32_t readSetting(const wchar_t* key, int32_t byDefault);
    void writeSetting(const wchar_t* key, double value);
    void writeSetting(const wchar_t* key, int32_t value);

    // --- For previews: small shapes about the stream's origin ---
    // X to the right, Y up, Z towards the viewer.
    static XoGeMatrix3d& viewCoordinateSystem(XoGeMatrix3d& matrix, const XoGePoint3d& origin);
    static void pushViewTransform(ZelStreamVolo& stream, const XoGePoint3d& origin, double scale);
    static void drawLine(ZelStreamVolo& stream, double x1, double y1, double x2, double y2);
    static void drawArrow(ZelStreamVolo& stream, double size);  // its point at the origin
    static void drawCross(ZelStreamVolo& stream, double size);
    static void drawCircle(ZelStreamVolo& stream, double size);  // 0 counts as 1
    static constexpr double markerSize() { return 20; }
    // Both leave at once when the stream wants no more.
    static void showTip(ZelStreamVolo& stream, const wchar_t* text);  // at the cursor, until the user goes on
    static void pause(ZelStreamVolo& stream, int32_t milliseconds);

private:
    using Successors = std::map<const ZelUiPrompt*, ZelUiPrompt*>;
    struct SheetKeyword {
        ZelRmCString token;
        ZelUiPrompt *owner, *target;
    };
    ZelUiPrompt* afterKeyword() const;

    ZelUiPrompt *m_current = nullptr, *m_next = nullptr;
    bool m_isActive = false;
    int32_t m_lastStatus = PromptResult::Value;
    std::vector<ZelUiPrompt*> m_fields;
    Successors m_afterValue, m_afterCancel, m_afterEmpty;
    std::vector<SheetKeyword> m_keywords;
};
