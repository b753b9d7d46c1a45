// RenderedSound: a sound that is computed in code. Prepare lets a worker do it before it is wanted:
//
//     RenderedSound bang("bang", 22050, RenderBang);
//     bang.Prepare();
//     source->PlayOnce(bang.Clip(), 0.45f);
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "Engine/Audio.h"
#include "Engine/Worker.h"

class RenderedSound {
  public:
    using Render = std::vector<float> (*)();  // one channel; safe on any thread
    RenderedSound(const char* name, int rate, Render render) : name_(name), rate_(rate), render_(render) {}

    void Prepare() {
        if (!clip_ && !job_) job_ = Engine::Worker::Start(render_);
    }
    const Engine::ClipPtr& Clip() {
        if (clip_) return clip_;
        const bool ready = job_ && job_->Done() && !job_->Failed();
        clip_ = Engine::AudioClip::Create(name_, ready ? job_->Take() : render_(), rate_);
        job_.reset();
        return clip_;
    }

  private:
    const char* name_;
    int rate_;
    Render render_;
    std::optional<Engine::Job<std::vector<float>>> job_;
    Engine::ClipPtr clip_;
};
