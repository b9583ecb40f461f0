using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Turns what a camera sees into pictures that are small enough to send. If they would be too large, their quality goes down. Disposing it
/// closes the camera.
/// </summary>
internal sealed class VideoRecorder(ICamera camera, VideoQuality limits) : IDisposable
{
    private const int BestLevel = 85, WorstLevel = 5, Step = 8;

    private readonly TimeSpan interval = TimeSpan.FromSeconds(1.0 / limits.FrameRate);
    private readonly int largest = LargestPicture(limits);
    private TimeSpan due;

    /// <summary>The quality of the last picture, up to 100. The next one will need about the same.</summary>
    private int level = BestLevel;

    public bool IsGone => camera.IsGone;

    /// <summary>Sends what the camera sees, if the next picture is due.</summary>
    /// <param name="send">Takes the picture as a JPEG file.</param>
    /// <param name="show">Takes the picture for the user's own screen, and disposes of it.</param>
    public void Read(Action<byte[]> send, Action<Picture> show)
    {
        var now = Clock.WallTime;
        if (now < due || camera.Read(limits.Width, limits.Height) is not { } picture)
            return;
        // A picture that comes a little late doesn't delay those after it.
        due = interval + (due > now - interval ? due : now);
        if (Encode(picture) is { } file)
            send(file);
        show(picture);
    }

    public void Dispose() => camera.Dispose();

    /// <summary>How many bytes a picture can have, if each second has its full number of pictures.</summary>
    private static int LargestPicture(VideoQuality limits)
    {
        var bytes = limits.Bitrate * 1000 / 8 / limits.FrameRate;
        var pieces = (bytes / (VideoPieceMessage.LargestData + VideoPieceMessage.HeadSize)) + 1;
        return Math.Min(bytes - (pieces * VideoPieceMessage.HeadSize), byte.MaxValue * VideoPieceMessage.LargestData);
    }

    /// <summary>Null if the picture is too large even in the worst quality.</summary>
    private byte[]? Encode(Picture picture)
    {
        var file = picture.EncodeJpeg(level);
        while (file.Length > largest)
        {
            if (level == WorstLevel)
                return null;
            level = Math.Max(WorstLevel, level - Step);
            file = picture.EncodeJpeg(level);
        }
        if (file.Length < largest * 0.8)
            level = Math.Min(BestLevel, level + 1);
        return file;
    }
}
