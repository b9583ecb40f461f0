using SDL;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>An open camera of the machine.</summary>
/// <param name="id">The system's number for it.</param>
/// <param name="camera">The open camera.</param>
/// <param name="close">Closes the camera on another thread.</param>
internal sealed unsafe class Camera(SDL_CameraID id, SDL_Camera* camera, Action<Camera> close) : ICamera
{
    /// <summary>Pictures of this height are fine enough for a profile photo. Larger ones only take more time.</summary>
    private const int EnoughRows = 480;

    /// <summary>
    /// In milliseconds. Not all systems report that a camera was unplugged or taken by another program: it only gives no more frames.
    /// </summary>
    private const ulong LongestPause = 6000;

    /// <summary>
    /// How many milliseconds the user has to answer whether the app may use the camera, and how many pass between two looks at that.
    /// </summary>
    private const ulong TimeToAnswer = 30_000, TimeToLook = 50;

    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    private readonly Lock gate = new();
    private SDL_Camera* camera = camera;
    private ulong lastFrame = SDL_GetTicks();

    public SDL_CameraID Id => id;

    /// <summary>Set when the system reports it.</summary>
    public bool IsUnplugged { private get; set; }

    public bool IsGone => IsUnplugged || SDL_GetTicks() - lastFrame > LongestPause;

    /// <summary>Null if the camera can't be opened, such as when another program has it.</summary>
    public static Camera? Open(SDL_CameraID id, Action<Camera> close)
    {
        var format = ChooseFormat(id);
        var camera = SDL_OpenCamera(id, &format);
        if (camera is null)
            Log.Warning($"The camera cannot be opened ({SDL_GetError()}).");
        return camera is null ? null : new Camera(id, camera, close);
    }

    /// <summary>Waits until the system lets the app use the camera, for which it may ask the user. False if it doesn't.</summary>
    /// <param name="isPatient">Whether to give the user time to answer. Some systems never answer for a camera that was unplugged.</param>
    public bool WaitForPermission(bool isPatient)
    {
        for (var end = SDL_GetTicks() + (isPatient ? TimeToAnswer : LongestPause); SDL_GetTicks() < end; SDL_Delay((uint)TimeToLook))
        {
            lock (gate)
            {
                if (camera is null || SDL_GetCameraPermissionState(camera) == SDL_CameraPermissionState.SDL_CAMERA_PERMISSION_STATE_DENIED)
                    return false;
                if (SDL_GetCameraPermissionState(camera) == SDL_CameraPermissionState.SDL_CAMERA_PERMISSION_STATE_APPROVED)
                {
                    lastFrame = SDL_GetTicks();
                    return true;
                }
            }
        }
        return false;
    }

    public Picture? Read(int width, int height)
    {
        lock (gate)
        {
            var frame = TakeNewest();
            if (frame is null)
                return null;
            lastFrame = SDL_GetTicks();
            var info = new SKImageInfo(frame->w, frame->h, SKColorType.Bgra8888, SKAlphaType.Opaque);
            using var seen = SKImage.FromPixels(info, frame->pixels, frame->pitch);
            var box = SKRect.Create(width, height);
            var picture = Picture.Draw(width, height, canvas => canvas.DrawImage(seen, ((SKRect)info.Rect).AspectFit(box.Size), box, Smooth));
            SDL_ReleaseCameraFrame(camera, frame);
            return picture;
        }
    }

    /// <summary>Closes the camera, for which the system waits for its next frame. From an unplugged one, there may never be any.</summary>
    public void Close()
    {
        SDL_Camera* closing;
        lock (gate)
        {
            closing = camera;
            camera = null;
        }
        SDL_CloseCamera(closing);
    }

    public void Dispose() => close(this);

    /// <summary>The smallest pictures that are large enough, in the colours that the app draws with.</summary>
    private static SDL_CameraSpec ChooseFormat(SDL_CameraID id)
    {
        using var formats = SDL_GetCameraSupportedFormats(id);
        var chosen = default(SDL_CameraSpec);
        for (var i = 0; i < (formats?.Count ?? 0); i++)
        {
            var (rows, best) = (formats![i].height, chosen.height);
            if (best < EnoughRows ? rows > best : rows >= EnoughRows && rows < best)
                chosen = formats[i];
        }
        (chosen.format, chosen.colorspace) = (SDL_PixelFormat.SDL_PIXELFORMAT_XRGB8888, SDL_Colorspace.SDL_COLORSPACE_SRGB);
        return chosen;
    }

    /// <summary>The camera's frames come in their order, and an old one would show the user late.</summary>
    private SDL_Surface* TakeNewest()
    {
        if (camera is null)
            return null;
        var newest = SDL_AcquireCameraFrame(camera, null);
        for (var next = newest; next is not null; next = SDL_AcquireCameraFrame(camera, null))
        {
            if (next != newest)
                SDL_ReleaseCameraFrame(camera, newest);
            newest = next;
        }
        return newest;
    }
}
