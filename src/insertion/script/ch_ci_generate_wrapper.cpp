#include "insertion/script/ch_ci_generate_wrapper.h"

#include "insertion/script/job_answers.h"
#include "insertion/wrapper/generate_wrapper.h"

chCiGenerateWrapper::chCiGenerateWrapper(GenerateWrapper *step) : PanelScriptHandler("generate_wrapper")
{
    Get("instance_name", [step] { return step->getInstanceName(); });
    Set("instance_name", TextSetter(step, &GenerateWrapper::setInstanceName, instanceNameSet));
    Get("output_folder", [step] { return step->getOutputFolder(); });
    Set("output_folder", TextSetter(step, &GenerateWrapper::setOutputFolder, outputFolderSet));

    Execute("select", [step](const ScriptCmd &) {
        step->Select();
        return "Selected generate wrapper.";
    });
    Execute("start", [step](const ScriptCmd &) {
        const int code = step->StartGeneration(true);
        const QString failure = "Failed to generate the wrapper.";
        return code == 0                     ? ScriptAnswer()
               : step->LastError().isEmpty() ? JobFailure(failure, code, step->getInstanceName())
                                             : ScriptAnswer::Refusal(failure + '\n' + step->LastError());
    });
}
