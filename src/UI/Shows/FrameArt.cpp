/*
 * Puts a frame picture around an avatar and moves the band of light that may cross it. Decorate
 * works out which frame is due and hands it to Apply; when that returns nothing, the role's ring
 * is drawn instead. Room takes the frame that came back and widens the row around it. A live frame
 * also gets a pulsing glow and a FrameShine, which waits and sweeps by turns and measures
 * everything from its size field.
 */
#include "UI/Shows/FrameArt.h"

#include <algorithm>

#include "Core/Art.h"
#include "Engine/Clock.h"
#include "Engine/Random.h"
#include "UI/Motion/Motion.h"
#include "UI/Online/NickLook.h"

using namespace Engine;

namespace Frames {

SpritePtr Get(std::string_view id) {
    return id.empty() ? nullptr : Art::Shipped("VendaroFrames/" + std::string(id));
}

Picture Apply(ObjectArg avatar, std::string_view id, float size, bool live) {
    constexpr float most = 1.75f, mostLive = 1.9f;
    const auto def = Find(id);
    const auto picture = def && avatar ? Get(id) : nullptr;
    if (!picture) return {};
    // The frame's own factor k sets the side, up to a cap. With size 108 and k 1.5 it is 108 /
    // 1.08 * 1.5 = 150, below the still cap of 1.75 * 108 = 189. The caps take over from k 1.89
    // when still and 2.052 when live.
    const float side = std::min(size / 1.08f * def->k, (live ? mostLive : most) * size);
    if (live) {
        auto glow = U::Sprite(avatar, Art::Glow(), U::Hex(def->glow).WithAlpha(0.34f), "FrameGlow", false);
        U::Place(glow, 0.5f, 0.5f, 0, 0, 1.3f * side, 1.3f * side);
        U::NoLayout(glow);
        // Behind the avatar's other children, or the glow would cover the face.
        glow->object().MoveToFirst();
        auto pulse = glow->object().Add<Pulse>();
        pulse->speed = 0.55f;
        pulse->amount = 0.07f;
    }
    auto frame = U::Sprite(avatar, picture, {}, "Frame", false);
    U::Place(frame, 0.5f, 0.5f, 0, 0, side, side);
    U::NoLayout(frame);
    // The frame was added last and would lie over the online mark, so the mark is moved above it.
    if (auto online = avatar->Find("OnRing")) online->MoveToLast();
    if (live) frame->object().Add<FrameShine>()->size = side;
    return frame;
}

Picture Decorate(ObjectArg avatar, int32_t role, int32_t rank, std::string_view id, float size, bool live) {
    constexpr int32_t vip = 1, staff = 2;
    // None means that the player took his frame off, while an empty id means that he chose
    // nothing, which gives a VIP the VIP frame below. Staff wear the frame of their rank even with
    // None.
    if (!avatar || (role != staff && id == None)) return {};
    const std::string worn = role == staff ? RankId(rank)
                             : !id.empty() ? std::string(id)
                             : role == vip ? std::string(Vip.id)
                                           : "";
    if (auto frame = Apply(avatar, worn, size, live)) return frame;
    NickLook::RoleRing(avatar, role, size, rank);
    return {};
}

void Room(ObjectArg avatar, const Picture& frame, float size) {
    auto row = avatar->Parent();
    if (!frame || !row->Get<LineGroup>()) return;
    const float side = frame->object().rect.Width(), pad = std::max(0.0f, (side - size) / 2 - 4);
    const size_t place = avatar->Index();
    // The left spacer goes in at the avatar's index and pushes the avatar to place + 1, so the
    // right one belongs at place + 2. With size 34 and side 50 each is (50 - 34) / 2 - 4 = 4 wide.
    for (auto [name, at] : {std::pair("FramePadL", place), std::pair("FramePadR", place + 2)}) {
        auto spacer = U::New(name, row);
        U::LE(spacer, {.w = pad, .flexW = 0, .minW = pad});
        spacer->MoveTo(at);
    }
    U::LE(row, {.minH = side - 6});
}

}  // namespace Frames

void FrameShine::OnStart() {
    object().GetOrAdd<Mask>()->SetShowPicture(true);
    auto band = U::Sprite(object(), Art::Glow(), White.WithAlpha(alpha), "Shine", false);
    band_ = U::Place(band, 0.5f, 0.5f, 0, 0, 0.26f * size, 1.7f * size);
    band_->rect.SetRotation(-24);
    band_->SetActive(false);
    next_ = Clock::Now() + Random::Shared().Range(0.6f, 2.2f);
}

// About thirty steps a second are enough.
void FrameShine::OnUpdate() {
    constexpr float step = 0.033f, sweep = 1.1f;
    if (!band_) return;
    // A negative time_ means waiting for next_; from 0 on it is the age of the current sweep.
    if (time_ < 0) {
        if (Clock::Now() < next_) return;
        time_ = gathered_ = 0;
        band_->SetActive(true);
    }
    gathered_ += Clock::Delta();
    if (gathered_ < step) return;
    // The whole gathered time is added, not one step, so the sweep keeps its 1.1 seconds at any
    // frame rate. At 60 frames a second every second frame moves the band.
    time_ += std::exchange(gathered_, 0.0f);
    // Smoothstep: slow at both ends, quickest in the middle. The band goes from -0.8 to 0.8 of
    // size and is at 0 when b is 0.5.
    const float b = Clamp01(time_ / sweep), eased = b * b * (3 - 2 * b);
    band_->rect.SetPosition({(1.6f * eased - 0.8f) * size, 0});
    if (b < 1) return;
    band_->SetActive(false);
    time_ = -1;
    next_ = Clock::Now() + Random::Shared().Range(3.5f, 5.5f);
}
