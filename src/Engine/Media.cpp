#include "Engine/Media.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libavutil/dict.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cmath>

#include "Engine/Http.h"

namespace Engine {
namespace {

constexpr int MostRate = 768'000;         // of sound; a second of it is kept ready
constexpr float Loudest = 4;              // what music reaches; 1 is a loudspeaker's all
constexpr int64_t MostUnheard = 8 << 20;  // bytes of a stream without any sound

// A connection to a station, for its sound or a playlist, which may name any other address: files stay closed to it.
// Who sends megabytes without any sound would fill the memory: with a cover, or a list that never ends.
struct Line {
    AVIOContext* from;
    int64_t& unheard;

    static int Open(AVFormatContext* context, AVIOContext** line, const char* url, int flags,
                    AVDictionary** given) {
        constexpr auto patience = "8000000";  // microseconds
        AVDictionary* options = nullptr;
        if (given) av_dict_copy(&options, *given, 0);
        av_dict_set(&options, "protocol_whitelist", "http,https,tcp,tls,crypto", 0);
        av_dict_set(&options, "rw_timeout", patience, 0);
        if (Http::NeedsNoProxy(url)) av_dict_set(&options, "http_proxy", "", 0);
        AVIOContext* from = nullptr;
        const int result = avio_open2(&from, url, flags, &context->interrupt_callback, &options);
        av_dict_free(&options);
        if (result < 0) return result;
        constexpr int room = 32 << 10;
        auto& unheard = *static_cast<int64_t*>(context->opaque);
        *line = avio_alloc_context(static_cast<uint8_t*>(av_malloc(room)), room, 0, new Line{from, unheard},
                                   Read, nullptr, nullptr);
        return 0;
    }
    static int Read(void* line, uint8_t* to, int most) {
        auto& [from, unheard] = *static_cast<Line*>(line);
        const int count = avio_read_partial(from, to, most);
        unheard += std::max(count, 0);
        return unheard > MostUnheard ? AVERROR_INVALIDDATA : count;
    }
    static int Close(AVFormatContext*, AVIOContext* line) {
        auto* it = static_cast<Line*>(line->opaque);
        avio_close(it->from);
        delete it;
        av_freep(&line->buffer);
        avio_context_free(&line);
        return 0;
    }
};

struct Free {
    void operator()(AVIOContext* it) const { Line::Close(nullptr, it); }
    void operator()(AVFormatContext* it) const { avformat_close_input(&it); }
    void operator()(AVCodecContext* it) const { avcodec_free_context(&it); }
    void operator()(AVPacket* it) const { av_packet_free(&it); }
    void operator()(AVFrame* it) const { av_frame_free(&it); }
    void operator()(SwrContext* it) const { swr_free(&it); }
    void operator()(SwsContext* it) const { sws_freeContext(it); }
};
template <class T>
using Held = std::unique_ptr<T, Free>;

std::string Reason(int code) {
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(code, text, sizeof text);
    return text;
}

}  // namespace

struct Media::Impl {
    std::shared_ptr<std::atomic<bool>> over;  // of a stream; closing it still looks at this
    int64_t unheard = 0;                      // bytes of it since its last sound
    Held<AVIOContext> line;
    Held<AVFormatContext> file;
    Held<AVPacket> packet{av_packet_alloc()};
    Held<AVFrame> frame{av_frame_alloc()};

    struct Track {
        int index = -1;
        Held<AVCodecContext> decoder;
        double unit = 0;   // seconds of one step of its time stamps
        double begin = 0;  // what the stamps say of its first moment
        double next = 0;   // where the next piece belongs when it does not say so itself
        bool Open() const { return decoder != nullptr; }
    };
    Track sound, film;
    Held<SwrContext> toStereo;
    Held<SwsContext> toRgba;
    std::vector<uint8_t> converted;  // a picture as the converter leaves it
    double from = 0;                 // sound before this moment is left out
    bool drained = false;

    // 0, or the library's error.
    int OpenFile(const std::string& path) {
        // What a file contains may be anything: it must not make us open others or the network.
        AVDictionary* options = nullptr;
        av_dict_set(&options, "protocol_whitelist", "file", 0);
        av_dict_set(&options, "format_whitelist", "mp3,ogg,wav,mov,mp4,matroska,webm", 0);
        AVFormatContext* context = nullptr;
        int result = avformat_open_input(&context, ("file:" + path).c_str(), nullptr, &options);
        av_dict_free(&options);
        file.reset(context);
        return result < 0 ? result : avformat_find_stream_info(context, nullptr);
    }

