/*
 * Turns the rows in view into a PanelPicture. Paint measures the rows, finds those in view and
 * drops what is kept of the others; then PaintWaves reads values and draws images, and Paint puts
 * both beside the labels. Reading needs access to the database, while drawing works on the values
 * that the rows hold, in several threads. Where finer values matter, ReadExact fetches them in a
 * pool and calls changed, and the next Paint takes them over.
 */
#include "waveviewer/display/panel_painter.h"

#include "waveviewer/display/signed_summaries.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/text_width.h"

#include <QtConcurrentMap>

namespace
{

/// The level at which fewer than 17 summaries fall on a pixel, or the deepest one. Up to 16 samples for each
/// pixel are read as they are.
quint8 FoldingLevel(const WaveLook &look, int width, quint8 maxLevel)
{
    // The width has to be above 0, which PaintWaves checks. With 10000 samples for a pixel the
    // loop goes to 625 at level 2 and stops with 39 at level 3: the last division by 16 is left
    // out, so 39 stands for about 2 summaries.
    quint64 samplesPerPixel = (look.samples.Span() + 1) / quint64(width);
    if (samplesPerPixel <= 16 || maxLevel == 0)
        return 0;
    quint8 level = 1;
    for (; samplesPerPixel >= 272 && level < maxLevel; ++level)
        samplesPerPixel /= 16;
    // The summaries of signed values tell less (see SignedSummaries), so a first picture needs more of them.
    return look.kind == WaveLook::Analog && IsSigned(look.radix) ? level - 1 : level;
}

PreloadDataCriteria Blocks(quint32 signalId, quint8 foldingLevel, const SampleRange &samples)
{
    PreloadDataCriteria blocks;
    blocks.signalId = signalId;
    blocks.foldingLevel = foldingLevel;
    blocks.firstTimestamp = samples.first;
    blocks.lastTimestamp = samples.last;
    return blocks;
}

/// All values in view that can be read.
std::vector<WaveStretch> ReadWave(SdfIntf *sdfIntf, const WaveLook &look)
{
    // Reads from one gap to the next. With samples 0 to 999 and a gap from 300 to 399, the first
    // stretch gets the end 300 and the second is read from 400. There is at least one stretch,
    // even if it has no runs.
    std::vector<WaveStretch> stretches;
    for (quint64 first = look.samples.first;;) {
        stretches.push_back(
            {sdfIntf->GetValueRuns(look.signalId, look.foldingLevel, first, look.samples.last)});
        const std::optional<UnreadableStretch> gap = sdfIntf->Unreadable();
        if (gap)
            stretches.back().end = gap->first;
        if (!gap || gap->last >= look.samples.last)
            return stretches;
        first = gap->last + 1;
    }
}

LabelRow::Icon IconOf(const CfgObject &object)
{
    const bool expanded = object.getExpanded();
    if (object.getObjectType() == CfgObject::Group)
        return expanded ? LabelRow::UnfoldedGroup : LabelRow::FoldedGroup;
    const WaveCfg *wave = AsWave(&object);
    if (!wave)
        return LabelRow::NoIcon;
    if (wave->getWidthInBits() < 2)
        return LabelRow::SingleBit;
    return expanded ? LabelRow::UnfoldedBus : LabelRow::FoldedBus;
}

// MeasureRows and Paint both build their rows here, so the measured width fits the text and indent
// that are shown. A separator is indented by one level, whatever its own level is.
LabelRow NameRow(const CfgObject &object, bool shortNames)
{
    LabelRow row;
    row.separator = object.getObjectType() == CfgObject::Separator;
    row.indent = LabelRow::indentWidth * (row.separator ? 1 : object.getIndentLevel());
    row.icon = IconOf(object);
    row.text = VisibleName(object.getName(), shortNames);
    row.color = object.getNameColor();
    return row;
}

} // namespace

QString ValueAt(SdfIntf *sdfIntf, const WaveCfg &wave, quint64 sample)
{
    const SdfAccess access(sdfIntf);
    const QList<ValueRun> found = sdfIntf->GetValueRuns(wave.getSignalId(), 0, sample, sample);
    // A run that begins behind the sample says nothing about it, so it counts as no value.
    const bool hasValue = !found.isEmpty() && *found.first().Times() <= sample;
    return !hasValue ? QString() : ValueText(found.first().Values(), wave.getWidthInBits(), wave.getRadix());
}

