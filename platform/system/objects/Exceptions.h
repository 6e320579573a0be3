// The exceptions of the class library, which are thrown by value. Callers in other libraries can catch them by type.
#pragma once

#include <exception>

class CException : public std::exception {
public:
    const char* what() const noexcept override { return "class library exception"; }
};

class CFileException : public CException {
public:
    explicit CFileException(int status) : m_status(status) {}
    int status() const { return m_status; }  // an XoFileStatus
    const char* what() const noexcept override { return "file exception"; }

private:
    int m_status;
};

class CArchiveException : public CException {
public:
    enum Cause { EndOfFile, BadClass, BadObject, BadCount, TooDeep, WriteFailed };
    explicit CArchiveException(Cause cause) : m_cause(cause) {}
    Cause cause() const { return m_cause; }
    const char* what() const noexcept override { return "archive exception"; }

private:
    Cause m_cause;
};

class CMemoryException : public CException {
public:
    const char* what() const noexcept override { return "out of memory"; }
};

class CInvalidArgException : public CException {
public:
    const char* what() const noexcept override { return "invalid argument"; }
};
