#include "ui/video.h"

class Video::Film {};

Video::Video() = default;
Video::~Video() = default;
bool Video::open(const std::string&) { return false; }
void Video::play() {}
void Video::pause() {}
void Video::on_step(double) {}
