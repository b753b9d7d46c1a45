// Ic: the icons of the phone, drawn by Icons (Core/Icons.h). The order is fixed: tables refer to it.
#pragma once
#include <cstdint>

enum class Ic : int32_t {
    Plus, Minus, Up, Down, ChevronR, ChevronL, ChevronD, Check, Cross, Wallet, Card, Car, Doc, Shield,
    Plate, Wrench, Gavel, Star, Bell, Gear, User, Chart, Clock, Lock, Key, Bolt, Search, Info, Warn,
    Percent, Bank, Cash, Taxi, Comment, Eye, Backspace, Moon, Sun, Sound, Vibrate, Wifi, Bluetooth, Plane,
    Battery, Phone, Globe, Trash, Briefcase, Tag, Fire, Camera, Flashlight, Qr, Garage, Toolbox, Pin,
    Heart, Home, Timer, Trophy, Gift, Signature, Gauge, Piggy, History, Swap, Spark, Users, Route,
    Brightness, Text, Hand, Truck, Bus, Building, Cargo, Reply, Edit, Flag, Factory, Megaphone, Mic,
    MicOff, Play, Pause, Handset, Hangup,
};
inline constexpr int32_t IcCount = 87;