    // What a station sends may be anything, too. Other formats would open further addresses in their own way.
    int OpenUrl(const std::string& url) {
        if (!url.starts_with("http://") && !url.starts_with("https://")) return AVERROR_PROTOCOL_NOT_FOUND;
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", "aac,flac,hls,matroska,mov,mp3,mpegts,ogg,wav", 0);
        av_dict_set(&options, "analyzeduration", "1000000", 0);  // microseconds
        av_dict_set(&options, "http_persistent", "0", 0);        // a Line for each piece of a playlist
        AVFormatContext* context = avformat_alloc_context();
        context->interrupt_callback = {
            [](void* flag) -> int { return *static_cast<std::atomic<bool>*>(flag); }, over.get()};
        context->opaque = &unheard;
        context->io_open = Line::Open;
        context->io_close2 = Line::Close;
        int result = Line::Open(context, &context->pb, url.c_str(), AVIO_FLAG_READ, nullptr);
        line.reset(context->pb);
        if (result >= 0) result = avformat_open_input(&context, url.c_str(), nullptr, &options);
        av_dict_free(&options);
        file.reset(context);
        return result < 0 ? result : avformat_find_stream_info(context, nullptr);
    }
    int OpenTrack(Track& track, AVMediaType type) {
        const AVCodec* codec = nullptr;
        int index = av_find_best_stream(file.get(), type, -1, -1, &codec, 0);
        if (index < 0) return index;
        AVStream* stream = file->streams[index];
        Held<AVCodecContext> decoder(avcodec_alloc_context3(codec));
        avcodec_parameters_to_context(decoder.get(), stream->codecpar);
        decoder->pkt_timebase = stream->time_base;
        if (int result = avcodec_open2(decoder.get(), codec, nullptr); result < 0) return result;
        if (decoder->sample_rate > MostRate) return AVERROR_INVALIDDATA;
        track.index = index;
        track.unit = av_q2d(stream->time_base);
        if (stream->start_time != AV_NOPTS_VALUE)
            track.begin = static_cast<double>(stream->start_time) * track.unit;
        track.decoder = std::move(decoder);
        return 0;
    }

    void SkipOtherTracks() {
        for (unsigned i = 0; i < file->nb_streams; i++) {
            const int index = static_cast<int>(i);
            if (index != sound.index && index != film.index) file->streams[i]->discard = AVDISCARD_ALL;
        }
    }

    double TimeOf(Track& track) {
        const int64_t stamp = frame->best_effort_timestamp;
        return stamp == AV_NOPTS_VALUE ? track.next : static_cast<double>(stamp) * track.unit - track.begin;
    }

    // Feeds the decoders until one of them has something.
    bool Decode(Track*& from) {
        while (true) {
            for (Track* track : {&sound, &film})
                if (track->Open() && avcodec_receive_frame(track->decoder.get(), frame.get()) == 0) {
                    from = track;
                    return true;
                }
            if (drained) return false;
            if (av_read_frame(file.get(), packet.get()) < 0) {
                drained = true;
                for (Track* track : {&sound, &film})
                    if (track->Open()) avcodec_send_packet(track->decoder.get(), nullptr);
                continue;
            }
            for (Track* track : {&sound, &film})  // a damaged packet is passed over
                if (track->Open() && packet->stream_index == track->index)
                    avcodec_send_packet(track->decoder.get(), packet.get());
            av_packet_unref(packet.get());
        }
    }

    void TakeSound(Piece& piece) {
        const int rate = sound.decoder->sample_rate;
        piece.sound.resize(static_cast<size_t>(frame->nb_samples));
        if (!PrepareStereo()) return piece.sound.clear();
        auto to = reinterpret_cast<uint8_t*>(piece.sound.data());
        int count = swr_convert(toStereo.get(), &to, frame->nb_samples,
                                const_cast<const uint8_t**>(frame->extended_data), frame->nb_samples);
        piece.sound.resize(static_cast<size_t>(std::max(count, 0)));
        if (channels == 1) Double(piece.sound);
        for (auto& frame : piece.sound)  // a damaged file's noise would silence all else, and for long
            for (float* sample : {&frame.left, &frame.right})
                if (!(std::abs(*sample) < Loudest)) *sample = 0;
        unheard = 0;
        piece.time = TimeOf(sound);
        sound.next = piece.time + static_cast<double>(piece.sound.size()) / rate;
        if (piece.time >= from || over) return;  // a station may count anew with each song
        auto early = static_cast<size_t>(std::llround((from - piece.time) * rate));
        piece.sound.erase(piece.sound.begin(), piece.sound.begin() + std::min(early, piece.sound.size()));
        piece.time = from;
    }

    // One channel, written into the first half of the frames, for both ears.
    static void Double(std::vector<StereoFrame>& frames) {
        const float* one = &frames.data()->left;
        for (size_t i = frames.size(); i-- > 0;) frames[i] = {one[i], one[i]};
    }

