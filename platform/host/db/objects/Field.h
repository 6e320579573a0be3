// Fields compute the text of other objects. A field is stored in the extension dictionary of the object with the text,
// as kXoDbFieldKey. If the object has several texts, that entry is a dictionary with a field for each, under its name.
#pragma once

#include "host/db/Object.h"

class XoDbField : public XoDbObject {
    XO_CLASS(XoDbField)

public:
    const wchar_t* evaluatorId() const { return m_evaluator.c_str(); }
    const wchar_t* fieldCode() const { return m_code.c_str(); }
    const wchar_t* text() const { return m_text.c_str(); }  // result of the last evaluation
    Volo::ErrorStatus set(const wchar_t* evaluatorId, const wchar_t* code);
    Volo::ErrorStatus setText(const wchar_t* text);

protected:
    Volo::ErrorStatus fileOut(XoDbDwgFiler* filer) const override;
    Volo::ErrorStatus fileIn(XoDbDwgFiler* filer) override;

private:
    std::wstring m_evaluator, m_code, m_text;
};

inline constexpr wchar_t kXoDbFieldKey[] = L"XODB_FIELD";

class XoDbFieldEvaluator {
public:
    virtual ~XoDbFieldEvaluator();
    virtual Volo::ErrorStatus evaluate(const XoDbField& field, XoDbObjectId host, int context, std::wstring& text) = 0;
};
void xodbRegisterFieldEvaluator(const wchar_t* id, XoDbFieldEvaluator* evaluator);  // null unregisters it

// The extension of classes whose text a field can compute: texts, attributes and multi-line texts.
class XoDbFieldHostPE : public XoRxObject {
    XO_CLASS(XoDbFieldHostPE)

public:
    // `textName` is empty for the only text of the object.
    virtual Volo::ErrorStatus setFieldText(XoDbObject* host, const wchar_t* textName, const XoDbField& field) const;
};

// Evaluates the fields of the given objects, or of the whole drawing if `ids` is null. Fields without a registered
// evaluator keep their text.
Volo::ErrorStatus xodbEvaluateFields(XoDbDatabase* database, const XoDbObjectIdArray* ids, int context);
// Removes the fields of these evaluators. The objects keep the text.
Volo::ErrorStatus xodbConvertFieldsToText(XoDbDatabase* database, const XoArray<std::wstring>& evaluators,
                                          int flags = 0);
