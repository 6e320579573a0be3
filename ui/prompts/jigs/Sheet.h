// A prompt with several fields, which are prompts themselves. The sheet asks one after the other; each answer decides
// which one is next. It is also the client that draws the previews of its jig-driven fields.
//
//   class ZelUiPromptBox : public ZelUiPromptSheet {
//       ZelUiPromptPointDynamic m_corner{..., this};
//       ZelUiPromptAngleDynamic m_rotation{..., this};
//       ZelUiPromptBox() { addPrompt(&m_corner), addPrompt(&m_rotation); }
//       int fieldDraw(ZelUiPrompt* field, ZelStreamVolo& stream) override;
//   };
//
// By default, a value leads to the next field in order, and a cancel or an empty answer ends the sheet. The arguments
// of addPrompt and addKeyword change that. Hooks run after the next field was chosen, and can choose another one with
// setNext.
#pragma once

#include <map>

#include "host/ge/Matrix3d.h"
#include "ui/prompts/jigs/JigClient.h"

class ZelRegistryInfo;

class ZelUiPromptSheet : public ZelUiPrJigBase {
public:
    enum Event : int32_t { Begins, Ends, FieldBegins, Value, Cancel, Empty, Keyword, Sample, Update, Draw };

    ZelUiPromptSheet() : ZelUiPrJigBase(nullptr) {}
    ~ZelUiPromptSheet() override;  // ends the sheet if it is still running

    // --- Sheets override these; by default, they do nothing. The results of the hooks are ignored. ---
    int run() override;  // returns the result of the last field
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
    // The indices of the fields in the order of their use, the latest at the end. The subclass owns the list, which can
    // outlive the sheet. Null means that nothing is remembered.
    virtual std::vector<uint16_t>* promptMemoryMRU();
    // Null means that there are no settings.
    virtual void settingsStore(ZelRegistryInfo*& store, ZelRmCString& section);

    // --- Fields are not owned; most are members of the subclass. A null successor ends the sheet. ---
    void addPrompt(ZelUiPrompt* field);
    void addPrompt(ZelUiPrompt* field, ZelUiPrompt* afterValue, ZelUiPrompt* afterCancel);
    void addPrompt(ZelUiPrompt* field, ZelUiPrompt* afterValue, ZelUiPrompt* afterCancel, ZelUiPrompt* afterEmpty);
    void markPrompt(ZelUiPrompt* /*field*/) {}  // does nothing: sheets have no use for marks
    // Adds a keyword that leads to `target`. With an owner, it only works in that field. After any other keyword, the
    // same field is asked again.
    void addKeyword(const wchar_t* keyword, ZelUiPrompt* target) { addKeyword(keyword, nullptr, target); }
    void addKeyword(const wchar_t* keyword, ZelUiPrompt* owner, ZelUiPrompt* target);
    ZelUiPrompt* current() const { return m_current; }
    ZelUiPrompt* next() const { return m_next; }
    void setNext(ZelUiPrompt* field) { m_next = field; }
    void setCurrent(ZelUiPrompt* field);  // also updates the memory of used fields
    // The first one for null and for prompts that aren't fields.
    ZelUiPrompt* nextInOrder(const ZelUiPrompt* field) const;
    int indexOf(const ZelUiPrompt* field) const;  // -1 for null and for prompts that aren't fields

    // --- For callers that run the sheet step by step: begin, then goCurrent while there is a next field, then end ---
    int begin();
    int goCurrent();
    void handleResult(int result);
    void end();
    void endIfActive();

    // --- Choosing the field that was used more recently. If neither was used yet, nothing changes. ---
    void setNextFocusLRU(ZelUiPrompt* candidate);  // compares it with the next field; must not be the current one
    bool preferMoreRecent(ZelUiPrompt*& field, ZelUiPrompt* other) const;  // returns true if `field` was replaced

    double readSetting(const wchar_t* key, double byDefault);
    int32_t readSetting(const wchar_t* key, int32_t byDefault);
    void writeSetting(const wchar_t* key, double value);
    void writeSetting(const wchar_t* key, int32_t value);

    // --- For previews: small shapes about the stream's origin ---
    // X points right, Y up, and Z towards the viewer.
    static XoGeMatrix3d& viewCoordinateSystem(XoGeMatrix3d& matrix, const XoGePoint3d& origin);
    static void pushViewTransform(ZelStreamVolo& stream, const XoGePoint3d& origin, double scale);
    static void drawLine(ZelStreamVolo& stream, double x1, double y1, double x2, double y2);
    static void drawArrow(ZelStreamVolo& stream, double size);  // with its tip at the origin
    static void drawCross(ZelStreamVolo& stream, double size);
    static void drawCircle(ZelStreamVolo& stream, double size);  // 0 means 1
    static constexpr double markerSize() { return 20; }
    // Both do nothing if the stream was stopped.
    static void showTip(ZelStreamVolo& stream, const wchar_t* text);  // at the cursor, until the next move or click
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
