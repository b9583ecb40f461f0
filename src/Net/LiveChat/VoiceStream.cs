using Concentus;
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Somebody's voice as it comes from the network. It plays a little later than it arrives, so that frames which are late or
/// out of order still have their place, and makes up for those that never come.
/// </summary>
internal sealed class VoiceStream : ISoundStream
{
    /// <summary>20 ms.</summary>
    public const int FrameSize = Clip.SampleRate / 50;

    /// <summary>So many frames wait before somebody is heard, 60 ms.</summary>
    private const int Lead = 3;

    /// <summary>What waits beyond these would only be heard too late.</summary>
    private const int MostWaiting = 10;

    /// <summary>There is nothing to make up for a longer loss.</summary>
    private const int LongestLoss = 5;

    private readonly Lock gate = new();
    private readonly SortedList<int, byte[]> waiting = [];
    private readonly IOpusDecoder decoder = OpusCodecFactory.CreateDecoder(Clip.SampleRate, 1);
    private readonly float[] frame = new float[FrameSize];

    /// <summary>How much of the frame has not been played.</summary>
    private int left;

    private bool isSpeaking;

    /// <summary>The number of the frame that is due.</summary>
    private int due;

    /// <summary>For how many frames nothing has come.</summary>
    private int missing;

    public void Add(int number, byte[] sound)
    {
        lock (gate)
        {
            if (isSpeaking && number < due)
                return;
            waiting[number] = sound;
            if (waiting.Count > MostWaiting)
                waiting.RemoveAt(0);
        }
    }

    public void AddTo(Span<float> stereo)
    {
        for (var i = 0; i + 1 < stereo.Length; i += 2)
        {
            if (left == 0 && !ReadFrame())
                return;
            var sample = frame[^left--];
            stereo[i] += sample;
            stereo[i + 1] += sample;
        }
    }

    private bool ReadFrame()
    {
        if (!TakeDue(out var sound, out var isNext))
            return false;
        try
        {
            // Without a frame the decoder goes on as the voice did, more and more quietly.
            decoder.Decode(sound, frame, FrameSize, decode_fec: isNext);
        }
        catch (Exception)
        {
            // Anything can come from the network.
            Array.Clear(frame);
        }
        left = FrameSize;
        return true;
    }

    /// <summary>Takes the frame that is due. If it is lost, the next one may know something of it. False in a pause.</summary>
    private bool TakeDue(out byte[]? sound, out bool isNext)
    {
        (sound, isNext) = (null, false);
        lock (gate)
        {
            if (!isSpeaking && waiting.Count < Lead)
                return false;
            if (waiting.Count == 0)
                return isSpeaking = ++missing <= LongestLoss;

            var first = waiting.GetKeyAtIndex(0);
            if (!isSpeaking || first - due > LongestLoss)
                due = first;
            (isSpeaking, missing) = (true, 0);
            isNext = first == due + 1;
            if (first == due || isNext)
                sound = waiting.GetValueAtIndex(0);
            if (first == due)
                waiting.RemoveAt(0);
            due++;
            return true;
        }
    }
}
