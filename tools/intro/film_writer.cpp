extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <stdexcept>

#include "film.h"

namespace Film {
namespace {

void Check(int result, const char* what) {
    if (result >= 0) return;
    char why[AV_ERROR_MAX_STRING_SIZE];
    av_strerror(result, why, sizeof why);
    throw std::runtime_error(std::string(what) + ": " + why);
}

template <auto Free>
struct Freed {
    template <class T>
    void operator()(T* thing) const {
        Free(&thing);
    }
};
using Frame = std::unique_ptr<AVFrame, Freed<av_frame_free>>;
using Packet = std::unique_ptr<AVPacket, Freed<av_packet_free>>;

// One of the film's two tracks.
struct Track {
    std::unique_ptr<AVCodecContext, Freed<avcodec_free_context>> coder;
    AVStream* stream = nullptr;
    int64_t next = 0;  // time of the next frame

    void Create(AVFormatContext* file, const char* name) {
        auto* codec = avcodec_find_encoder_by_name(name);
        if (!codec) throw std::runtime_error(std::string("this machine has no encoder ") + name);
        coder.reset(avcodec_alloc_context3(codec));
        stream = avformat_new_stream(file, codec);
        if (file->oformat->flags & AVFMT_GLOBALHEADER) coder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    }
    void Open() {
        Check(avcodec_open2(coder.get(), nullptr, nullptr), "encoder");
        Check(avcodec_parameters_from_context(stream->codecpar, coder.get()), "track");
        stream->time_base = coder->time_base;
    }
    void Encode(AVFormatContext* file, AVFrame* frame) {  // none = what is left
        Check(avcodec_send_frame(coder.get(), frame), "encoding");
        Packet packet(av_packet_alloc());
        while (avcodec_receive_packet(coder.get(), packet.get()) >= 0) {
            av_packet_rescale_ts(packet.get(), coder->time_base, stream->time_base);
            packet->stream_index = stream->index;
            Check(av_interleaved_write_frame(file, packet.get()), "writing");
        }
    }
};

}  // namespace

struct Writer::Impl {
    AVFormatContext* file = nullptr;
    Track pictures, sound;
    SwsContext* scaler = nullptr;

    ~Impl() {
        sws_freeContext(scaler);
        if (file) avio_closep(&file->pb);
        avformat_free_context(file);
    }
};

Writer::Writer(const std::string& path) : impl_(std::make_unique<Impl>()) {
    av_log_set_level(AV_LOG_ERROR);
    auto& [file, pictures, sound, scaler] = *impl_;
    Check(avformat_alloc_output_context2(&file, nullptr, "webm", path.c_str()), "format");

    pictures.Create(file, "libvpx-vp9");
    auto& p = *pictures.coder;
    p.width = Width;
    p.height = Height;
    p.pix_fmt = AV_PIX_FMT_YUV420P;
    p.time_base = {1, FramesPerSecond};
    p.framerate = {FramesPerSecond, 1};
    p.color_range = AVCOL_RANGE_MPEG;
    p.thread_count = 4;
    av_opt_set(p.priv_data, "crf", "24", 0);
    av_opt_set(p.priv_data, "deadline", "good", 0);
    av_opt_set(p.priv_data, "cpu-used", "5", 0);
    av_opt_set(p.priv_data, "row-mt", "1", 0);
    pictures.Open();

    sound.Create(file, "libopus");
    auto& s = *sound.coder;
    s.sample_rate = SoundRate;
    s.sample_fmt = AV_SAMPLE_FMT_FLT;
    s.time_base = {1, SoundRate};
    s.bit_rate = 128000;
    av_channel_layout_default(&s.ch_layout, 2);
    sound.Open();

    Check(avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE), "file");
    Check(avformat_write_header(file, nullptr), "header");
    scaler = sws_getContext(Width, Height, AV_PIX_FMT_RGBA, Width, Height, AV_PIX_FMT_YUV420P, SWS_BICUBIC,
                            nullptr, nullptr, nullptr);
}

Writer::~Writer() = default;

void Writer::Add(const Engine::Pixels& picture) {
    auto& track = impl_->pictures;
    auto blank = [](AVPixelFormat format) {
        Frame frame(av_frame_alloc());
        frame->format = format;
        frame->width = Width;
        frame->height = Height;
        Check(av_frame_get_buffer(frame.get(), 0), "memory");
        return frame;
    };
    Frame painted = blank(AV_PIX_FMT_RGBA), frame = blank(track.coder->pix_fmt);
    constexpr size_t row = size_t{Width} * 4;
    for (size_t y = 0; y < Height; y++)  // ours begin with the lowest row
        std::copy_n(&picture.rgba[(Height - 1 - y) * row], row,
                    painted->data[0] + y * size_t(painted->linesize[0]));
    sws_scale(impl_->scaler, painted->data, painted->linesize, 0, Height, frame->data, frame->linesize);
    frame->pts = track.next++;
    track.Encode(impl_->file, frame.get());
}

void Writer::Finish(const std::vector<float>& samples) {
    auto& track = impl_->sound;
    const auto piece = size_t(track.coder->frame_size);
    for (size_t begin = 0; begin < samples.size() / 2; begin += piece) {
        Frame frame(av_frame_alloc());
        frame->format = track.coder->sample_fmt;
        frame->sample_rate = SoundRate;
        frame->nb_samples = int(std::min(piece, samples.size() / 2 - begin));
        frame->pts = track.next;
        track.next += frame->nb_samples;
        Check(av_channel_layout_copy(&frame->ch_layout, &track.coder->ch_layout), "channels");
        Check(av_frame_get_buffer(frame.get(), 0), "memory");
        std::copy_n(&samples[begin * 2], size_t(frame->nb_samples) * 2,
                    reinterpret_cast<float*>(frame->data[0]));
        track.Encode(impl_->file, frame.get());
    }
    for (auto* last : {&impl_->pictures, &impl_->sound}) last->Encode(impl_->file, nullptr);
    Check(av_write_trailer(impl_->file), "end");
}

}  // namespace Film
