using SDL;
using Tavorin.Nimbrel.Engine.Sound;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop;

/// <summary>The microphone that the system's settings name. The device records only as long as this exists.</summary>
internal sealed unsafe class Microphone : IRecording
{
    private SDL_AudioStream* stream;

    private Microphone(SDL_AudioStream* stream) => this.stream = stream;

    public static bool Exists()
    {
        using var devices = SDL_GetAudioRecordingDevices();
        return devices is { Count: > 0 };
    }

    /// <summary>Null if there is none, or the system does not let the app use it.</summary>
    public static Microphone? Open()
    {
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 1, freq = Clip.SampleRate };
        var stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_RECORDING, &format, null, IntPtr.Zero);
        if (stream is null)
        {
            Log.Warning($"The microphone cannot be opened ({SDL_GetError()}).");
            return null;
        }
        SDL_ResumeAudioStreamDevice(stream);
        return new Microphone(stream);
    }

    public int Read(Span<float> samples)
    {
        fixed (float* start = samples)
            return Math.Max(0, SDL_GetAudioStreamData(stream, (IntPtr)start, samples.Length * sizeof(float))) / sizeof(float);
    }

    public void Dispose()
    {
        SDL_DestroyAudioStream(stream);
        stream = null;
    }
}
