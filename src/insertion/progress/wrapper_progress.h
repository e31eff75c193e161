#pragma once

#include "insertion/progress/insertion_progress_item.h"
#include "insertion/progress/step_list.h"

/// The steps of generating the wrapper for a Versal part.
class WrapperProgress : public StepList
{
public:
    enum Step : quint32 {
        CheckingConfiguration = 1,
        ConfiguringIpWrapper,
        GeneratingPinoutFile,
        GeneratingBlockDesignScripts,
        GeneratingProjectScripts,
        GeneratingWrapperFiles,
        StepsEnd,
    };

    explicit WrapperProgress(QWidget *parent = nullptr) : StepList(parent)
    {
        for (quint32 step = CheckingConfiguration; step < StepsEnd; ++step)
            AddRow(step, new InsertionProgressItem(Title(Step(step)), this));
    }

    static QString Title(Step step)
    {
        constexpr const char *titles[] = {"Checking configuration",     "Configuring IP wrapper",
                                          "Generating pinout file",     "Generating block design scripts",
                                          "Generating project scripts", "Generating wrapper files"};
        static_assert(std::size(titles) == StepsEnd - CheckingConfiguration, "A step lacks its title.");
        return tr(titles[step - CheckingConfiguration]);
    }
};
