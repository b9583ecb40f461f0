/*
 * Opens the default playback device and feeds it from the mixer. The constructor starts the
 * stream, after which SDL calls Fill on its own thread until Dispose destroys the stream. The
 * mixer reaches that static callback as a handle, passed through SDL as a plain pointer.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Tavorin.Nimbrel.Engine.Sound;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>Plays what the mixer gives. On a machine without sound the app goes on in silence.</summary>
internal sealed unsafe class SoundDevice : IDisposable
{
    private readonly GCHandle mixer;
    private readonly SDL_AudioStream* stream;

    public SoundDevice(Mixer mixer)
    {
        // The handle also keeps the mixer from being collected while only native code refers to
        // it.
        this.mixer = GCHandle.Alloc(mixer);
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Clip.SampleRate };
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, &Fill, GCHandle.ToIntPtr(this.mixer));
        if (stream is null)
            Log.Warning($"There is no sound on this machine ({SDL_GetError()}).");
        else
            SDL_ResumeAudioStreamDevice(stream);
    }

    public void Dispose()
    {
        // The stream has to go before the handle, since a callback that still ran would look up
        // the mixer through a freed handle.
        SDL_DestroyAudioStream(stream);
        mixer.Free();
    }

    // The device calls this on its own thread, whenever it runs out of samples.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(IntPtr mixer, SDL_AudioStream* stream, int bytes, int total)
    {
        const int SamplesAtOnce = 1024;
        var samples = stackalloc float[SamplesAtOnce];
        // This counts single floats, two for each stereo frame: a request for 12000 bytes is 3000
        // floats, passed on as 1024, 1024 and 952.
        for (var left = bytes / sizeof(float); left > 0; left -= SamplesAtOnce)
        {
            var count = Math.Min(left, SamplesAtOnce);
            ((Mixer)GCHandle.FromIntPtr(mixer).Target!).Read(new Span<float>(samples, count));
            SDL_PutAudioStreamData(stream, (IntPtr)samples, count * sizeof(float));
        }
    }
}
