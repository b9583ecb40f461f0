using SDL;
using Tavorin.Nimbrel.Engine.Drawing;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>
/// The machine's cameras. All but the question whether there are any is done on other threads: opening one may take as long as the user thinks
/// about the system's question, and closing one that is unplugged may never end.
/// </summary>
internal sealed class Cameras : IDisposable
{
    /// <summary>How long the end of the app, or the next user of a camera, waits until the cameras are closed.</summary>
    private static readonly TimeSpan LongestGoodbye = TimeSpan.FromSeconds(1);

    private readonly Lock gate = new();
    private readonly List<Camera> open = [];
    private readonly List<Task> closing = [];

    /// <summary>
    /// The cameras that gave no more frames. Some systems still name them after they were unplugged, so all others are tried first.
    /// </summary>
    private readonly HashSet<SDL_CameraID> silent = [];

    /// <summary>The system begins to look for cameras with the first question for one.</summary>
    public static bool Exist =>
        (SDL_WasInit(SDL_InitFlags.SDL_INIT_CAMERA) != 0 || SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA)) && Find().Length > 0;

    /// <summary>Whether the system still holds a camera after <see cref="Dispose"/>.</summary>
    public bool AreStuck { get; private set; }

    public Task<ICamera?> Open() => Exist ? Task.Run(OpenFirst) : Task.FromResult<ICamera?>(null);

    /// <summary>The system reports that a camera was unplugged.</summary>
    public void Unplug(SDL_CameraID id)
    {
        lock (gate)
            open.Find(camera => camera.Id == id)?.IsUnplugged = true;
    }

    public void Dispose()
    {
        Task[] last;
        lock (gate)
        {
            open.ToList().ForEach(Close);
            last = [.. closing];
        }
        AreStuck = !Task.WaitAll(last, LongestGoodbye);
    }

    private static SDL_CameraID[] Find()
    {
        using var cameras = SDL_GetCameras();
        return [.. Enumerable.Range(0, cameras?.Count ?? 0).Select(i => cameras![i])];
    }

    private ICamera? OpenFirst()
    {
        // The system opens no camera twice, and the one before is closed on other threads, such as when players change to another channel.
        SpinWait.SpinUntil(AreClosed, LongestGoodbye);
        foreach (var id in Find().OrderBy(IsSilent))
        {
            if (Camera.Open(id, Close) is not { } camera)
                continue;
            lock (gate)
                open.Add(camera);
            if (camera.WaitForPermission(isPatient: !IsSilent(id)))
                return camera;
            Log.Warning("The system doesn't let the app use the camera.");
            Close(camera);
        }
        return null;
    }

    private bool AreClosed()
    {
        lock (gate)
            return open.Count == 0 && closing.TrueForAll(task => task.IsCompleted);
    }

    private bool IsSilent(SDL_CameraID id)
    {
        lock (gate)
            return silent.Contains(id);
    }

    private void Close(Camera camera)
    {
        lock (gate)
        {
            if (!open.Remove(camera))
                return;
            if (camera.IsGone)
                silent.Add(camera.Id);
            closing.RemoveAll(task => task.IsCompleted);
            closing.Add(Task.Run(camera.Close));
        }
    }
}
