// The status that nearly every operation of the host and the modules returns.
#pragma once

#include <cstdint>

namespace Volo {

// The numbers are fixed: callers in other modules compare them.
enum class ErrorStatus : int32_t {
    Ok = 0,
    NotDone = 1,
    NotApplicable = 2,  // nothing to act on
    InvalidInput = 3,   // invalid or refused
    ServicesGone = 6,
    NoDocumentData = 11,
    MissingArgument = 15,
    NullObjectId = 16,
    NullProfile = 20,
    NotUsableHere = 21,
    KeyNotFound = 22,
    DuplicateKey = 23,
    AlreadyInState = 26,
    NoExtents = 30,
    NameNotFound = 33,  // or no object with that id
    NullObject = 34,    // no object, or one of the wrong kind
    OtherDocument = 35,
    WrongClass = 46,
    NotVisualFile = 53,
    FileNotFound = 76,
    WasErased = 80,
    OpenForWrite = 83,  // already open for write
    OnLockedLayer = 87,
    DuplicateRecordName = 95,
    RefusedByUser = 96,
    NoDatabase = 124,
    NoIterator = 130,
    OutOfRange = 151,
    DegenerateGeometry = 154,
    NoLevelChosen = 180,
    NotAttached = 222,
    AlreadyListed = 260,
    NotListed = 261,
    LockFailed = 320,
    LockVetoed = 321,
    InsertRefused = 325,
    NoCurrentDocument = 330,
    NoDictionary = 335,
    ServiceNotRegistered = 374,
    NullPointer = 505,
    NullHandle = 506,
    UseCreatedObject = 570,  // go through the object being created
    AlreadyThere = 20051,
    NotThere = 20052,
    EmptyPath = 20099,
    PreviewRefused = 20117,
    OpenForReadElsewhere = 21001,
    NotOpenForWrite = 21002,
    BlockInsideItself = 21003,
    DamagedDrawing = 21004,  // not a drawing, or damaged
    FileHeld = 21005,
    NameNotAllowedInVersion = 21006,
    NeedsOtherClass = 21007,  // the result would be an object of another class
    FileChanged = 21008,      // since it was read
    DiskFull = 21009,
    FileReadOnly = 21010,
    AccessDenied = 21011,
    ViewLocked = 21012,
    NotBuiltYet = 21099,
};

constexpr int32_t toNumber(ErrorStatus status) {
    return static_cast<int32_t>(status);
}

}  // namespace Volo

// Returns the text that the user sees, or "Error <number>" for a status without a text.
const wchar_t* voloErrorStatusText(Volo::ErrorStatus status);
