#include "waveviewer/exchange/sdf_export_dialog.h"

#include "capturetypes/capture_name.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/widgets/look.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/waves_cfg.h"

#include <QComboBox>
#include <QFileDialog>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace
{

constexpr const char *defaultFileName = "export";

/// Without a chosen format everything can be chosen, for a value change dump.
const ExportFormatRow &KindOf(SdfExportDialog::FileFormat format)
{
    static constexpr ExportFormatRow none = {ExportFileFormat::Vcd, "", "", true, true, true, false, "", ""};
    const auto *kind = std::ranges::find(exportFormats, format,
                                         [](const auto &row) { return SdfExportDialog::BitOf(row.value); });
    return kind == std::end(exportFormats) ? none : *kind;
}

} // namespace

SdfExportDialog::SdfExportDialog(SdfIntf *sdfIntf, const WavesCfg *wavesCfg, QWidget *parent)
    : QDialog(parent), sdfIntf(sdfIntf), wavesCfg(wavesCfg),
      run(std::make_shared<WavesExport>(sdfIntf, wavesCfg, this)), rows(new QFormLayout),
      samples(new QComboBox(this)), range(new QLineEdit(this)), signalChoice(new QComboBox(this)),
      outputFolder(new QLineEdit(this)), fileName(new QLineEdit(defaultFileName, this)),
      fileFormat(new QComboBox(this)), radix(new QComboBox(this)),
      exportButton(new QPushButton(tr("Export"), this))
{
    setObjectName("SdfExportDialog");
    setWindowTitle(tr("Export Waves"));
    setWindowIcon(QIcon(":/images/KorvanIcon.ico"));
    resize(578, 399);

    samples->addItems({"All samples", "Visible samples", "Range of captures", "Range of samples"});
    signalChoice->addItems({"All signals", "Visible signals", "Selected signals"});
    radix->addItems(ColumnOf(exportRadixes, &ExportRadixRow::label));
    // Numbers of more digits don't fit into a sample number.
    range->setValidator(new QRegularExpressionValidator(
        QRegularExpression(R"(^[0-9]{1,18}(?:(?:\s*,\s*|-)[0-9]{1,18})*$)"), range));
    outputFolder->setObjectName("outputFolder_lineEdit");
    outputFolder->setMinimumWidth(400);
    auto *browse = new QPushButton("...", this);
    browse->setObjectName("outputFolderBrowse_pushButton");
    browse->setFixedWidth(30);
    auto *folderRow = new QHBoxLayout;
    folderRow->addWidget(outputFolder);
    folderRow->addWidget(browse);

    const auto addTitle = [this](const QString &text) {
        if (rows->rowCount() > 0)
            rows->addItem(new QSpacerItem(20, 10, QSizePolicy::Minimum, QSizePolicy::Fixed));
        rows->addRow(SectionHeading(text, this));
    };
    const auto addRow = [this](const QString &text, auto *field, const char *name) {
        field->setObjectName(name);
        auto *label = new QLabel(text, this);
        label->setIndent(20);
        rows->addRow(label, field);
    };
    addTitle(tr("Selection"));
    addRow(tr("Samples"), samples, "range_comboBox");
    addRow(tr("Range"), range, "range_lineEdit");
    addRow(tr("Signals"), signalChoice, "signals_comboBox");
    addTitle(tr("Output"));
    addRow(tr("Output folder"), folderRow, "horizontalLayout_2");
    addRow(tr("File name"), fileName, "fileName_lineEdit");
    addRow(tr("File format"), fileFormat, "fileFormat_comboBox");
    addTitle(tr("Signals"));
    addRow(tr("Radix"), radix, "radix_comboBox");
    auto *cancel = new QPushButton(tr("Cancel"), this);
    cancel->setObjectName("cancel_pushButton");
    exportButton->setObjectName("export_pushButton");
    exportButton->setDefault(true);
    auto *buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(exportButton);
    auto *page = new QVBoxLayout(this);
    page->addLayout(rows);
    page->addStretch();
    page->addLayout(buttons);
    setTabOrder(outputFolder, browse);
    setTabOrder(cancel, exportButton);

    const auto showRange = [this] {
        rows->setRowVisible(range, GetSamples() >= ExportRangeType::Captures);
        EnableExport();
    };
    connect(samples, &QComboBox::currentIndexChanged, this, showRange);
    connect(range, &QLineEdit::textChanged, this, &SdfExportDialog::EnableExport);
    connect(fileFormat, &QComboBox::currentIndexChanged, this, &SdfExportDialog::EnableChoices);
    connect(browse, &QPushButton::clicked, this, &SdfExportDialog::Browse);
    connect(cancel, &QPushButton::clicked, this, &SdfExportDialog::close);
    connect(exportButton, &QPushButton::clicked, this, &SdfExportDialog::ExportByClick);
    connect(this, &QDialog::finished, this, &SdfExportDialog::Over);
    connect(run.get(), &WavesExport::Started, this, &QWidget::hide);
    connect(run.get(), &WavesExport::Progress, this, &SdfExportDialog::SdfExportProgress);
    connect(run.get(), &WavesExport::Log, this, &SdfExportDialog::Log);
    connect(run.get(), &WavesExport::Over, this, [this] {
        hide();
        setEnabled(true);
        emit Over();
    });

    SetAvailableFileFormats(~FileFormats(SdfCopy));
    fileFormat->setCurrentIndex(fileFormat->findData(Vcd));
    radix->setCurrentIndex(int(ExportRadix::Hexadecimal));
    LoadSettings();
    showRange();
}

