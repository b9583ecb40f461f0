using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.Wire;

/// <summary>
/// Two friends on one network. One speaks from a file, and what the other hears is written to another file. Both live in the
/// loop's time, so an hour of talk takes two minutes. The files have one channel of 48,000 samples a second, 16 bits each.
/// </summary>
internal static class VoiceTrial
{
    private const string Password = "secret";
    private const string Table = "table";
    private const int HeaderSize = 44;

    /// <summary>How many samples the sound device asks for at once.</summary>
    private const int SamplesAtOnce = 1024;

    public static void Run(string spoken, string heard, WireOptions options)
    {
        using var loop = new GameLoop(new ManualTime());
        var network = new LossyNetwork(options.Loss, TimeSpan.FromMilliseconds(options.Delay));
        new SceneObject("relay", loop.Scene.Root).Add(new VoiceRelay(options.Port, Password, network));
        var microphone = new FileMicrophone(ReadSamples(spoken));
        ((ManualMachine)loop.Machine).Microphone = microphone;
        Join(1).MuteAudio(false);
        Join(2);

        var samples = new List<short>();
        var buffer = new float[2 * SamplesAtOnce];
        while (!microphone.IsGone)
        {
            loop.Step(0.005, frame: 0.005);
            // The clocks of two sound cards always differ a little.
            while (samples.Count < Clock.WallTime.TotalSeconds * Clip.SampleRate * (1 + options.Clock))
            {
                loop.Sound.Read(buffer);
                for (var i = 0; i < buffer.Length; i += 2)
                    samples.Add((short)(buffer[i] * short.MaxValue));
            }
        }
        WriteSamples(heard, CollectionsMarshal.AsSpan(samples));

        LiveChatVoice Join(int uid)
        {
            var voice = new LiveChatVoice(network);
            voice.Load($"udp://127.0.0.1:{options.Port}");
            voice.OnRequestToken += Enter;
            Enter();
            return voice;

            void Enter() => voice.JoinChannel(new RoomChannelDTO
            {
                ChannelName = Table,
                ChannelToken = VoiceToken.Create(Password, Table, (uint)uid, Clock.UtcNow),
                Uuid = uid,
                StreamingStartState = LiveStreamStartStateEnumDTO.Voiceonlystartmuted,
            });
        }
    }

    private static short[] ReadSamples(string file) => MemoryMarshal.Cast<byte, short>(File.ReadAllBytes(file).AsSpan(HeaderSize)).ToArray();

    private static void WriteSamples(string file, ReadOnlySpan<short> samples)
    {
        var header = new byte[HeaderSize];
        "RIFF"u8.CopyTo(header);
        BinaryPrimitives.WriteInt32LittleEndian(header.AsSpan(4), HeaderSize - 8 + (samples.Length * sizeof(short)));
        "WAVEfmt "u8.CopyTo(header.AsSpan(8));
        // The size of the format block, then: plain samples in one channel, samples and bytes a second, bytes and bits of one sample.
        MemoryMarshal.AsBytes<int>([16, 0x10001, Clip.SampleRate, Clip.SampleRate * sizeof(short), 0x100002]).CopyTo(header.AsSpan(16));
        "data"u8.CopyTo(header.AsSpan(36));
        BinaryPrimitives.WriteInt32LittleEndian(header.AsSpan(40), samples.Length * sizeof(short));
        using var output = File.Create(file);
        output.Write(header);
        output.Write(MemoryMarshal.AsBytes(samples));
    }

    /// <summary>A microphone that plays a file. At the file's end, it counts as unplugged.</summary>
    private sealed class FileMicrophone(short[] spoken) : IRecording
    {
        private TimeSpan? start;
        private int read;

        public bool IsGone => read == spoken.Length;

        public int Read(Span<float> samples)
        {
            var since = Clock.WallTime - (start ??= Clock.WallTime);
            var count = Math.Min(samples.Length, Math.Min(spoken.Length, (int)(since.TotalSeconds * Clip.SampleRate)) - read);
            for (var i = 0; i < count; i++)
                samples[i] = spoken[read++] / (float)short.MaxValue;
            return count;
        }

        public void Dispose()
        {
        }
    }
}
