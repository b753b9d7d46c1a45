// Image: a sprite, or a plain rectangle when it has none, times a colour.
#pragma once
#include "Engine/Graphic.h"
#include "Engine/Layout.h"

namespace Engine {

class Image : public Graphic {
  public:
    enum class Mode {
        Simple,      // stretched, or the largest centred fit with SetKeepAspect
        Sliced,      // corners keep their size: border ÷ multiplier units
        Tiled,       // repeated at its own size
        FilledLeft,  // the part SetAmount from the left
        FilledRing,  // the part SetAmount of a full turn, clockwise from the top
    };
    void SetSprite(SpritePtr sprite);
    const SpritePtr& GetSprite() const { return sprite_; }
    void SetMode(Mode mode);
    Mode GetMode() const { return mode_; }
    void SetMultiplier(float multiplier);
    void SetKeepAspect(bool keep);
    void SetAmount(float amount);  // 0..1

    void Fill(VertexList& list) override;
    TexturePtr GetTexture() const override;
    Box TextureBox() const override;
    SizeRequest RequestSize(int axis) override;

  private:
    SpritePtr sprite_;
    Mode mode_ = Mode::Simple;
    float multiplier_ = 1, amount_ = 1;
    bool keepAspect_ = false;
};

// A texture seen through a window, which may move and, with repeat, exceed 0..1.
class TextureImage : public Graphic {
  public:
    void SetTexture(TexturePtr texture);
    void SetWindow(Box window);  // origin at the bottom left
    Box Window() const { return window_; }
    void Fill(VertexList& list) override;
    TexturePtr GetTexture() const override;

  private:
    TexturePtr texture_;
    Box window_{0, 0, 1, 1};
};

}  // namespace Engine
