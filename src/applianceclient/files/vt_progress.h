#pragma once

/// How far a transfer has come.
class VtProgress
{
public:
    enum Type { FileDownload };

    VtProgress() = default;
    VtProgress(Type type, int percent) : type(type), progress(percent) {}

    Type getType() const { return type; }
    /// From 0 to 100.
    int getProgress() const { return progress; }

private:
    Type type = FileDownload;
    int progress = 0;
};
