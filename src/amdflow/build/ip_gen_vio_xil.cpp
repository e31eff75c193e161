#include "amdflow/build/ip_gen_vio_xil.h"

#include "foundation/results/message_code.h"
#include "vendortool/links/shell_intf.h"

int IPGenVioXil::GenerateVioErrGen()
{
    constexpr char create[] = "create_ip -name vio -vendor xilinx.com -library ip -module_name vio_err_gen";
    constexpr char configure[] = "set_property -dict [list"
                                 " CONFIG.C_NUM_PROBE_IN {0}"
                                 " CONFIG.C_NUM_PROBE_OUT {6}"
                                 " CONFIG.C_PROBE_OUT2_WIDTH {10}"
                                 " CONFIG.C_PROBE_OUT3_WIDTH {2}"
                                 " CONFIG.C_PROBE_OUT4_WIDTH {16}"
                                 " CONFIG.C_PROBE_OUT5_WIDTH {4}"
                                 " CONFIG.C_EN_PROBE_IN_ACTIVITY {0}"
                                 "] [get_ips vio_err_gen]";
    QString reply;
    if (shell->SendCmd(create, &reply) != 0 || !reply.contains("vio_err_gen.xci"))
        return MessageCode::ErrorGeneratorNotGenerated;
    if (const int code = shell->SendCmd(configure, &reply, ShellIntf::defaultLimit, true))
        return code;
    shell->SendCmd("get_property CONFIG.C_NUM_PROBE_OUT [get_ips vio_err_gen]", &reply);
    return reply.toInt() == 6 ? 0 : MessageCode::ErrorGeneratorNotGenerated;
}
