using SDL;
using Tavorin.Nimbrel.Engine.Sound;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The microphone that the system's settings name. The device records until this is closed.</summary>
/// <param name="stream">The sound that it records.</param>
/// <param name="devices">Closes the microphone on another thread, since that may take a while.</param>
internal sealed unsafe class Microphone(SDL_AudioStream* stream, SoundDevices devices) : IRecording
{
    private readonly Lock gate = new();
    private SDL_AudioStream* stream = stream;

    /// <summary>
    /// True when no microphone is left, or the system's sound server has ended. If one is unplugged and there is another, the system goes on with
    /// that.
    /// </summary>
    public bool IsGone => stream is null || !devices.HasMicrophone;

    /// <summary>Opens the microphone. Null if there is none, or the system doesn't let the app use it.</summary>
    public static Microphone? Open(SoundDevices devices)
    {
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 1, freq = Clip.SampleRate };
        // Pieces of 10 ms are half as long as usual, so friends hear the user sooner.
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "480"u8);
        var stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &format, null, IntPtr.Zero);
        SDL_ResetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES);
        if (stream is null)
        {
            Log.Warning($"The microphone cannot be opened ({SDL_GetError()}).");
            return null;
        }
        SDL_ResumeAudioStreamDevice(stream);
        return new Microphone(stream, devices);
    }

    public int Read(Span<float> samples)
    {
        lock (gate)
        {
            fixed (float* start = samples)
                return Math.Max(0, SDL_GetAudioStreamData(stream, (IntPtr)start, samples.Length * sizeof(float))) / sizeof(float);
        }
    }

    public void Close()
    {
        SDL_AudioStream* closing;
        lock (gate)
        {
            closing = stream;
            stream = null;
        }
        SDL_DestroyAudioStream(closing);
    }

    public void Dispose() => devices.Close(this);
}
