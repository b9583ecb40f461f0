using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Tavorin.Nimbrel.Engine.Sound;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The loudspeaker that the system's settings name. It plays what the mixer has, until it is closed.</summary>
internal sealed unsafe class Loudspeaker : IDisposable
{
    /// <summary>
    /// The loudspeaker is lost after so many looks without a sign of life. It may pause for a moment, such as when the microphone of a wireless
    /// headset is opened.
    /// </summary>
    private const int MostMissedLooks = 3;

    private readonly Mixer mixer;
    private readonly GCHandle handle;
    private readonly SDL_AudioStream* stream;
    private int missedLooks;

    /// <summary>How often the device has asked for samples since the last look.</summary>
    private int requests;

    private Loudspeaker(Mixer mixer)
    {
        this.mixer = mixer;
        handle = GCHandle.Alloc(this);
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Clip.SampleRate };
        stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, &Fill, GCHandle.ToIntPtr(handle));
    }

    /// <summary>Whether there was a sign of life at the last look.</summary>
    public bool IsAlive => missedLooks == 0;

    /// <summary>Opens the loudspeaker. Null if there is none.</summary>
    public static Loudspeaker? Open(Mixer mixer)
    {
        var loudspeaker = new Loudspeaker(mixer);
        if (loudspeaker.stream is null)
        {
            loudspeaker.Dispose();
            return null;
        }
        SDL_ResumeAudioStreamDevice(loudspeaker.stream);
        return loudspeaker;
    }

    /// <summary>Whether the system's sound server has ended, or restarted. This is asked once a second.</summary>
    public bool IsLost()
    {
        // After that, some devices ask for no more samples, and others still do, but aren't listed.
        missedLooks = Interlocked.Exchange(ref requests, 0) > 0 && IsListed() ? 0 : missedLooks + 1;
        return missedLooks >= MostMissedLooks;
    }

    public void Dispose()
    {
        SDL_DestroyAudioStream(stream);
        handle.Free();
    }

    // The device calls this on its own thread, whenever it runs out of samples.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(IntPtr handle, SDL_AudioStream* stream, int bytes, int total)
    {
        const int SamplesAtOnce = 1024;
        var loudspeaker = (Loudspeaker)GCHandle.FromIntPtr(handle).Target!;
        Interlocked.Increment(ref loudspeaker.requests);
        var samples = stackalloc float[SamplesAtOnce];
        for (var left = bytes / sizeof(float); left > 0; left -= SamplesAtOnce)
        {
            var count = Math.Min(left, SamplesAtOnce);
            loudspeaker.mixer.Read(new Span<float>(samples, count));
            SDL_PutAudioStreamData(stream, (IntPtr)samples, count * sizeof(float));
        }
    }

    private bool IsListed()
    {
        var name = SDL_GetAudioDeviceName(SDL_GetAudioStreamDevice(stream));
        using var devices = SDL_GetAudioPlaybackDevices();
        return Enumerable.Range(0, devices?.Count ?? 0).Any(i => SDL_GetAudioDeviceName(devices![i]) == name);
    }
}
