#include "applianceclient/vantel_client.h"

#include "applianceclient/engine/vt_engine_main.h"
#include "applianceclient/links/vt_link_choice.h"

#include <thread>

using namespace std::chrono_literals;

VantelClient::VantelClient(LoggingQObject *parent)
    : LoggingQObject(parent), pool(std::make_unique<VtVantelLinkPool>()),
      links(std::make_unique<VtLinkChoice>(*pool)), engine(std::make_unique<VtEngineMain>(this))
{
    closings.setMaxThreadCount(1);
    cfg.ReadCfg(); // without a file the client knows no appliance yet
    connect(engine.get(), &VtEngineMain::Log, this, &VantelClient::Log, Qt::DirectConnection);
    connect(engine.get(), &VtEngineMain::ReqAppClose, this, &VantelClient::ReqAppClose, Qt::DirectConnection);
}

VantelClient::~VantelClient()
{
    BeginShutDown(5s);
    engine->Stop();
    // Side by side, so that a silent appliance doesn't use up the time of the others.
    std::vector<std::jthread> farewells;
    for (const Link &link : pool->GetVantelLinks())
        farewells.emplace_back([this, record = link->getCfg()] { Reported(DisconnectUser(record)); });
}

void VantelClient::BeginShutDown(std::chrono::milliseconds time)
{
    // The calls first: once woken, a thread goes on to its farewell, which must not be cancelled.
    pool->BeginShutDown(QDeadlineTimer(time));
    ending.request_stop();
}

void VantelClient::AddHandler(ZemCmdHandler *handler) { engine->AddHandler(handler); }

void VantelClient::VtCmdSlot(VtCmd *cmd) { engine->VtCmdSlot(cmd); }

ZemRes VantelClient::Reported(ZemRes result)
{
    ReportErrors(result, [this](const QString &text, ZemLog::MessageType type, bool msgBox) {
        emit Log(text, type, msgBox && !ending.stop_requested());
    });
    return result;
}
