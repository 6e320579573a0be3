// The group codes of ".dxf" files. Most codes have a different meaning in each kind of group, so they are listed by
// group.
#pragma once

inline constexpr double kXoDbDxfDegrees = 57.295779513082320877;  // in a radian; files store angles in degrees
inline constexpr char kXoDbDxfView[] = "MVIEW";  // begins the extended data that describes the view of a viewport

namespace XoDbDxfCode {

// In any group. A point has three codes: the one listed here for x, and those 10 and 20 above it for y and z.
enum : int {
    Start = 0,  // begins a group; the value is its name
    Name = 2,
    Handle = 5,
    Linetype = 6,
    Layer = 8,
    HeaderVariable = 9,
    Thickness = 39,
    LinetypeScale = 48,
    IsInvisible = 60,
    Color = 62,
    HasParts = 66,  // vertices or attributes follow, up to a SEQEND group
    IsInPaperSpace = 67,
    Flags = 70,            // see XoDbDxfFlag
    ClassName = 100,       // begins the values of one class of the object
    EmbeddedObject = 101,  // begins the values of an object inside this one
    Normal = 210,
    Lineweight = 370,
    TrueColor = 420,
    Transparency = 440,
    Comment = 999,
};

namespace ExtendedData {
enum : int {
    First = 1000,
    Text = 1000,
    Application = 1001,  // begins the data of an application
    Bracket = 1002,      // "{" or "}"
    Layer = 1003,
    Handle = 1005,
    Point = 1010,
    Real = 1040,
    Short = 1070,
    Long = 1071,
    Last = 1071,
};
}
namespace Table {
enum : int { RecordCount = 70 };
}
namespace LinetypeRecord {
enum : int {
    Description = 3,
    PatternLength = 40,
    Dash = 49,
    Alignment = 72,
    DashCount = 73,
    DashContent = 74,  // not 0 if the dash contains a text or a shape
};
}
namespace LayerRecord {
enum : int { IsPlottable = 290 };
}
namespace Header {
enum : int { Text = 3, Point = 10, Real = 40, Integer = 70 };
}
namespace DrawOrder {
enum : int { Entity = 331 };
}
namespace TextStyleRecord {
enum : int { Font = 3, AsianFont = 4, Height = 40, WidthFactor = 41, ObliqueAngle = 50, Mirroring = 71 };
}
namespace Block {
enum : int { ReferencePath = 1, Origin = 10 };
}

namespace Point {
enum : int { Position = 10 };
}
namespace Line {
enum : int { Start = 10, End = 11 };
}
namespace Arc {  // also for circles
enum : int { Center = 10, Radius = 40, StartAngle = 50, EndAngle = 51 };
}
namespace Face {  // also for SOLID and TRACE
enum : int { FirstCorner = 10, HiddenEdges = 70 };
}
namespace Polyline {
enum : int {
    ElevationPoint = 10,  // z is the elevation
    StartWidth = 40,      // for vertices without widths
    EndWidth = 41,
};
}
namespace Vertex {
enum : int { Position = 10, StartWidth = 40, EndWidth = 41, Bulge = 42 };
}
namespace LightPolyline {
enum : int { VertexX = 10, VertexY = 20, Elevation = 38, StartWidth = 40, EndWidth = 41, Bulge = 42, Width = 43 };
}
namespace Text {
enum : int {
    String = 1,
    Style = 7,
    Position = 10,
    AlignmentPoint = 11,
    Height = 40,
    WidthFactor = 41,
    Rotation = 50,
    ObliqueAngle = 51,
    Mirroring = 71,
    HorizontalMode = 72,
    VerticalMode = 73,
};
}
namespace Attribute {  // in addition to the codes of texts
enum : int { Tag = 2, Prompt = 3, VerticalMode = 74 };
}
namespace Insert {
enum : int {
    Position = 10,
    ScaleX = 41,
    ScaleY = 42,
    ScaleZ = 43,
    ColumnSpacing = 44,
    RowSpacing = 45,
    Rotation = 50,
    Columns = 70,
    Rows = 71,
};
}
namespace Viewport {
enum : int {
    Center = 10,
    ViewCenter = 12,
    ViewDirection = 16,
    ViewTarget = 17,
    Width = 40,
    Height = 41,
    LensLength = 42,
    FrontClip = 43,
    BackClip = 44,
    ViewHeight = 45,
    Twist = 51,
    Status = 68,  // 0 if the viewport is off
    Number = 69,
    ViewFlags = 90,
    FrozenLayer = 331,  // a handle, as is the next
    ClipBoundary = 340,
};
}

}  // namespace XoDbDxfCode

// The bits of XoDbDxfCode::Flags and other codes, by group.
namespace XoDbDxfFlag {

namespace Layer {
enum : int { Frozen = 1, FrozenInNewViewports = 2, Locked = 4 };
}
namespace Block {
enum : int { Anonymous = 1, ExternalReference = 4 };
}
namespace Polyline {
enum : int { Closed = 1, Spatial = 8, PolygonMesh = 16, PolyfaceMesh = 64, LinetypeGeneration = 128 };
}
namespace Vertex {
enum : int { ControlPoint = 16, Spatial = 32 };
}
namespace Attribute {
enum : int { Invisible = 1, Constant = 2 };
}
namespace Mirroring {
enum : int { Backwards = 2, UpsideDown = 4 };
}
namespace View {
enum : int { Perspective = 1, FrontClip = 2, BackClip = 4, FrontClipAwayFromEye = 16, Locked = 16384 };
}

}  // namespace XoDbDxfFlag
