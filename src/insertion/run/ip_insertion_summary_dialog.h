#pragma once

#include <QDialog>

/// Tells what a run is about to do. The user can switch it off for good.
class IpInsertionSummaryDialog : public QDialog
{
public:
    struct Plan {
        bool insertion; // else the core is only generated
        bool implementation;
        bool bitstream;
    };
    explicit IpInsertionSummaryDialog(const Plan &plan, QWidget *parent = nullptr);

    /// Whether the user agrees: else it returns Rejected, and nothing may begin. Shows nothing when it or all
    /// message boxes are switched off.
    int exec() override;
};
