// Settings that commands keep from one run to the next. They are stored in named sections.
//
//   ZelRegDefsUi defaults(db, app, L"ZelPolygonAdd");
//   const double width = defaults.getLength(L"Width", defaults.isImperial() ? 720 : 18000);
#pragma once

#include <optional>

#include "system/text/Text.h"

class XoDbDatabase;
class ZelAppVrk;

// A section of an application's settings, which are the same in all drawings.
class ZelRegDefs {
public:
    ZelRegDefs(const ZelAppVrk* app, const wchar_t* name);
    virtual ~ZelRegDefs() = default;

    bool getFlag(const wchar_t* key, bool byDefault) const;
    int32_t getInt(const wchar_t* key, int32_t byDefault) const;
    double getReal(const wchar_t* key, double byDefault) const;
    double getAngle(const wchar_t* key, double byDefault) const;  // radians
                                                                  // Lengths are in drawing units.
    double getLength(const wchar_t* key, double byDefault) const;
    ZelRmCString getText(const wchar_t* key, const wchar_t* byDefault) const;
    void setFlag(const wchar_t* key, bool value);
    void setInt(const wchar_t* key, int32_t value);
    void setReal(const wchar_t* key, double value);
    void setAngle(const wchar_t* key, double value);
    void setLength(const wchar_t* key, double value);
    void setText(const wchar_t* key, const wchar_t* value);

    virtual bool isImperial() const;  // whether the working drawing needs imperial defaults

protected:
    virtual std::optional<ZelRmCString> read(const wchar_t* key) const;
    virtual void write(const wchar_t* key, const ZelRmCString& value);

    const ZelAppVrk* m_app;
    ZelRmCString m_name;

private:
    ZelRmCString applicationSection() const;
};

// A section that is stored in a drawing and not affected by undo. Without a drawing it is a section of the application.
class ZelRegDefsUi : public ZelRegDefs {
public:
    ZelRegDefsUi(XoDbDatabase* db, const ZelAppVrk* app, const wchar_t* name) : ZelRegDefs(app, name), m_database(db) {}
    bool isImperial() const override;

protected:
    std::optional<ZelRmCString> read(const wchar_t* key) const override;
    void write(const wchar_t* key, const ZelRmCString& value) override;

private:
    ZelRmCString section() const;
    XoDbDatabase* m_database;
};
