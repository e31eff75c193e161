#pragma once

#include <QString>

// What this program calls itself, in one place for windows, files and the appliance's protocol.
inline constexpr char appName[] = "Zembrel Ruvir Client";
inline constexpr char appOrganisation[] = "ZEMBREL Labs";

inline constexpr quint32 appRelease = 0x020403; // one byte each for major, minor and patch
inline constexpr quint32 appBuildNumber = 260608;

/// The release as text: "2.4.3".
QString AppVersion();

/// "Build " and the build number.
QString AppBuild();
