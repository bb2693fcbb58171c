#pragma once
#include <bit>
#include <cstdint>
#include <initializer_list>
#include <string>

namespace test {

/// A small binary skeleton, written byte by byte. It shows the pictures "body" and "face", and its animation is "wave".
struct BinaryFigure {
    explicit BinaryFigure(const std::string& version) : isNewer(version > "4"), hasSequences(version > "4.1") {
        if (isNewer)
            Bytes("12345678");
        else
            Text("hash");
        Text(version);
        Floats({0, 0, 40, 60});
        Ints({0, 3});  // no editor data; the shared texts
        for (auto text : {"body", "face", "hello"})
            Text(text);
        WriteFigure();
        WriteAnimation();
    }

    void WriteFigure() {
        Ints({2});  // bones
        Text("root");
        Floats({0, 0, 0, 1, 1, 0, 0, 0});
        Ints({0, 0});
        Text("arm");
        Ints({0});
        Floats({0, 20, 0, 1, 1, 0, 0, 0});
        Ints({0, 0});
        Ints({1});  // slots
        Text("s");
        Ints({1});
        Bytes("\xFF\xFF\xFF\x80\xFF\xFF\xFF\xFF");
        Ints({1, 0});
        Ints({1});  // constraints: one that reaches for a bone
        Text("reach");
        Ints({0, 0, 1, 1, 0});
        Floats({1, 0});
        Ints({1, 0, 0, 0, 0, 0});
        Ints({1, 0, 2});  // the default skin: a picture and a mesh in the slot
        Ints({1, 0, 0, 0});
        Floats({0, 0, 0, 1, 1, 40, 60});
        Bytes("\xFF\xFF\xFF\xFF");
        if (hasSequences) Ints({0});
        Ints({2, 0, 2, 0});
        Bytes("\xFF\xFF\xFF\xFF");
        Ints({3});
        Floats({0, 0, 1, 0, 1, 1});
        Ints({3, 0, 0, 0, 1, 0, 2});
        Ints({1});
        for (double corner : {0, 10, 20}) {
            Ints({1, 1});
            Floats({corner, 0, 1});
        }
        Ints({3});
        if (hasSequences) Ints({0});
        Ints({0, 1, 3, 0});  // no other skins; an event
        Floats({0});
        Ints({1, 0});
    }

    void WriteAnimation() {
        Ints({1});
        Text("wave");
        if (isNewer) Ints({6});
        Ints({1, 0, 1, 0, 1});  // the slot changes its picture
        Floats({0.5});
        Ints({2});
        Ints({1, 1, 2});  // the arm turns at once, and moves along a curve
        Ints({0, 2});
        if (isNewer) {
            Ints({0});
            Floats({0, 0, 1, 90});
            Ints({1});
            Ints({1, 2, 2});
            Floats({0, 0, 0, 1, 100, 0});
            Ints({2});
            Floats({0.25, 0, 0.75, 100, 0.25, 0, 0.75, 0});
        } else {
            Floats({0, 0});
            Ints({1});
            Floats({1, 90});
            Ints({1, 2});
            Floats({0, 0, 0});
            Ints({2});
            Floats({0.25, 0, 0.75, 1, 1, 100, 0});
        }
        Ints({1, 0, 1});  // the constraint's key
        if (isNewer) Ints({0});
        Floats({0, 1, 0});
        Ints({1, 0, 0, 0, 0});
        Ints({1, 0, 1, 0, 1, 2});  // the mesh bends
        if (hasSequences) Ints({0});
        Ints({1});
        if (isNewer) Ints({0});
        Floats({0});
        Ints({1, 1});
        Floats({5});
        Ints({0, 1});  // no new order; the event
        Floats({0.5});
        Ints({0, 0});
        Floats({0});
        Ints({0});
    }

    void Bytes(std::string_view more) { bytes += more; }
    void Ints(std::initializer_list<int> small) {
        for (int number : small)
            bytes += char(number);
    }
    void Floats(std::initializer_list<double> numbers) {
        for (double number : numbers)
            for (auto bits = std::bit_cast<std::uint32_t>(float(number)); int shift : {24, 16, 8, 0})
                bytes += char(bits >> shift);
    }
    void Text(std::string_view text) {
        bytes += char(text.size() + 1);
        bytes += text;
    }

    bool isNewer, hasSequences;
    std::string bytes;
};

}  // namespace test
