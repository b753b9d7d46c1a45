// The 87 icons, in the order of Ic: shapes on a grid of 96 x 96 units, y up, painted in the order given.
//
//     line A B, polyline A B C ..., closed A B C ...   strokes through points, with round ends
//     polygon A B C ..., star M rOUTER rINNER          filled
//     outline M WxH rR, box M WxH rR                   a rounded rectangle by its middle and half sizes
//     ring M rR, arc M rR FROM to TO, dot M rR         degrees, counter-clockwise
//     rays M rFROM rTO                                 eight strokes around a point
//     finder M                                         the corner square of a code
//
// Strokes are as wide as the caller wants; w9 after the word makes one 9 units wide, x1.05 a little wider.
#pragma once
#include <array>
#include <string_view>

#include "Core/Ic.h"

// Both views point into string literals, which last as long as the program, so a row owns nothing
// and can be copied freely. In shapes, semicolons part one shape from the next, a point is x,y,
// and a stroke width stands right after the word. Boxes count from the middle: "outline 48,48
// 38x26 r8" spans 10 to 86 across and 22 to 74 upwards. Angles start at the right: "arc 48,58 r14
// 0 to 180" goes from 62,58 over 48,72 to 34,58, the very points where the two straight sides of
// the Lock begin. They may be negative, too: -150 to 150 covers 300 degrees.
struct IconRow {
    std::string_view name, shapes;
};

