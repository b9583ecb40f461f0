using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>The pictures that users in a channel send each other.</summary>
/// <param name="Width">In pixels, as <paramref name="Height"/>.</param>
/// <param name="Height">Larger pictures are not shown.</param>
/// <param name="FrameRate">The most pictures in a second.</param>
/// <param name="Bitrate">The most kilobits in a second.</param>
internal sealed record VideoQuality(int Width, int Height, int FrameRate, int Bitrate)
{
    private const int MostPixels = 1280, MostFrames = 60, MostKilobits = 20_000;

    /// <summary>Null if the backend's reply has no pictures, or such as no camera takes.</summary>
    public static VideoQuality? Of(LiveStreamQualityDTO? reply) =>
        reply is { Dimensions: { Width: > 0 and <= MostPixels, Height: > 0 and <= MostPixels } size }
        && reply is { FrameRate: > 0 and <= MostFrames, LiveBitrate: > 0 and <= MostKilobits }
            ? new(size.Width, size.Height, reply.FrameRate, reply.LiveBitrate)
            : null;
}
