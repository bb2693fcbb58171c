#pragma once
extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace assets {

/// The functions of libavformat, libavcodec and libswscale that videos need. These libraries bring a hundred others
/// with them, so the game is not linked to them: they are loaded when the first video is met.
class VideoLibrary {
    // First, because the members below are looked up in them.
    void* format_ = Open("libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR));
    void* scale_ = Open("libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR));

public:
    /// Throws when the libraries are not installed.
    static const VideoLibrary& Get();

#define VIDEO_FUNCTION(name) decltype(&::name) name = reinterpret_cast<decltype(&::name)>(Find(#name))
    VIDEO_FUNCTION(av_find_best_stream);
    VIDEO_FUNCTION(av_find_input_format);
    VIDEO_FUNCTION(av_frame_alloc);
    VIDEO_FUNCTION(av_frame_free);
    VIDEO_FUNCTION(av_freep);
    VIDEO_FUNCTION(av_log_set_level);
    VIDEO_FUNCTION(av_malloc);
    VIDEO_FUNCTION(av_max_alloc);
    VIDEO_FUNCTION(av_packet_alloc);
    VIDEO_FUNCTION(av_packet_free);
    VIDEO_FUNCTION(av_packet_unref);
    VIDEO_FUNCTION(av_read_frame);
    VIDEO_FUNCTION(av_seek_frame);
    VIDEO_FUNCTION(avcodec_alloc_context3);
    VIDEO_FUNCTION(avcodec_flush_buffers);
    VIDEO_FUNCTION(avcodec_free_context);
    VIDEO_FUNCTION(avcodec_open2);
    VIDEO_FUNCTION(avcodec_parameters_to_context);
    VIDEO_FUNCTION(avcodec_receive_frame);
    VIDEO_FUNCTION(avcodec_send_packet);
    VIDEO_FUNCTION(avformat_alloc_context);
    VIDEO_FUNCTION(avformat_close_input);
    VIDEO_FUNCTION(avformat_index_get_entries_count);
    VIDEO_FUNCTION(avformat_open_input);
    VIDEO_FUNCTION(avio_alloc_context);
    VIDEO_FUNCTION(avio_context_free);
    VIDEO_FUNCTION(sws_freeContext);
    VIDEO_FUNCTION(sws_getCachedContext);
    VIDEO_FUNCTION(sws_scale);
#undef VIDEO_FUNCTION

private:
    VideoLibrary();
    static void* Open(const char* file);
    void* Find(const char* function) const;
};

}  // namespace assets
