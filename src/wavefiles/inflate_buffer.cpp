#include "wavefiles/inflate_buffer.h"

#include <zlib.h>

namespace
{

constexpr int zlibOrGzip = 32 + MAX_WBITS;

ZemRes Failure(const char *text)
{
    ZemRes result;
    result.AddErr(QString::fromLatin1(text), ZemResErr::Error, false);
    return result;
}

} // namespace

ZemRes InflateBuffer(QByteArrayView compressed, QByteArray &output, quint64 limit)
{
    output.clear();
    if (compressed.isEmpty())
        return {};
    // The output grows in steps of twice the input.
    const quint64 step = 2 * quint64(compressed.size());
    if (step > limit)
        return Failure("size may use more memory than intended when decompressing");

    z_stream stream{};
    if (inflateInit2(&stream, zlibOrGzip) != Z_OK)
        return Failure("inflate init failed");
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, &inflateEnd);
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(compressed.data()));
    stream.avail_in = uInt(compressed.size());

    quint64 produced = 0;
    int state = Z_OK;
    do {
        if (produced + step > limit)
            return Failure("size of output string will use more memory then intended when decompressing");
        output.resize(qsizetype(produced + step));
        stream.next_out = reinterpret_cast<Bytef *>(output.data() + produced);
        stream.avail_out = uInt(step);
        state = inflate(&stream, Z_FINISH);
        // A buffer error only says that there is no room or no input left.
        if (state != Z_OK && state != Z_STREAM_END && state != Z_BUF_ERROR)
            return Failure(stream.msg ? stream.msg : "the compressed data can't be read");
        produced += step - stream.avail_out;
    } while (stream.avail_out == 0 && state != Z_STREAM_END);
    if (state != Z_STREAM_END)
        return Failure("the compressed data lacks its end");
    output.resize(qsizetype(produced));
    return {};
}
