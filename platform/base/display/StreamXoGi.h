// Draws into a drawing context of the host. Product entities, previews and highlights reach the screen through this
// stream. Hidden layers are left out by the host, not by the stream.
#pragma once

#include "base/display/StreamVolo.h"

class ZelStreamXoGi : public ZelStreamVolo {
    XO_CLASS(ZelStreamXoGi)

public:
    ZelStreamXoGi();  // draws nothing until it has a context
    // The stream starts with the context's traits. Its destructor restores them in the context.
    ZelStreamXoGi(XoDbDatabase* database, XoGiCommonDraw* context);
    ~ZelStreamXoGi() override;

    virtual bool styleQuery() const;  // returns whether the view shades objects; false by default

    void setContext(XoGiCommonDraw* context);
    XoGiCommonDraw* context() const { return m_context; }

    using ZelStreamVolo::text;
    void text(const XoGePoint3d& position, const XoGeVector3d& normal, const XoGeVector3d& direction,
              const wchar_t* string, int length, bool isRaw, double height, double widthFactor,
              double oblique) override;
    void body(const Ostrel::Body& body) override;
    void circularArc(const XoGeCircArc3d& arc) override;
    void polygon(const XoGePoint3d* vertices, const uint8_t* edgeFlags, int count) override;
    void polyline(const XoGePoint3d* vertices, int count, bool isClosed, int kind, int64_t marker) override;
    int lineSegment(const XoGePoint3d& start, const XoGePoint3d& end) override;
    int regenType() const override;
    bool isPerspective() const override;
    int visualStyleType() const override;
    bool isStopped() const override;
    void flush() override;  // restores the context's traits
    void endlessLine(const XoGePoint3d& point, const XoGeVector3d& direction, bool isRay) override;

private:
    XoGiGeometry* prepare(int64_t marker = 0);  // sets the context's traits; returns null without a context

    XoGiCommonDraw* m_context = nullptr;
    XoGiTraits m_contextTraits;
};