SdfExportDialog::~SdfExportDialog() { run->Abandon(); }

void SdfExportDialog::EndExports()
{
    exportsEnded = true;
    AbortExport();
}

void SdfExportDialog::SetAvailableFileFormats(FileFormats formats)
{
    fileFormat->clear();
    for (const ExportFormatRow &kind : exportFormats)
        if (formats & BitOf(kind.value))
            fileFormat->addItem(kind.label, BitOf(kind.value));
}

void SdfExportDialog::EnableChoices()
{
    const ExportFormatRow &kind = KindOf(GetFileFormat());
    const std::pair<QWidget *, bool> choices[] = {
        {samples, kind.waves}, {signalChoice, kind.waves}, {fileName, kind.fileName}, {radix, kind.radix}};
    for (const auto &[field, enabled] : choices) {
        field->setEnabled(enabled);
        rows->labelForField(field)->setEnabled(enabled);
    }
    EnableExport();
}

bool SdfExportDialog::HasValidRange() const
{
    const bool counts = KindOf(GetFileFormat()).waves && GetSamples() >= ExportRangeType::Captures;
    return !counts || range->hasAcceptableInput();
}

void SdfExportDialog::EnableExport() { exportButton->setEnabled(HasValidRange()); }

void SdfExportDialog::showEvent(QShowEvent *event)
{
    FillEmptyFields();
    exportButton->setFocus();
    QDialog::showEvent(event);
}

/// The open project's. A viewer alone has none.
QString SdfExportDialog::DefaultExportFolder() const
{
    const QString folder = AppVolatileSettings::GetInstance()->Value(VolatileKeys::ProjectFolder);
    return folder.isEmpty() ? QFileInfo(sdfIntf->GetFileName()).absolutePath() : folder;
}

void SdfExportDialog::ProposeFolder(const QString &folder)
{
    outputFolder->setText(folder);
    proposedFolder = folder;
    proposedFor = DefaultExportFolder();
}

/// An export needs a folder and a name. A folder that nobody has chosen follows the open project.
void SdfExportDialog::FillEmptyFields()
{
    const QString folder = outputFolder->text();
    if (folder.isEmpty() || (folder == proposedFolder && proposedFor != DefaultExportFolder()))
        ProposeFolder(DefaultExportFolder());
    if (fileName->text().isEmpty() || fileName->text().endsWith('/'))
        fileName->setText(fileName->text() + defaultFileName);
}

void SdfExportDialog::Browse()
{
    const QString folder =
        QFileDialog::getExistingDirectory(nullptr, tr("Select Output Folder"), outputFolder->text());
    if (!folder.isEmpty())
        outputFolder->setText(folder);
}

void SdfExportDialog::LoadSettings()
{
    const KorvanPersistentSettings &settings = *KorvanPersistentSettings::GetInstance();
    range->setText(settings.getExportRange());
    if (const QString name = settings.getExportFileName(); !name.isEmpty())
        fileName->setText(name);
    // An unknown text changes nothing.
    samples->setCurrentText(settings.getExportRangeType());
    signalChoice->setCurrentText(settings.getExportSignals());
    fileFormat->setCurrentText(settings.getExportFileFormat());
    radix->setCurrentText(settings.getExportRadix());
}

void SdfExportDialog::StoreSettings() const
{
    KorvanPersistentSettings &settings = *KorvanPersistentSettings::GetInstance();
    settings.setExportRangeType(samples->currentText());
    settings.setExportRange(range->text());
    settings.setExportSignals(signalChoice->currentText());
    settings.setExportFileName(fileName->text());
    settings.setExportFileFormat(fileFormat->currentText());
    settings.setExportRadix(radix->currentText());
}

bool SdfExportDialog::Choose(QComboBox *list, int index)
{
    if (index < 0 || index >= list->count())
        return false;
    list->setCurrentIndex(index);
    StoreSettings();
    return true;
}

bool SdfExportDialog::SetSamples(Samples value) { return Choose(samples, int(value)); }

SdfExportDialog::Samples SdfExportDialog::GetSamples() const { return Samples(samples->currentIndex()); }

bool SdfExportDialog::SetRange(const QString &value)
{
    QString text = value;
    int cursor = 0;
    if (range->validator()->validate(text, cursor) != QValidator::Acceptable)
        return false;
    range->setText(value);
    StoreSettings();
    return true;
}

QString SdfExportDialog::GetRange() const { return range->text(); }

bool SdfExportDialog::SetOutputFolder(const QString &value)
{
    proposedFolder.clear();
    outputFolder->setText(value);
    return true;
}

QString SdfExportDialog::GetOutputFolder() const { return outputFolder->text(); }

