// Shows one file in the wave viewer, without the program around it.

#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/shell/korvan.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QScreen>

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    application.setApplicationName("waves");

    const QCommandLineOption size("size", "The size of the window.", "WIDTHxHEIGHT", "1400x700");
    const QCommandLineOption range("range", "The samples to show.", "FIRST-LAST");
    const QCommandLineOption picture("picture", "Write a picture of the window and end.", "PNG");
    QCommandLineParser arguments;
    arguments.setApplicationDescription("Shows a signal database, a raw capture or a value change dump.");
    arguments.addHelpOption();
    arguments.addOptions({size, range, picture});
    arguments.addPositionalArgument("FILE", "The file to open.");
    arguments.process(application);
    if (arguments.positionalArguments().size() != 1)
        arguments.showHelp(1);
    const QFileInfo file(arguments.positionalArguments().first());
    if (!file.exists()) {
        qCritical("%s doesn't exist.", qPrintable(file.filePath()));
        return 1;
    }

    SetApplicationLook();
    WorkFor::SetBoxes(!arguments.isSet(picture)); // nobody would answer
    const WorkFor script(WorkFor::Script);        // then a dump is imported anew without a question
    const auto print = [](const QString &text) { qCritical("%s", qPrintable(text)); };
    QObject::connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel, print);
    Korvan korvan;
    QObject::connect(&korvan, &Korvan::Log, print);
    const QStringList lengths = arguments.value(size).split('x');
    korvan.resize(lengths.first().toInt(), lengths.last().toInt());
    if (!arguments.isSet(size) && !arguments.isSet(picture)) // the window has a frame, too
        korvan.resize(korvan.size().boundedTo(korvan.screen()->availableSize() * 0.95));
    korvan.show();

    LoadFileResult loaded;
    korvan.LoadDataBase(file.absoluteFilePath(), &loaded);
    WavePanel *panel = korvan.GetWavePanel();
    const bool wantsWaves = arguments.isSet(range) || arguments.isSet(picture);
    if (wantsWaves && (!loaded.Wait() || !korvan.isVisible())) // the user may have closed it
        return 1;
    if (arguments.isSet(range)) {
        const QStringList samples = arguments.value(range).split('-');
        panel->Zoom(samples.first().toULongLong(), samples.last().toULongLong());
    }
    if (arguments.isSet(picture)) {
        panel->WaitForExactPicture();
        QCoreApplication::processEvents();
        return korvan.grab().save(arguments.value(picture)) ? 0 : 1;
    }
    return application.exec();
}
