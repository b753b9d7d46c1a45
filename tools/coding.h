// Coding: pictures and sound into the tracks of a media file. Throws what went wrong.
#pragma once
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

namespace Coding {

// FFmpeg reports failure as a negative number. Zero and above pass, as some calls return a count
// or a state there.
inline void Check(int result, const char* what) {
    if (result >= 0) return;
    char why[AV_ERROR_MAX_STRING_SIZE];
    av_strerror(result, why, sizeof why);
    throw std::runtime_error(std::string(what) + ": " + why);
}

// FFmpeg's free functions take the address of a pointer and set it to null. The deleter hands them
// its own copy. As the function is part of the type, the smart pointer needs no room for it.
template <auto Free>
struct Freed {
    template <class T>
    void operator()(T* thing) const {
        Free(&thing);
    }
};
using Frame = std::unique_ptr<AVFrame, Freed<av_frame_free>>;
using Packet = std::unique_ptr<AVPacket, Freed<av_packet_free>>;

// Owns the container. The order is: create and open all tracks, Begin, encode, encode once with
// null per track, End. The destructor closes the file but writes no trailer.
struct File {
    AVFormatContext* context = nullptr;

    File(const char* format, const std::string& path) {
        av_log_set_level(AV_LOG_ERROR);
        Check(avformat_alloc_output_context2(&context, nullptr, format, path.c_str()), "format");
    }
    ~File() {
        avio_closep(&context->pb);
        avformat_free_context(context);
    }
    File(const File&) = delete;

    void Begin() {  // once all tracks are open
        Check(avio_open(&context->pb, context->url, AVIO_FLAG_WRITE), "file");
        Check(avformat_write_header(context, nullptr), "header");
    }
    void End() { Check(av_write_trailer(context), "end"); }
};

struct Track {
    std::unique_ptr<AVCodecContext, Freed<avcodec_free_context>> coder;
    AVStream* stream = nullptr;
    int64_t next = 0;  // time of the next frame

    void Create(File& file, const char* name) {
        auto* codec = avcodec_find_encoder_by_name(name);
        if (!codec) throw std::runtime_error(std::string("this machine has no encoder ") + name);
        coder.reset(avcodec_alloc_context3(codec));
        stream = avformat_new_stream(file.context, codec);
        // Such containers keep the codec's header once for the whole file. The encoder must know
        // this before it is opened.
        if (file.context->oformat->flags & AVFMT_GLOBALHEADER) coder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    }
    void Open() {
        Check(avcodec_open2(coder.get(), nullptr, nullptr), "encoder");
        // Copied after opening, because the encoder fills in its header data only then.
        Check(avcodec_parameters_from_context(stream->codecpar, coder.get()), "track");
        stream->time_base = coder->time_base;
    }
    void OpenSound(File& file, int rate) {  // in stereo
        Create(file, "libopus");
        coder->sample_rate = rate;
        coder->sample_fmt = AV_SAMPLE_FMT_FLT;
        // One tick is one sample, so next can simply count samples.
        coder->time_base = {1, rate};
        coder->bit_rate = 128000;
        av_channel_layout_default(&coder->ch_layout, 2);
        Open();
    }

    void Encode(File& file, AVFrame* frame) {  // none = what is left
        Check(avcodec_send_frame(coder.get(), frame), "encoding");
        Packet packet(av_packet_alloc());
        // Ends when the encoder wants more input or, after a null frame, has nothing left.
        while (avcodec_receive_packet(coder.get(), packet.get()) >= 0) {
            // Writing the header may change the stream's time base, so times are converted here.
            av_packet_rescale_ts(packet.get(), coder->time_base, stream->time_base);
            packet->stream_index = stream->index;
            Check(av_interleaved_write_frame(file.context, packet.get()), "writing");
        }
    }
    void EncodeSound(File& file, const std::vector<float>& samples) {  // left and right in turn
        // Known once the track is open. With 960, 2400 samples a side become pieces of 960, 960
        // and 480. A short piece may only be the last of the track, so earlier calls must bring
        // whole multiples.
        const auto piece = size_t(coder->frame_size);
        for (size_t begin = 0; begin < samples.size() / 2; begin += piece) {
            Frame frame(av_frame_alloc());
            frame->format = coder->sample_fmt;
            frame->sample_rate = coder->sample_rate;
            frame->nb_samples = int(std::min(piece, samples.size() / 2 - begin));
            frame->pts = next;
            next += frame->nb_samples;
            Check(av_channel_layout_copy(&frame->ch_layout, &coder->ch_layout), "channels");
            Check(av_frame_get_buffer(frame.get(), 0), "memory");
            std::copy_n(&samples[begin * 2], size_t(frame->nb_samples) * 2,
                        reinterpret_cast<float*>(frame->data[0]));
            Encode(file, frame.get());
        }
    }
};

}  // namespace Coding
