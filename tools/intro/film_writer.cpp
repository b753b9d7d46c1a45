extern "C" {
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include "coding.h"
#include "film.h"

namespace Film {

using namespace Coding;

// The scaler is freed first, then the tracks go, and the file last, because members are destroyed
// in reverse order.
struct Writer::Impl {
    File file;
    Track pictures, sound;
    SwsContext* scaler = nullptr;

    explicit Impl(const std::string& path) : file("webm", path) {}
    ~Impl() { sws_freeContext(scaler); }
};

Writer::Writer(const std::string& path) : impl_(std::make_unique<Impl>(path)) {
    auto& [file, pictures, sound, scaler] = *impl_;

    pictures.Create(file, "libvpx-vp9");
    auto& p = *pictures.coder;
    p.width = Width;
    p.height = Height;
    p.pix_fmt = AV_PIX_FMT_YUV420P;
    // Times are counted in pictures: number 30 stands at one second.
    p.time_base = {1, FramesPerSecond};
    p.framerate = {FramesPerSecond, 1};
    p.color_range = AVCOL_RANGE_MPEG;
    p.thread_count = 4;
    // Encoder options have to be set before Open() to take effect.
    av_opt_set(p.priv_data, "crf", "24", 0);
    av_opt_set(p.priv_data, "deadline", "good", 0);
    av_opt_set(p.priv_data, "cpu-used", "5", 0);
    av_opt_set(p.priv_data, "row-mt", "1", 0);
    pictures.Open();

    sound.OpenSound(file, SoundRate);
    file.Begin();
    // Both sizes are equal, so this converts colours and scales nothing.
    scaler = sws_getContext(Width, Height, AV_PIX_FMT_RGBA, Width, Height, AV_PIX_FMT_YUV420P, SWS_BICUBIC,
                            nullptr, nullptr, nullptr);
}

// Defined here because unique_ptr needs the complete Impl to delete it.
Writer::~Writer() = default;

// The picture must be Width by Height in RGBA; its size is not checked before the copy.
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
    // Row 0 takes row 607. Copying goes row by row because the frame's linesize may be wider than
    // the 4320 bytes of a row.
    for (size_t y = 0; y < Height; y++)  // ours begin with the lowest row
        std::copy_n(&picture.rgba[(Height - 1 - y) * row], row,
                    painted->data[0] + y * size_t(painted->linesize[0]));
    sws_scale(impl_->scaler, painted->data, painted->linesize, 0, Height, frame->data, frame->linesize);
    frame->pts = track.next++;
    track.Encode(impl_->file, frame.get());
}

void Writer::Finish(const std::vector<float>& samples) {
    impl_->sound.EncodeSound(impl_->file, samples);
    // A null frame tells an encoder that nothing more comes, so it hands out what it still holds.
    // That must happen before the file is ended.
    for (auto* last : {&impl_->pictures, &impl_->sound}) last->Encode(impl_->file, nullptr);
    impl_->file.End();
}

}  // namespace Film
