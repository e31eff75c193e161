#include "waveviewer/settings/gui_settings_dialog.h"

#include "foundation/widgets/look.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/actions/user_action.h"
#include "waveviewer/settings/shortcuts_widget.h"

#include <algorithm>
#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QFontDialog>
#include <QFormLayout>
#include <QIntValidator>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>

// The height is shown as if the spacing were the usual one, so it stays when the spacing changes.
static constexpr quint32 usualSpacing = 4;

GuiSettingsDialog::GuiSettingsDialog(QWidget *parent)
    : QDialog(parent), settings(KorvanPersistentSettings::GetInstance()), initial(DisplaySettings::Current()),
      done(new QPushButton(tr("Done"), this))
{
    setObjectName("GuiSettingsDialog");
    setWindowTitle(tr("Settings"));
    resize(800, 400);

    done->setObjectName("done_pushButton");
    done->setDefault(true);
    auto *reset = new QPushButton(tr("Reset Setttings"), this);
    reset->setObjectName("resetSettings_pushButton");
    reset->setAutoDefault(false);

    auto *keyboard = new ShortcutsWidget(this);
    keyboard->setObjectName("keyboard_widget");
    auto *pages = new QTabWidget(this);
    pages->setObjectName("settings_tabWidget");
    pages->addTab(MakeGlobalPage(), tr("Global"));
    pages->addTab(keyboard, tr("Keyboard"));

    connect(reset, &QPushButton::clicked, this, [this] {
        emit UserActionEvent(
            new UserAction(UserAction::FromWindow, UserAction::ResetSettings, UserAction::GuiThread));
        accept();
    });
    connect(done, &QPushButton::clicked, this, [this, keyboard] {
        if (keyboard->StoreCfg() == 0)
            accept();
        else
            ZemMsgBox::information(this, tr("File Error"),
                                   tr("Failed write to file %1").arg(KeyboardActionsSets::CfgFile()));
    });

    auto *buttons = new QHBoxLayout;
    buttons->addWidget(reset);
    buttons->addStretch();
    buttons->addWidget(done);
    auto *page = new QVBoxLayout(this);
    page->addWidget(pages);
    page->addLayout(buttons);
}

QWidget *GuiSettingsDialog::MakeGlobalPage()
{
    auto *page = new QWidget(this);

    auto *preset = new QComboBox(page);
    preset->setObjectName("colorPreset_comboBox");
    preset->addItems({tr("Custom Colors"), tr("Printer Friendly"), tr("Printer Friendly (Black & White)")});
    preset->setCurrentIndex(initial.colorPreset);
    connect(preset, &QComboBox::currentIndexChanged, this,
            [this](int index) { settings->setColorPreset(KorvanPersistentSettings::ColorPreset(index)); });

    const auto button = [&](const char *name, const QString &text,
                            const std::function<QDialog *()> &makeDialog) {
        auto *button = new QPushButton(text, page);
        button->setObjectName(name);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [makeDialog] {
            QDialog *dialog = makeDialog();
            dialog->setAttribute(Qt::WA_DeleteOnClose);
            dialog->open();
        });
        return button;
    };
    using Settings = KorvanPersistentSettings;
    const auto colorDialog = [this](const QString &title, const QColor &color,
                                    void (Settings::*store)(const QColor &)) {
        auto *dialog = new QColorDialog(color, this);
        dialog->setWindowTitle(title);
        connect(dialog, &QColorDialog::colorSelected, settings, store, Qt::DirectConnection);
        return dialog;
    };
    QPushButton *background =
        button("editBackgroundColor_pushButton", tr("Edit Background Color"), [=, this] {
            return colorDialog(tr("Select Background Color"), settings->getCustomBackGroundColor(),
                               &Settings::setCustomBackGroundColor);
        });
    QPushButton *waveColor =
        button("editDefaultWaveColor_pushButton", tr("Edit Default Wave Color"), [=, this] {
            return colorDialog(tr("Select Default Wave Color"), settings->getDefaultWaveColor(),
                               &Settings::setDefaultWaveColor);
        });

    const auto number = [&](const char *name, int lowest, int highest, quint32 usual, quint32 value) {
        auto *field = new QLineEdit(QString::number(value), page);
        field->setObjectName(name);
        field->setValidator(new QIntValidator(lowest, highest, field));
        field->setToolTip(
            tr("Value between %1 and %2, default value is %3.").arg(lowest).arg(highest).arg(usual));
        connect(field, &QLineEdit::textChanged, this, &GuiSettingsDialog::TakeNumbers);
        return field;
    };
    height = number("defaultWaveHeight_lineEdit", 18, 1024, 18,
                    initial.waveHeight + usualSpacing - initial.waveSpacing);
    spacing = number("waveSpacing_lineEdit", 2, 128, usualSpacing, initial.waveSpacing);

    QPushButton *font = button("font_pushButton", tr("Font"), [this] {
        QFont current = settings->getDefaultFont();
        current.setFamily(QFontInfo(current).family()); // the list doesn't know a font that another replaces
        auto *dialog = new QFontDialog(current, this);
        dialog->setWindowTitle(tr("Select Font"));
        connect(dialog, &QFontDialog::fontSelected, this,
                [this](const QFont &chosen) { settings->setDefaultFont(chosen); });
        return dialog;
    });

    auto *askForOrder = new QCheckBox(tr("Ask for the signal order"), page);
    askForOrder->setObjectName("askForOrder_checkBox");
    askForOrder->setChecked(settings->getShowBusSignalOrderDialog());
    connect(askForOrder, &QCheckBox::toggled, this,
            [this](bool on) { settings->setShowBusSignalOrderDialog(on); });

    auto *rows = new QFormLayout(page);
    rows->addRow(tr("Color Preset"), preset);
    rows->addRow(tr("Background Color"), background);
    rows->addRow(tr("Default Wave Color"), waveColor);
    rows->addRow(tr("Default Wave Height"), height);
    rows->addRow(tr("Wave Spacing"), spacing);
    rows->addRow(tr("Font"), font);
    rows->addRow(tr("Create Bus"), askForOrder);
    return page;
}

/// Stores them with every digit, but for those that are wrong.
void GuiSettingsDialog::TakeNumbers()
{
    for (QLineEdit *field : {height, spacing})
        ShowAsWrong(field, !field->hasAcceptableInput());
    done->setEnabled(height->hasAcceptableInput() && spacing->hasAcceptableInput());

    const quint32 spacingBefore = settings->getWaveSpacing();
    if (spacing->hasAcceptableInput())
        settings->setWaveSpacing(spacing->text().toUInt());
    const qint64 shownHeight = height->hasAcceptableInput()
                                   ? height->text().toUInt()
                                   : qint64(settings->getDefaultWaveHeight()) + usualSpacing - spacingBefore;
    settings->setDefaultWaveHeight(
        quint32(std::max<qint64>(0, shownHeight + settings->getWaveSpacing() - usualSpacing)));
}

void GuiSettingsDialog::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape)
        QDialog::keyPressEvent(event);
}
