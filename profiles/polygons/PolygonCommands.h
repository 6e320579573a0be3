// The commands on polygons, and what the context menu of polygons offers.
#pragma once

#include "ui/cmd/CommandGroup.h"

class ZelDbPolygon;
class ZelGeProfile;
class ZelStrObjIdList;

class ZelUiCmdPolygon : public ZelUiCmd {
public:
    using ZelUiCmd::addMenuImages;
    using ZelUiCmd::getContextMenu;
    CMenu* getContextMenu(XoRxClass* objectClass, const XoDbObjectIdArray& ids) override;  // null for other classes
    int onMenuCommand(int32_t item) override;
    void registerCommands(XoEdCommandStack* stack, const wchar_t* groupName) override;
    Volo::ErrorStatus setObjectDefaults(XoDbObject* object, XoDbDatabase* db) override;  // a square of 100
    void getServedClasses(XoArray<XoRxClass*>& classes) override;
    int addMenuImages(XoRxClass* objectClass, const XoDbObjectIdArray& ids, ZelUiCmdMenuImages& images) override;

    // --- PolygonCommands.cpp ---
    static void polygon();  // offers the others
    static void polygonAdd();
    static void polygonAddSelected();
    static void polygonProps();
    static void polygonModifyCmdLine();
    // False when the user gives up. The first takes what was selected before the command, unless told otherwise.
    static bool selectPolygon(int32_t message, XoDbObjectId& id, bool takesPickfirst = true);
    static bool selectPolygons(XoDbObjectIdArray& ids);

    // --- PolygonOperations.cpp ---
    static void polygonOp();  // offers the others
    static void polygonOpTrim();
    static void polygonOpDivide();
    static void polygonOpJoin();
    static void polygonOpSubtract();
    static void polygonOpIntersect();
    // The profile is in the polygon's coordinates. With `reuse` the polygon itself takes it, else a new one with its
    // properties; its location becomes the profile's first vertex. NullProfile for null.
    static Volo::ErrorStatus applyProfile(ZelDbPolygon& polygon, const ZelGeProfile* profile, bool reuse);
    // The same with a polygon for each area; only the first may reuse the one given.
    static Volo::ErrorStatus applyProfilePieces(ZelDbPolygon& polygon, const ZelGeProfile* profile, bool reuseFirst);

    // --- PolygonConversions.cpp ---
    static void polygonConvert();
    static void polygonConvertCmdLine();
    static void polygonToolToPline();
    static void polygonAsPolyline();
    // The dialog form shows the new polygons in the properties palette, the other asks for their style.
    static void convert(bool isDialogForm);
    static int askConversionTarget(int32_t& target);  // a PromptResult
    // Asks for polylines. The polygons are like the pattern; "styled" means that a style of their own is settled.
    static void convertPolylines(bool showsPalette, const ZelDbPolygon& pattern, bool isStyled);
    // Appends what was converted. Tells how many objects weren't. InvalidInput when the user named no style: nothing
    // is converted then.
    static Volo::ErrorStatus convertObjectsToPolygons(const XoDbObjectIdArray& sources, XoDbObjectIdArray& converted,
                                                      const ZelDbPolygon& pattern, bool showsPalette, bool isStyled);
    // InvalidInput after a cancel and for an unknown name. Unchanged in a drawing without styles.
    static Volo::ErrorStatus askPolygonStyle(XoDbObjectId& style);
    static void getPolygonStyles(ZelStrObjIdList& styles);  // of the working drawing

    // --- profiles/vertices ---
    static void polygonVertex();  // offers the next two
    static void polygonAddVertex();
    static void polygonRemoveVertex();
    static void polygonHideEdge();
    static void polygonShowEdge();
    static void editEdgeVisibility(bool hide);
};
