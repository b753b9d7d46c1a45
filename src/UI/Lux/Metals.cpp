/*
 * Holds the palette of metals that the skin's pieces take by reference. Every entry lists six
 * colours by position: four that rise from dark to light, then two more, the first of them nearly
 * black. Two colours in the wrong order still compile and show only on the screen.
 */
#include "UI/Lux.h"

// Known before the program runs: themes made at start may read them.
constinit const LuxMetal LuxMetal::Gold{"#7A5A24", "#D9B46A", "#F4DFA4", "#FFF5DA", "#1B150B", "#17120A"};
// constinit makes the compiler reject an entry that would need code at startup, so the order in
// which source files are initialised cannot matter.
constinit const LuxMetal LuxMetal::Platinum{"#5F6671", "#BFC6D0", "#F2F4F8", "#FFFFFF", "#15181E", "#17120A"};
constinit const LuxMetal LuxMetal::Chrome{"#33414F", "#93AABF", "#E2EEF7", "#FFFFFF", "#0F151B", "#17120A"};
constinit const LuxMetal LuxMetal::Copper{"#6B3416", "#C27238", "#F0B27C", "#FFE4C6", "#1C120B", "#17120A"};
// The one metal whose last colour is white; the others end in a nearly black one.
constinit const LuxMetal LuxMetal::Crimson{"#4A0A12", "#B8233A", "#FF7A8A", "#FFE0E5", "#1A0609", "#FFFFFF"};
constinit const LuxMetal LuxMetal::Gunmetal{"#1F2228", "#5C6370", "#AEB5C1", "#E6E9EF", "#0E1013", "#17120A"};
constinit const LuxMetal LuxMetal::Acid{"#26400D", "#7DBE2A", "#CFF57A", "#F4FFDC", "#0E1607", "#17120A"};
constinit const LuxMetal LuxMetal::Sapphire{"#1D3A66", "#5E95D6", "#BFDBFF", "#F2F8FF", "#0B1424", "#08111F"};
constinit const LuxMetal LuxMetal::Taxi{"#5C4500", "#E3B800", "#FFE45C", "#FFF8CF", "#1A1500", "#141000"};
constinit const LuxMetal LuxMetal::Champagne{"#5E5038", "#C8B38A", "#EFE3C6",
                                             "#FFFBEF", "#17140E", "#17120A"};
constinit const LuxMetal LuxMetal::Emerald{"#0D3B28", "#2FA36F", "#9BEFC4", "#E6FFF2", "#07150F", "#03140B"};
constinit const LuxMetal LuxMetal::Teal{"#0B3C3A", "#2BB3A8", "#9CF2E8", "#E8FFFC", "#061614", "#031412"};
constinit const LuxMetal LuxMetal::Amethyst{"#33205E", "#8A66D9", "#D6C6FF", "#F6F1FF", "#120B22", "#120A24"};
constinit const LuxMetal LuxMetal::Ember{"#5A2205", "#E06A12", "#FFB25C", "#FFE6C7", "#1C0D04", "#1C0D04"};
