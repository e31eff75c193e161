#include "waveviewer/display/wave_drawing.h"

#include "signaldb/mem_to_str.h"
#include "waveviewer/display/analog_scale.h"
#include "waveviewer/display/panel_look.h"
#include "waveviewer/display/pixels.h"
#include "waveviewer/display/value_glyphs.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/wave_cfg.h"

#include <cstring>
#include <QtMath>
#include <vector>

namespace
{

/// Whether a summary holds more than one value.
bool HoldsChange(const WaveLook &look, const uchar *summary)
{
    if (look.foldingLevel == 0)
        return false;
    if (look.kind == WaveLook::Bit)
        return *summary & 4;
    const quint32 length = (look.widthInBits + 7) / 8;
    return std::memcmp(summary + 2 * length, summary + 3 * length, length) != 0; // the smallest, the largest
}

/// Goes over the changes in view, from left to right: first `take` for each value, then `draw` for the column
/// in which they stand. What is behind a value until the next column is in force there.
///
/// The value in force at the left edge is no change, and is left out, unless it sums up changes that reach
/// into the view. The changes of a summary may lie anywhere in its window, so it is taken in each column that
/// the window touches.
template <typename Take, typename Draw>
void ForEachColumn(const WaveLook &look, const QList<ValueRun> &runs, const Take &take, const Draw &draw)
{
    const int width = look.size.width();
    const quint64 windowLength = 1ULL << 4 * look.foldingLevel;
    const bool startsWithChanges =
        HoldsChange(look, runs.first().Values()) && *runs.first().Times() + windowLength > look.samples.first;
    int column = -1; // none yet
    quint64 nextStart = 0;
    for (const ValueRun &run : runs) {
        const quint64 *times = run.Times();
        const uchar *value = run.Values();
        const quint32 length = run.ValueLength();
        quint32 i = &run == &runs.first() && !startsWithChanges ? 1 : 0;
        value += i * length;
        for (; i < run.Count(); ++i, value += length) {
            if (times[i] >= nextStart) {
                if (column >= 0)
                    draw(column);
                column = look.samples.Column(times[i], width);
                if (column >= width)
                    return;
                nextStart = look.samples.StartOf(column + 1, width);
            }
            take(value);
            while (times[i] + windowLength > nextStart && HoldsChange(look, value)) {
                draw(column);
                if (++column == width)
                    return;
                nextStart = look.samples.StartOf(column + 1, width);
                take(value);
            }
        }
    }
    if (column >= 0)
        draw(column);
}

/// Where the value in force at the left edge starts: later than there before the first value of all.
int FirstColumn(const WaveLook &look, const QList<ValueRun> &runs)
{
    return look.samples.Column(*runs.first().Times(), look.size.width());
}

/// A line at the top for 1 and at the bottom for 0, a full one where the signal changes.
void DrawSingleBitLine(QImage &image, const WaveLook &look, const QList<ValueRun> &runs, int endColumn)
{
    const uchar lastBit = look.foldingLevel > 0 ? 2 : 1;
    Pixels pixels(image, look.LineThickness());
    const uchar *value = runs.first().Values();
    int x = FirstColumn(look, runs);
    int changing = x; // the first of the neighbouring columns with changes
    const auto drawChanges = [&] { pixels.Fill(changing, look.top, x - 1, look.bottom, look.line); };
    const auto drawLevel = [&](int end) {
        const int y = *value & lastBit ? look.top : look.bottom;
        pixels.Fill(x, y, end - 1, y, look.line);
    };

    const uchar *latest = value;
    ForEachColumn(
        look, runs, [&](const uchar *taken) { latest = taken; },
        [&](int column) {
            if (column > x) {
                drawChanges();
                drawLevel(column);
                changing = column;
            }
            x = column + 1;
            value = latest;
        });
    drawChanges();
    drawLevel(endColumn);
}

/// The hexagons of a bus, with the values that fit into them.
class BusCells
{
public:
    BusCells(QImage &image, const WaveLook &look)
        : look(look), pixels(image, look.LineThickness()), image(image),
          glyphs(ValueGlyphs::Instance(look.pixelRatio)), maxBevel(qRound(2 * look.pixelRatio)),
          slants(size_t(maxBevel) + 1)
    {
        const int middle = (look.top + look.bottom + 1) / 2;
        for (int bevel = 0; bevel <= maxBevel; ++bevel)
            for (int y = look.top; y <= look.bottom; ++y) {
                const int reach = y < middle ? middle - look.top : look.bottom - middle;
                slants[bevel].push_back(reach > 0 ? (std::abs(y - middle) * bevel * 2 + reach) / (2 * reach)
                                                  : 0);
            }
    }