bool SdfExportDialog::SetFileName(const QString &value)
{
    fileName->setText(value);
    StoreSettings();
    return true;
}

QString SdfExportDialog::GetFileName() const { return fileName->text(); }

bool SdfExportDialog::SetFileFormat(FileFormat value)
{
    return Choose(fileFormat, fileFormat->findData(value));
}

SdfExportDialog::FileFormat SdfExportDialog::GetFileFormat() const
{
    return FileFormat(fileFormat->currentData().toInt());
}

bool SdfExportDialog::SetRadix(Radix value) { return Choose(radix, int(value)); }

SdfExportDialog::Radix SdfExportDialog::GetRadix() const { return Radix(radix->currentIndex()); }

QString SdfExportDialog::UseSessionFolder()
{
    QString path = sdfIntf->Source() ? sdfIntf->Source()->getFileName() : QString();
    if (path.endsWith(".sdf"))
        path.chop(4);
    path = UsualName(path); // or each capture would leave another export
    const QString suffix = KindOf(GetFileFormat()).suffix;
    path += run->IsSource(path + suffix) ? "_export" + suffix : suffix;
    if (dynamic_cast<const SdfFileRemote *>(sdfIntf->Source()))
        path = QDir(DefaultExportFolder()).filePath(QFileInfo(path).fileName());
    ProposeFolder(QFileInfo(path).path());
    SetFileName(QFileInfo(path).fileName());
    return path;
}

bool SdfExportDialog::Export(const QStringList &names, QString *sessionPath)
{
    run->ForgetTold();
    return Run([&] {
        if (sessionPath)
            *sessionPath = UseSessionFolder();
        FillEmptyFields();
        ExportCfg cfg = Choices();
        cfg.signalChoice = names.isEmpty() ? ExportSignals::All : ExportSignals::Selected;
        if (!names.isEmpty())
            cfg.signalIds = SignalIds(names);
        return cfg;
    });
}

void SdfExportDialog::ExportByClick()
{
    Run([this] {
        FillEmptyFields();
        StoreSettings();
        ExportCfg cfg = Choices();
        cfg.asksFirst = true;
        if (!KindOf(GetFileFormat()).fileName) // the field is disabled, so it doesn't count
            cfg.outputFolder = outputFolder->text();
        return cfg;
    });
}

QList<quint32> SdfExportDialog::SignalIds(const QStringList &names)
{
    QList<quint32> signalIds;
    QStringList missing = names;
    for (const WaveCfg *wave : wavesCfg->AllWaves()) {
        // Under the name of both, the source of a swapped bus is meant.
        const bool hasNameOfSource = wave->getSwappedBus() && wave->getName() == wave->getSdfName();
        if (hasNameOfSource || !names.contains(wave->getName()))
            continue;
        signalIds.append(wave->getSignalId());
        missing.removeAll(wave->getName());
    }
    for (const SignalInfo *signal : sdfIntf->GetSignalInfoList()) { // of which no row has the name
        if (missing.removeAll(SdfIntf::OwnName(*signal)) > 0)
            signalIds.append(signal->getId());
    }
    for (const QString &name : std::as_const(missing))
        emit Log(run->Noted(tr("Wave %1 not found.").arg(name)), ZemLog::Warning);
    return signalIds;
}

bool SdfExportDialog::Run(const std::function<ExportCfg()> &choose)
{
    if (exportsEnded) {
        run->Noted(tr("The program is being closed."));
        return false;
    }
    if (!sdfIntf->IsInitialised()) {
        ZemMsgBox::information(nullptr, run->Noted(tr("No waves to export.")));
        return false;
    }
    if (!HasValidRange()) { // the choices of a script
        ZemMsgBox::critical(nullptr, tr("Range Error"),
                            run->Noted(tr("The range \"%1\" isn't valid.").arg(range->text())));
        return false;
    }
    setEnabled(false);
    return run->Run(choose); // the viewer may have been closed meanwhile
}

ExportCfg SdfExportDialog::Choices() const
{
    ExportCfg cfg;
    cfg.allSamples = GetSamples() == ExportRangeType::AllSamples;
    cfg.ranges = FindRanges();
    cfg.signalChoice = ExportSignals(signalChoice->currentIndex());
    const QFileInfo file(QDir(outputFolder->text()).filePath(fileName->text())); // it may begin with folders
    cfg.outputFolder = file.path();
    cfg.fileName = file.fileName();
    cfg.fileFormat = KindOf(GetFileFormat()).value;
    cfg.radix = GetRadix();
    return cfg;
}

QList<ExRange> SdfExportDialog::FindRanges() const
{
    switch (GetSamples()) {
    case ExportRangeType::AllSamples:
        return {ExRange(0, qint64(sdfIntf->GetNrOfSamples()) - 1)};
    case ExportRangeType::VisibleSamples:
        return {visible};
    default:
        break;
    }
    ExRangeParser parser;
    if (GetSamples() == ExportRangeType::Captures)
        parser.setCaptureWidth(qint64(sdfIntf->GetNrOfSamplesPerCaptures()));
    parser.setRange(range->text());
    return parser.getRanges();
}