int PanelPainter::MeasureRows(ViewPort &viewPort)
{
    const QList<CfgObject *> objects = wavesCfg->Objects();
    const bool shortNames = wavesCfg->getShortSignalNames();
    // A list of rows is made anew whenever it changes.
    if (measuredRows && measuredRows->constData() == objects.constData() && measuredShortNames == shortNames)
        return nameWidth;
    // Holding the list keeps its memory in use, so a later list can't turn up at the same address
    // and pass for this one. The objects in it are not looked at again.
    measuredRows = objects;
    measuredShortNames = shortNames;

    constexpr int spaceBelow = 5;
    // FindVisible searches by these offsets, so they have to be right before Paint gets there.
    wavesCfg->UpdateVerticalOffsets();
    wavesCfg->UpdateObjectWidths();
    LetterWidthCache letters(KorvanPersistentSettings::GetInstance()->getDefaultFont());
    nameWidth = 0;
    int height = spaceBelow;
    for (const CfgObject *object : objects) {
        const LabelRow row = NameRow(*object, shortNames);
        const int textWidth = shortNames ? letters.Width(row.text) : object->getNameStringWidth();
        nameWidth = std::max(nameWidth, row.TextStart() + textWidth);
        height += int(object->getHeight());
    }
    viewPort.SetSceneHeight(height);
    return nameWidth;
}

// Needs rows in the order of their offsets, as it searches by halves. With top 100 and height 50,
// a row from 80 to 100 is left out, one that begins at 149 is in, and one at 150 is out.
QList<CfgObject *> PanelPainter::FindVisible(int top, int height) const
{
    const QList<CfgObject *> objects = wavesCfg->Objects();
    const auto endsAbove = [top](const CfgObject *object) {
        return int(object->getVerticalOffset() + object->getHeight()) <= top;
    };
    const auto first = std::ranges::partition_point(objects, endsAbove);
    const auto last = std::ranges::partition_point(first, objects.end(), [=](const CfgObject *object) {
        return int(object->getVerticalOffset()) < top + height;
    });
    return QList<CfgObject *>(first, last);
}

PanelPicture PanelPainter::Paint(ViewPort &viewPort, std::optional<quint64> marker)
{
    PanelPicture picture;
    const SdfIntf *sdfIntf = wavesCfg->getSdfIntf();
    picture.hasDatabase = sdfIntf->IsInitialised();
    picture.samplesPerCapture = sdfIntf->GetNrOfSamplesPerCaptures();
    picture.triggerPosition = sdfIntf->GetTriggerPosition();
    picture.samples = viewPort.Samples();
    if (picture.hasDatabase)
        picture.timeLabel = TimeLabel(wavesCfg->getSdfUnit(), wavesCfg->getViewerUnit());

    picture.nameWidth = MeasureRows(viewPort);
    const int top = viewPort.VerticalOffset();
    const QList<CfgObject *> visible = FindVisible(top, viewPort.Size().height());
    wavesCfg->SetVisibleObjects(visible);
    // Rows that went out of view stay behind in the old map and go with it, and so does their
    // claim on values still being read. A row that is new in view starts empty.
    std::unordered_map<quint32, Row> inView;
    for (const CfgObject *object : visible)
        inView[object->getObjectId()] = std::move(rows[object->getObjectId()]);
    rows = std::move(inView);
    // Has to come before the labels: it sets the current values and the images that the loop below
    // copies.
    PaintWaves(picture.samples, viewPort.Size().width(), viewPort.PixelRatio(), marker);

    LetterWidthCache letters(KorvanPersistentSettings::GetInstance()->getDefaultFont());
    for (const CfgObject *object : visible) {
        LabelRow name = NameRow(*object, measuredShortNames);
        name.objectId = object->getObjectId();
        name.top = int(object->getVerticalOffset()) - top;
        name.height = int(object->getHeight());
        name.selected = object->getSelected();

        LabelRow value = name;
        value.indent = 0;
        value.icon = LabelRow::NoIcon;
        value.separator = false;
        value.text.clear();
        if (const WaveCfg *wave = AsWave(object)) {
            value.text = wave->getValueCurrent();
            value.color = wave->getValueColor();
            picture.valueWidth = std::max(picture.valueWidth, letters.Width(value.text));
            picture.waves.append({name.top, rows[name.objectId].image});
        }
        picture.names.append(name);
        picture.values.append(value);
    }
    return picture;
}