    ~BusCells() { DrawSolid(); }

    void DrawLine(int x) { AddSolid(x, x); }

    /// The corners of neighbouring cells touch.
    void DrawCell(int x, int end, const uchar *value)
    {
        if (end - x < 2)
            return AddSolid(x, end);
        const int bevel = std::min(maxBevel, (end - x) / 2);
        for (int y = look.top; y <= look.bottom; ++y) {
            const int slant = slants[bevel][size_t(y - look.top)];
            pixels.Fill(x + slant, y, x + slant, y, look.line);
            pixels.Fill(end - slant, y, end - slant, y, look.line);
        }
        pixels.Fill(x + bevel, look.top, end - bevel, look.top, look.line);
        pixels.Fill(x + bevel, look.bottom, end - bevel, look.bottom, look.line);
        if (end - x >= minLabelledWidth)
            DrawLabel(
                QRect(QPoint(x + bevel, look.top + look.LineThickness()), QPoint(end - bevel, look.bottom)),
                value);
    }

private:
    static constexpr int minLabelledWidth = 8;

    /// Where values stand too close for cells, they are one block.
    void AddSolid(int x, int end)
    {
        if (x > solidEnd + 1) {
            DrawSolid();
            solidStart = x;
        }
        solidEnd = end;
    }
    void DrawSolid() { pixels.Fill(solidStart, look.top, solidEnd, look.bottom, look.line); }

    /// A value is shown whole or not at all.
    void DrawLabel(const QRect &place, const uchar *value)
    {
        const quint32 digits = look.radix == RadixBin ? look.widthInBits : (look.widthInBits + 3) / 4;
        const bool knownLength = look.radix == RadixBin || look.radix == RadixHex;
        const int room = place.width() + glyphs.Space(); // none is needed behind the last digit
        if (place.height() < glyphs.Height() ||
            (knownLength && quint32(room) < digits * quint32(glyphs.Width('0'))))
            return; // known before the text is made
        const QString text = ValueText(value, look.widthInBits, look.radix);
        const int width = glyphs.Width(text);
        if (room >= width)
            glyphs.Draw(image, place.left() + (room - width) / 2,
                        place.top() + (place.height() - glyphs.Height()) / 2, text, look.text);
    }