// A row belongs to an icon by position alone: Plus is row 0, Hangup row 86. A new icon therefore
// needs an entry in Ic, a higher IcCount and a row at the same place here. The compiler rejects a
// row too many, but with a row too few it fills the end with empty views, and it doesn't notice
// two rows swapped; the names are there to compare by. Long rows are split into neighbouring
// literals that C++ joins without adding anything, so each piece but the last has to end in "; "
// to keep its shapes apart.
inline constexpr std::array<IconRow, IcCount> IconTable = {{
    {"Plus", "line 48,20 48,76; line 20,48 76,48"},
    {"Minus", "line 20,48 76,48"},
    {"Up", "line 48,20 48,76; polyline 28,56 48,76 68,56"},
    {"Down", "line 48,20 48,76; polyline 28,40 48,20 68,40"},
    {"ChevronR", "polyline 38,20 62,48 38,76"},
    {"ChevronL", "polyline 58,20 34,48 58,76"},
    {"ChevronD", "polyline 22,60 48,36 74,60"},
    {"Check", "polyline 22,48 40,30 74,66"},
    {"Cross", "line 26,26 70,70; line 26,70 70,26"},
    {"Wallet", "outline 48,44 36x28 r10; line 24,72 64,80; box 64,44 12x9 r5; dot 64,44 r3.5"},
    {"Card", "outline 48,48 38x26 r8; line w9 12,58 84,58; line 24,34 40,34"},
    {"Car", "outline 48,40 38x14 r8; polyline 20,54 30,70 66,70 76,54; dot 28,26 r9; dot 68,26 r9"},
    {"Doc", "outline 48,48 28x36 r7; line 36,60 60,60; line 36,48 60,48; line 36,36 52,36"},
    {"Shield", "closed 48,84 76,72 74,44 48,14 22,44 20,72; polyline 36,48 46,38 62,58"},
    {"Plate",
     "outline 48,48 40x20 r6; box 26,48 4x9 r2; box 40,48 4x9 r2; box 54,48 4x9 r2; "
     "line 66,40 66,56; line 74,40 74,56"},
    {"Wrench", "line 24,24 56,56; arc 64,64 r15 -150 to 150"},
    {"Gavel", "line w9 46,50 76,20; line w22 26,58 54,86; line w1 14,70 32,88; box 36,16 24x4 r2"},
    {"Star", "star 48,46 r36 r15"},
    {"Bell",
     "arc 48,54 r20 0 to 180; line 28,54 26,32; line 68,54 70,32; line 18,30 78,30; dot 48,18 r6; "
     "line 48,74 48,80"},
    {"Gear", "rays w11 48,48 r24 r34; ring 48,48 r22; ring 48,48 r8"},
    {"User", "ring 48,62 r14; arc 48,18 r28 20 to 160"},
    {"Chart", "line w10 24,22 24,48; line w10 44,22 44,70; line w10 64,22 64,58; line 14,14 82,14"},
    {"Clock", "ring 48,48 r32; polyline 48,70 48,48 64,40"},
    {"Lock", "arc 48,58 r14 0 to 180; line 34,58 34,48; line 62,58 62,48; box 48,34 26x20 r6"},
    {"Key", "ring 32,56 r14; line 42,46 78,16; line 66,26 74,34; line 58,32 64,40"},
    {"Bolt", "polygon 54,88 22,44 46,44 40,8 74,54 50,54"},
    {"Search", "ring 42,54 r22; line 58,38 78,18"},
    {"Info", "ring 48,48 r34; dot 48,66 r5; line 48,28 48,52"},
    {"Warn", "closed 48,84 84,18 12,18; line 48,60 48,42; dot 48,30 r4.5"},
    {"Percent", "line 26,22 70,74; ring 30,68 r9; ring 66,28 r9"},
    {"Bank",
     "polygon 48,86 12,66 84,66; line 26,58 26,28; line 48,58 48,28; line 70,58 70,28; "
     "line 14,20 82,20"},
    {"Cash", "outline 48,48 40x24 r6; ring 48,48 r10; line 20,48 24,48; line 72,48 76,48"},
    {"Taxi",
     "outline 48,38 38x14 r8; polyline 20,52 30,66 66,66 76,52; dot 28,24 r9; dot 68,24 r9; "
     "box 48,78 12x6 r2"},
    {"Comment", "outline 48,56 36x26 r14; polygon 26,34 26,14 44,34"},
    {"Eye", "arc 48,22 r38 40 to 140; arc 48,74 r38 220 to 320; ring 48,48 r11"},
    {"Backspace", "closed 30,74 84,74 84,22 30,22 10,48; line 46,36 66,60; line 46,60 66,36"},
    {"Moon", "arc 48,48 r30 60 to 330; arc 66,62 r22 175 to 285"},
    {"Sun", "ring 48,48 r15; rays 48,48 r26 r36"},
    {"Sound",
     "polygon 14,38 30,38 50,20 50,76 30,58 14,58; arc 54,48 r14 -55 to 55; "
     "arc 54,48 r28 -50 to 50"},
    {"Vibrate", "outline 48,48 16x30 r6; line 18,36 18,60; line 78,36 78,60"},
    {"Wifi", "arc 48,22 r50 45 to 135; arc 48,22 r32 45 to 135; dot 48,26 r6"},
    {"Bluetooth", "polyline 30,64 64,34 48,18 48,78 64,62 30,32"},
    {"Plane",
     "polygon 48,88 54,62 86,42 86,34 54,44 54,20 64,12 64,6 48,12 32,6 32,12 42,20 42,44 10,34 10,42 42,62"},
    {"Battery", "outline 44,48 34x18 r6; box 38,48 20x9 r2; box 84,48 4x8 r2"},
    {"Phone", "outline 48,48 22x38 r9; line 42,76 54,76"},
    {"Globe", "ring 48,48 r34; arc 48,48 r15 90 to 270; arc 48,48 r15 -90 to 90; line 14,48 82,48"},
    {"Trash",
     "line 20,70 76,70; line 38,80 58,80; polyline 26,70 32,14 64,14 70,70; line 42,56 42,28; "
     "line 54,56 54,28"},
    {"Briefcase", "outline 48,40 38x26 r8; outline 48,72 14x10 r5; line 10,46 86,46"},
    {"Tag", "closed 14,82 50,82 86,46 50,10 14,46; dot 32,64 r6"},
    {"Fire", "dot 48,34 r22; polygon 26,38 48,90 70,38"},
    {"Camera", "outline 48,42 38x26 r8; ring 48,42 r12; box 36,72 10x5 r3"},
    {"Flashlight", "polygon 28,80 68,80 60,58 36,58; box 48,32 12x26 r4"},
    {"Qr",
     "finder 22,74; finder 74,74; finder 22,22; box 48,54 3.5x3.5 r1; box 64,14 3.5x3.5 r1; "
     "box 40,46 3.5x3.5 r1; box 24,54 3.5x3.5 r1; box 72,54 3.5x3.5 r1; box 48,54 3.5x3.5 r1; "
     "box 48,14 3.5x3.5 r1; box 80,30 3.5x3.5 r1; box 72,30 3.5x3.5 r1; box 72,14 3.5x3.5 r1; "
     "box 64,38 3.5x3.5 r1; box 32,30 3.5x3.5 r1; box 48,14 3.5x3.5 r1; box 80,14 3.5x3.5 r1; "
     "box 48,46 3.5x3.5 r1; box 72,22 3.5x3.5 r1; box 24,14 3.5x3.5 r1; box 24,14 3.5x3.5 r1"},
    {"Garage",
     "polyline 12,50 48,82 84,50; line 20,46 20,14; line 76,46 76,14; line 32,40 64,40; "
     "line 32,28 64,28; line 32,16 64,16"},
    {"Toolbox", "outline 48,40 38x24 r6; outline 48,70 14x8 r4; line 10,46 86,46; box 48,46 6x8 r2"},
    {"Pin", "arc 48,58 r24 -40 to 220; polyline 30,42 48,12 66,42; ring 48,58 r8"},
    {"Heart", "arc 32,58 r16 30 to 220; arc 64,58 r16 -40 to 150; polyline 18,50 48,18 78,50"},
    {"Home", "polyline 12,46 48,80 84,46; polyline 24,52 24,16 72,16 72,52; outline 48,26 8x12 r2"},
    {"Timer", "ring 48,44 r30; line 48,44 48,62; line 40,84 56,84; line 48,74 48,84"},
    {"Trophy",
     "polyline 28,80 28,56; polyline 68,80 68,56; line 28,80 68,80; arc 48,56 r20 180 to 360; "
     "line 48,36 48,22; line 32,16 64,16; arc 20,66 r10 90 to 270; arc 76,66 r10 -90 to 90"},
    {"Gift",
     "outline 48,36 32x22 r4; line 12,62 84,62; line 48,14 48,70; arc 38,72 r9 0 to 300; "
     "arc 58,72 r9 -120 to 180"},
    {"Signature", "polyline 10,40 22,66 32,38 44,62 52,40 62,56 72,44 86,52; line 10,18 86,18"},
    {"Gauge", "arc 48,40 r34 0 to 180; line 48,40 66,60; dot 48,40 r6"},
    {"Piggy",
     "ring 46,46 r28; dot 60,54 r3.5; line 36,76 54,76; line 30,22 30,14; line 60,22 60,14; "
     "line 74,46 82,46"},
    {"History", "arc 48,48 r32 -200 to 140; polyline 48,66 48,48 60,40; polyline 10,58 16,46 28,52"},
    {"Swap",
     "polyline 16,62 74,62; polyline 60,76 74,62 60,48; polyline 80,34 22,34; "
     "polyline 36,48 22,34 36,20"},
    {"Spark", "polygon 48,90 56,56 90,48 56,40 48,6 40,40 6,48 40,56"},
    {"Users", "ring 38,62 r12; arc 38,22 r22 20 to 160; arc 64,64 r10 -60 to 120; arc 66,26 r18 30 to 110"},
    {"Route", "ring 22,74 r8; ring 74,22 r8; polyline 30,74 60,74 66,66 66,56 30,40 30,30 36,22 66,22"},
    {"Brightness", "ring 48,48 r15; rays w6 48,48 r26 r32"},
    {"Text", "line 22,76 74,76; line 48,76 48,18; line 36,18 60,18"},
    {"Hand",
     "polyline 34,14 24,40 24,60; polyline 34,46 34,80; polyline 48,50 48,86; "
     "polyline 62,50 62,82; polyline 76,46 76,70 70,30 60,14 34,14"},
    {"Truck",
     "outline 30,44 18x20 r5; polyline 48,26 48,58 70,58 84,42 84,26 48,26; dot 26,18 r8; "
     "dot 70,18 r8"},
    {"Bus",
     "outline 48,50 34x34 r8; line 18,54 78,54; line 18,30 78,30; dot 30,14 r6; dot 66,14 r6; "
     "line 30,76 66,76"},
    {"Building",
     "outline 36,46 18x38 r3; outline 70,34 14x26 r3; box 30,66 4x4 r1; box 42,66 4x4 r1; "
     "box 30,50 4x4 r1; box 42,50 4x4 r1; box 30,34 4x4 r1; box 42,34 4x4 r1; line 8,8 88,8"},
    {"Cargo", "outline 48,44 32x30 r4; line 16,54 80,54; line 48,74 48,54"},
    {"Reply", "polyline 40,72 18,50 40,28; polyline 18,50 56,50 72,42 80,22"},
    {"Edit", "polyline 20,20 24,38 64,78 78,64 38,24 20,20; line 56,70 70,56"},
    {"Flag", "line 24,12 24,86; polygon 24,84 78,84 66,67 78,50 24,50"},
    {"Factory",
     "polyline 14,16 14,56 32,44 32,56 50,44 50,56 66,56 66,84 80,84 80,16 14,16; "
     "line 26,30 34,30; line 44,30 52,30; line 62,30 70,30"},
    {"Megaphone",
     "polyline 16,40 16,60 32,60 72,80 72,20 32,40 16,40; polyline 30,40 38,18 48,18 44,38; "
     "line 82,50 90,50"},
    {"Mic", "outline 48,60 13x24 r13; arc 48,56 r24 180 to 360; line 48,32 48,18; line 34,16 62,16"},
    {"MicOff",
     "outline 48,60 13x24 r13; arc 48,56 r24 180 to 360; line 48,32 48,18; line 34,16 62,16; "
     "line x1.05 20,84 78,14"},
    {"Play", "polygon 32,20 32,76 78,48"},
    {"Pause", "box 34,48 8x26 r3.5; box 62,48 8x26 r3.5"},
    {"Handset", "arc w13 66,66 r40 180 to 270; box 26,64 11x15 r6; box 64,26 15x11 r6"},
    {"Hangup", "arc w12 48,14 r40 35 to 145; box 16,36 12x9 r5; box 80,36 12x9 r5"},
}};
