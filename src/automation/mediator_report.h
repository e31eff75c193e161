#pragma once

#include <QtGlobal>

class QUuid;

/// Tells the local mediator on which port this program serves a console; 0 for none. Takes two seconds at
/// most. Nobody is told when that fails.
void ReplyMediator(quint16 mediatorPort, const QUuid &consoleUuid, quint16 port);
