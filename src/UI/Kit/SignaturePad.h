// SignaturePad: the player signs here with a finger. White ink on nothing; the screen tints it.
//
//     auto pad = box->Add<SignaturePad>();
//     if (pad->Length() < 120) return Phone::I->Toast("Распишитесь", true);
//     Game::S->signature = pad->Encode();
#pragma once
#include <functional>
#include <string>

#include "Engine/Image.h"

class SignaturePad : public Engine::Component {
  public:
    static constexpr int W = 600, H = 260;  // pixels, whatever the size of the rectangle

    std::function<void()> OnChanged;          // after every stroke and every clearing
    float Length() const { return length_; }  // of all strokes, in pixels
    void Clear();
    std::string Encode() const;                              // a PNG in Base64
    static Engine::TexturePtr Decode(std::string_view b64);  // none when it is no picture

    void OnCreate() override;
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnBeginDrag(Engine::PointerEvent&) override {}  // takes the drag, so that the page stays still
    void OnDrag(Engine::PointerEvent& event) override;

  private:
    Engine::Vec2 PointOf(const Engine::PointerEvent& event) const;
    void Stamp(Engine::Vec2 c);

    Engine::Pixels pixels_;
    Engine::TexturePtr texture_;
    Engine::Vec2 last_;
    bool down_ = false;
    float length_ = 0;
};
