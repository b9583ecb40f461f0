using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Makes pictures of what the camera sees, and reads those of the others. It runs on a thread of its own, so that voices never wait for pictures.
/// </summary>
/// <param name="quality">The pictures of all users.</param>
internal sealed class VideoEngine(VideoQuality quality) : Component, IUpdated
{
    /// <summary>
    /// The milliseconds between two looks at the camera and at what has arrived, while there are pictures and otherwise. Pictures that come in
    /// one such time are shown together, so that the app has less to draw.
    /// </summary>
    private const int RestOfViewers = 30, RestOfOthers = 100;

    /// <summary>The newest picture of each user that isn't read yet. If this thread is late, it skips those before.</summary>
    private readonly Dictionary<uint, byte[]> arrived = [];
    private VideoRecorder? recorder;
    private TimeSpan lastArrival;

    /// <summary>The next picture to send.</summary>
    public event Action<byte[]>? Filmed;

    /// <summary>The next picture for the user's own seat. Like that of <see cref="Read"/>, it has to be disposed of.</summary>
    public event Action<Picture>? Mirrored;

    /// <summary>The next picture of another user.</summary>
    public event Action<uint, Picture>? Read;

    public event Action? CameraGone;

    /// <summary>Shows the others what this camera sees, until the next call. Null closes the last one.</summary>
    public void Film(ICamera? camera)
    {
        recorder?.Dispose();
        recorder = camera is null ? null : new VideoRecorder(camera, quality);
    }

    public void Take(uint uid, byte[] picture)
    {
        arrived[uid] = picture;
        lastArrival = Clock.WallTime;
    }

    public void Update()
    {
        recorder?.Read(picture => Filmed?.Invoke(picture), picture => Mirrored?.Invoke(picture));
        foreach (var (uid, file) in arrived)
        {
            // What can't be read, or is larger than allowed, isn't shown.
            if (Picture.Decode(file, quality.Width * quality.Height) is { } picture)
                Read?.Invoke(uid, picture);
        }
        arrived.Clear();
        var isBusy = recorder is not null || (Clock.WallTime - lastArrival).TotalSeconds < 1;
        GameLoop.Current.Rest = isBusy ? RestOfViewers : RestOfOthers;
    }

    protected override void Created() => Every(1, () =>
    {
        if (recorder is { IsGone: true })
            CameraGone?.Invoke();
    });

    protected override void Destroyed() => recorder?.Dispose();
}
