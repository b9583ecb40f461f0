using Concentus;
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>The voice of one user, as it comes from the network. It is faded in and out, because a sudden start or end would crack.</summary>
internal sealed class VoiceStream : ISoundStream
{
    /// <summary>20 ms.</summary>
    public const int FrameSize = Clip.SampleRate / 50;

    private readonly Lock gate = new();
    private readonly VoiceQueue queue = new();
    private readonly IOpusDecoder decoder = OpusCodecFactory.CreateDecoder(Clip.SampleRate, 1);
    private readonly float[] frame = new float[FrameSize];

    /// <summary>The voice as it would have gone on without a break.</summary>
    private readonly float[] old = new float[FrameSize];

    /// <summary>How much of the frame has not been played.</summary>
    private int left;

    private bool isSilent = true;

    public bool HasSound
    {
        get
        {
            lock (gate)
                return queue.HasVoice;
        }
    }

    public void Add(int number, byte[] sound)
    {
        lock (gate)
            queue.Add(number, sound);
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

    /// <summary>False in a pause.</summary>
    private bool ReadFrame()
    {
        VoiceStep step;
        byte[]? sound;
        lock (gate)
            step = queue.Take(out sound);
        if (step == VoiceStep.Pause)
            return false;

        if (step is VoiceStep.Jump or VoiceStep.Fade)
            Blend(sound);
        else
            Decode(sound, frame, isNext: step == VoiceStep.Repair);
        isSilent = step == VoiceStep.Fade;
        left = FrameSize;
        return true;
    }

    /// <summary>Goes over to a frame that doesn't follow the last one, or to silence.</summary>
    private void Blend(byte[]? next)
    {
        if (isSilent)
            Array.Clear(old);
        else
            Decode(null, old);
        if (next is null)
            Array.Clear(frame);
        else
            Decode(next, frame);
        for (var i = 0; i < FrameSize; i++)
            frame[i] = float.Lerp(old[i], frame[i], (float)i / FrameSize);
    }

    /// <param name="sound">Without it, the decoder lets the voice go on, more and more quietly.</param>
    /// <param name="samples">Receives the decoded sound.</param>
    /// <param name="isNext">Whether to decode the rough copy of the frame before.</param>
    private void Decode(byte[]? sound, float[] samples, bool isNext = false)
    {
        try
        {
            decoder.Decode(sound, samples, FrameSize, decode_fec: isNext);
        }
        catch (Exception)
        {
            // The network may bring anything. What can't be decoded is silence.
            Array.Clear(samples);
        }
    }
}
