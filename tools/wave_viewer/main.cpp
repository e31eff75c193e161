// Shows one file in the wave viewer, without the program around it.

#include "foundation/system/termination_request.h"
#include "foundation/widgets/application.h"
#include "foundation/widgets/default_styles.h"
#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/shell/korvan.h"

#include <QCommandLineParser>
#include <QScreen>

int main(int argc, char *argv[])
{
    Application application(argc, argv);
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
    const bool isWatched = !arguments.isSet(picture); // else a dump is imported anew without a question
    WorkFor::SetBoxes(isWatched);
    const WorkFor asker(isWatched ? WorkFor::Click : WorkFor::Script);
    const auto print = [](const QString &text) { qCritical("%s", qPrintable(text)); };
    QObject::connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel, print);
    Korvan korvan;
    QObject::connect(&korvan, &Korvan::Log, print);
    const QStringList lengths = arguments.value(size).split('x');
    korvan.resize(lengths.first().toInt(), lengths.last().toInt());
    if (!arguments.isSet(size) && !arguments.isSet(picture)) // the window has a frame, too
        korvan.resize(korvan.size().boundedTo(korvan.screen()->availableSize() * 0.95));
    korvan.setAttribute(Qt::WA_DontShowOnScreen, !isWatched); // a click there could open a dialog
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
    const TerminationRequest termination; // the viewer stores its layout when it goes
    QObject::connect(&termination, &TerminationRequest::Received, &korvan, [&korvan] {
        korvan.AbortExport(); // whose end the program would await
        QCoreApplication::exit();
    });
    return application.exec();
}