    const WaveLook &look;
    Pixels pixels;
    QImage &image;
    const ValueGlyphs &glyphs;
    const int maxBevel;
    int solidStart = 0;
    int solidEnd = -1;
    std::vector<std::vector<int>> slants; // of a cell's ends, for each of its rows
};

void DrawBusCells(QImage &image, const WaveLook &look, const QList<ValueRun> &runs, int endColumn)
{
    // A summary tells the last value behind the first one.
    const quint32 lastValue = look.foldingLevel > 0 ? (look.widthInBits + 7) / 8 : 0;
    BusCells cells(image, look);
    const uchar *value = runs.first().Values();
    int x = FirstColumn(look, runs);
    int changes = 0;
    const uchar *latest = value;
    ForEachColumn(
        look, runs,
        [&](const uchar *taken) {
            latest = taken;
            ++changes;
        },
        [&](int column) {
            if (column > x)
                cells.DrawCell(x, column, value + lastValue);
            if (column == x || changes > 1 || HoldsChange(look, latest)) // the column has several values
                cells.DrawLine(column);
            x = column;
            value = latest;
            changes = 0;
        });
    cells.DrawCell(x, endColumn, value + lastValue);
}

/// A stepped curve. Where many values share a column, it spans all of them.
void DrawAnalogLine(QImage &image, const WaveLook &look, const QList<ValueRun> &runs, int endColumn)
{
    const AnalogScale scale(look, look.bottom - look.top);
    const auto heightOf = [&](quint64 order) { return look.bottom - scale.Height(order); };
    // A summary has four parts: the first, the last, the smallest and the largest value.
    const quint32 lastValue = look.foldingLevel > 0 ? (look.widthInBits + 7) / 8 : 0;
    const quint32 length = std::max(1U, 4 * lastValue);

    Pixels pixels(image, look.LineThickness());
    quint64 last = scale.Order(runs.first().Values() + lastValue);
    quint64 lowest = last;
    quint64 highest = last;
    int x = FirstColumn(look, runs);
    int y = heightOf(last);
    ForEachColumn(
        look, runs,
        [&](const uchar *value) {
            for (quint32 part = 0; part < length; part += std::max(1U, lastValue)) {
                const quint64 order = scale.Order(value + part);
                lowest = std::min(lowest, order);
                highest = std::max(highest, order);
                if (part == lastValue)
                    last = order;
            }
        },
        [&](int column) {
            pixels.Fill(x, y, column, y, look.line);
            pixels.Fill(column, heightOf(highest), column, heightOf(lowest), look.line);
            x = column;
            y = heightOf(last);
            lowest = highest = last;
        });
    pixels.Fill(x, y, endColumn - 1, y, look.line);
}

} // namespace

WaveLook::WaveLook(const WaveCfg &wave, const SampleRange &samples, int width, double pixelRatio)
    : kind(wave.getWidthInBits() < 2 ? Bit
           : wave.getAnalog()        ? Analog
                                     : Bus),
      signalId(wave.getSignalId()), widthInBits(wave.getWidthInBits()), radix(wave.getRadix()),
      samples(samples), pixelRatio(pixelRatio),
      size(qCeil(width * pixelRatio), qCeil(wave.getHeight() * pixelRatio))
{
    const KorvanPersistentSettings *settings = KorvanPersistentSettings::GetInstance();
    if (kind == Analog) {
        analog = wave.getCfgAnalogWave();
        radix = wave.AnalogRadix();
    }
    top = qRound(settings->getWaveMarginTop() * pixelRatio);
    bottom = size.height() - qRound(settings->getWaveMarginBottom() * pixelRatio) - LineThickness();
    background = RowBackground(wave.getSelected()).rgb();
    line = settings->getWaveColor(wave.getWaveColor()).rgb();
    text = settings->getFontColor(Qt::white).rgb();
}

void DrawWave(QImage &image, const WaveLook &look, const std::vector<WaveStretch> &stretches)
{
    if (image.size() != look.size || !image.isDetached())
        image = QImage(look.size, QImage::Format_RGB32);
    image.fill(look.background);
    const auto draw = look.kind == WaveLook::Bit   ? DrawSingleBitLine
                      : look.kind == WaveLook::Bus ? DrawBusCells
                                                   : DrawAnalogLine;
    for (const auto &[runs, end] : stretches) {
        const int width = look.size.width();
        if (!runs.isEmpty() && !image.isNull())
            draw(image, look, runs, end > look.samples.last ? width : look.samples.Column(end, width));
    }
}

QString ValueText(const uchar *value, quint32 widthInBits, quint32 radix)
{
    const QString text = MemToStr::ToStr(value, widthInBits, ValueRadix(radix));
    return text.isEmpty() ? MemToStr::Hex(value, widthInBits) : text;
}