void PanelPainter::PaintWaves(const SampleRange &samples, int width, double pixelRatio,
                              std::optional<quint64> marker)
{
    SdfIntf *sdfIntf = wavesCfg->getSdfIntf();
    for (auto &[id, row] : rows)
        if (row.look.samples != samples)
            row.exact.reset(); // ends what is being read for another zoom
    // Pointers to elements of an unordered_map stay valid when others are inserted, so rows can be
    // collected here while the loop goes on.
    std::vector<Row *> toLoad;
    std::vector<Row *> toDraw;
    {
        const SdfAccess access(sdfIntf, true);
        if (!sdfIntf->IsInitialised())
            return;
        std::vector<std::pair<WaveCfg *, Row *>> toRead;
        QList<PreloadDataCriteria>
            blocks; // asked for in one go, which counts when the appliance has the database
        for (WaveCfg *wave : wavesCfg->VisibleWaves()) {
            Row &row = rows[wave->getObjectId()];
            WaveLook look(*wave, samples, width, pixelRatio);
            if (width > 0) // else all that is stored would be read
                look.foldingLevel = FoldingLevel(look, width, sdfIntf->MaxFoldingLevel(look.signalId));
            // The values may be touched once done is marked, since the reading thread writes them
            // before that.
            const bool isExactNow = row.exact && row.exact->done.IsDone();
            if (isExactNow)
                row.values = std::exchange(row.exact, nullptr)->values;
            // Reads again for a look that needs other values, or to fill a gap. A row that just
            // got its exact values is drawn with them first, even if it had a gap. With the same
            // values but another look it is only drawn, and otherwise its image stays.
            if (width > 0 && (!look.SharesValues(row.look) || (row.hasGap && !isExactNow))) {
                toLoad.push_back(&row);
                blocks.append(Blocks(look.signalId, look.foldingLevel, samples));
            } else if (width > 0 && (isExactNow || row.look != look)) {
                toDraw.push_back(&row);
            }
            if (width > 0)
                row.look = look;
            const ShownValue value = {look.signalId, wave->getRadix(), marker};
            if (row.value != value) {
                row.value = value;
                toRead.emplace_back(wave, &row);
                // The marker may be out of view, and its value is read at level 0 rather than from
                // summaries, so it needs a block of its own.
                if (marker)
                    blocks.append(Blocks(look.signalId, 0, {*marker, *marker}));
            }
        }
        sdfIntf->PreloadData(blocks);

        for (const auto &[wave, row] : toRead) {
            wave->setValueCurrent(marker ? ValueAt(sdfIntf, *wave, *marker) : QString());
            if (wave->getValueCurrent().isEmpty())
                row->value = {}; // to be read again
        }
        for (Row *row : toLoad) {
            row->values = ReadWave(sdfIntf, row->look);
            toDraw.push_back(row);
        }
    }
    // Rows that are merely drawn again are left out: their finer values are already there or still
    // on the way.
    for (Row *row : toLoad)
        ReadExact(*row);
    QtConcurrent::blockingMap(toDraw, [](Row *row) {
        // The last picture shares the pixels of image, and QImage would copy them before a change.
        // After the swap, the third picture is drawn over the first.
        std::swap(row->image, row->imageBefore);
        DrawWave(row->image, row->look, row->values);
        // The first stretch is enough to look at, since ReadWave gives it an end as soon as there
        // is a gap. No runs at all also count as a gap.
        row->hasGap = row->values.front().runs.isEmpty() || row->values.front().end != WaveStretch().end;
    });
}

/// The first picture doesn't wait for the spikes of signed curves.
void PanelPainter::ReadExact(Row &row)
{
    // Comes before the early return, so that a result for the former values can't replace those
    // just read.
    row.exact.reset();
    if (!SignedSummaries::Matter(row.look, row.values))
        return;
    row.exact = std::make_shared<ExactValues>();
    // The task works on copies and holds its result weakly. When the row lets go of exact, wanted
    // expires, which tells the reader that nobody waits for it.
    reading.start([this, wanted = std::weak_ptr(row.exact), look = row.look, values = row.values] {
        const SignedSummaries summaries(wavesCfg->getSdfIntf(), look, [&] { return !wanted.expired(); });
        std::vector<WaveStretch> exact = summaries.Exact(values);
        // From here on the result stays alive even if the row drops it. It is marked as done
        // before changed is called, so a picture made in answer finds it finished.
        if (const std::shared_ptr<ExactValues> result = wanted.lock()) {
            result->values = std::move(exact);
            result->done.MarkDone();
            if (changed)
                changed();
        }
    });
}

void PanelPainter::ForgetValues()
{
    // Clearing first makes the results unwanted, so the wait needn't last until all of them are
    // read.
    rows.clear();
    WaitForExactValues();
}

void PanelPainter::WaitForExactValues()
{
    // This covers tasks that are still queued, too.
    RunBesideGuiThread([this] { reading.waitForDone(); });
}