    // The converter for frames like this one; some files change their layout on the way.
    bool PrepareStereo() {
        if (frame->sample_rate != sound.decoder->sample_rate) return false;
        AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO, mono = AV_CHANNEL_LAYOUT_MONO;
        SwrContext* context = toStereo.release();
        AVChannelLayout in = frame->ch_layout;
        if (in.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&in, in.nb_channels);
        const bool same = context && channels == in.nb_channels && format == frame->format;
        if (!same) {
            swr_free(&context);
            channels = in.nb_channels;
            format = frame->format;
            swr_alloc_set_opts2(&context, in.nb_channels == 1 ? &mono : &stereo, AV_SAMPLE_FMT_FLT,
                                frame->sample_rate, &in, static_cast<AVSampleFormat>(format),
                                frame->sample_rate, 0, nullptr);
            if (context && swr_init(context) < 0) swr_free(&context);
        }
        toStereo.reset(context);
        return context != nullptr;
    }
    int channels = 0, format = -1;  // that the converter was made for

    void TakePicture(Piece& piece) {
        const int width = frame->width, height = frame->height;
        toRgba.reset(sws_getCachedContext(toRgba.release(), width, height,
                                          static_cast<AVPixelFormat>(frame->format), width, height,
                                          AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
        if (!toRgba) return;
        piece.time = TimeOf(film);
        piece.picture = {width, height, std::vector<uint8_t>(static_cast<size_t>(width) * height * 4)};
        const auto row = static_cast<size_t>(width) * 4;
        const auto stride = (row + 255) / 256 * 256;  // the converter writes whole blocks, beyond a row's end
        converted.resize(stride * static_cast<size_t>(height));
        uint8_t* planes[4] = {converted.data()};
        const int strides[4] = {static_cast<int>(stride)};
        sws_scale(toRgba.get(), frame->data, frame->linesize, 0, height, planes, strides);
        auto* out = piece.picture.rgba.data();
        for (size_t y = static_cast<size_t>(height); y-- > 0; out += row)  // ours begin with the lowest row
            std::copy_n(&converted[y * stride], row, out);
    }
};

Media::Media() : impl_(std::make_unique<Impl>()) {}
Media::~Media() = default;

std::unique_ptr<Media> Media::Open(const std::string& file, bool pictures, std::string* error) {
    av_log_set_level(AV_LOG_QUIET);
    std::unique_ptr<Media> media(new Media);
    auto& m = *media->impl_;
    int result = m.OpenFile(file);
    if (result >= 0) {
        result = m.OpenTrack(m.sound, AVMEDIA_TYPE_AUDIO);
        if (pictures) result = m.OpenTrack(m.film, AVMEDIA_TYPE_VIDEO);  // a film may be silent
    }
    if (result < 0) {
        if (error) *error = Reason(result);
        return nullptr;
    }
    m.SkipOtherTracks();
    return media;
}

std::unique_ptr<Media> Media::OpenStream(const std::string& url, std::shared_ptr<std::atomic<bool>> over,
                                         std::string* error) {
    av_log_set_level(AV_LOG_QUIET);
    std::unique_ptr<Media> media(new Media);
    auto& m = *media->impl_;
    m.over = std::move(over);
    int result = m.OpenUrl(url);
    if (result >= 0) result = m.OpenTrack(m.sound, AVMEDIA_TYPE_AUDIO);
    if (result < 0) {
        if (error) *error = Reason(result);
        return nullptr;
    }
    m.SkipOtherTracks();
    return media;
}

double Media::Length() const {
    const int64_t length = impl_->file->duration;
    return length == AV_NOPTS_VALUE ? 0 : static_cast<double>(length) / AV_TIME_BASE;
}
int Media::Rate() const { return impl_->sound.Open() ? impl_->sound.decoder->sample_rate : 0; }
int Media::Width() const { return impl_->film.Open() ? impl_->film.decoder->width : 0; }
int Media::Height() const { return impl_->film.Open() ? impl_->film.decoder->height : 0; }

bool Media::Next(Piece& piece) {
    auto& m = *impl_;
    piece = {};
    for (Impl::Track* track; m.Decode(track);) {
        if (track == &m.sound)
            m.TakeSound(piece);
        else
            m.TakePicture(piece);
        av_frame_unref(m.frame.get());
        if (!piece.sound.empty() || !piece.picture.Empty()) return true;
    }
    return false;
}

void Media::Seek(double seconds) {
    auto& m = *impl_;
    m.from = seconds;
    m.drained = false;
    m.sound.next = seconds;
    constexpr double lead = 0.5;  // decoders need what came before to find their way in
    const auto target = static_cast<int64_t>(std::max(0.0, seconds - lead) * AV_TIME_BASE);
    av_seek_frame(m.file.get(), -1, target, AVSEEK_FLAG_BACKWARD);
    for (auto track : {&m.sound, &m.film})
        if (track->Open()) avcodec_flush_buffers(track->decoder.get());
}

}  // namespace Engine
