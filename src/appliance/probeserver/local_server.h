#pragma once

#include <QByteArray>
#include <QString>

class VtCfg;
class VtCfgLink;

/// What has to be there before the program can log in on the local probe server.
namespace LocalServer
{
inline constexpr char userName[] = "local";

/// For the start of the program: where another account's server has the address, a simulated one gets
/// another, so that each account has its probe.
void ChooseAddress(const QString &tables = "/proc/net");

/// Null while the client has no record with the server's address.
VtCfgLink *Link(const VtCfg &cfg);
/// Adds that record, or the link that it lacks, and writes the client's file.
void MakeDefaultVantelClientCfg(VtCfg &cfg);

/// The bytes that log the local user in. A missing account is added to the server's file with random ones, so
/// all programs of this user agree on them. Empty when that fails.
QByteArray Password();

/// The server's file: a lab's own, or the simulated one.
QString Program();
/// The server outlives this program when another one uses it.
bool Start();
} // namespace LocalServer
