using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Tests.Transport;

namespace Tavorin.Zorvik.Net.Tests.LiveChat;

/// <summary>People talk over a relay. All are on one machine, and so the same microphone hears whoever has opened it.</summary>
public sealed class VoiceTests : LoopTest
{
    private const string Password = "secret";
    private const string Table = "table";
    private const string Relay = "udp://127.0.0.1:7778";

    private readonly BadNetwork network = new() { Delay = 0.03 };
    private readonly Tone tone = new();
    private SceneObject relay;

    public VoiceTests()
    {
        ((ManualMachine)Loop.Machine).Microphone = tone;
        relay = StartRelay();
    }

    [Fact]
    public void A_voice_is_heard_although_a_tenth_of_all_packets_is_lost()
    {
        // On their way to the relay, or from there.
        network.Loss = 0.05;
        var speaker = Join(1);
        var listener = Join(2);
        Loop.Step(1);
        Assert.Equal(0, Listen(0.2).Max());

        speaker.MuteAudio(false);
        Listen(0.5);
        var heard = Listen(10);
        Assert.InRange(heard.Average(), 0.9 * Tone.Loudness, 1.1 * Tone.Loudness);
        Assert.InRange(heard.Min(), 0.3 * Tone.Loudness, Tone.Loudness);

        listener.MuteAudio(1, true);
        Assert.Equal(0, Listen(1).Skip(3).Max());
        listener.MuteAudio(1, false);
        Assert.InRange(Listen(1).Max(), 0.9 * Tone.Loudness, 1.2 * Tone.Loudness);
        speaker.MuteAudio(true);
        Assert.Equal(0, Listen(1).Skip(3).Max());
    }

    [Fact]
    public void Who_comes_late_learns_who_is_muted_and_hears_of_each_change()
    {
        var speaker = Join(1);
        Join(2);
        speaker.MuteAudio(false);
        Loop.Step(1);
        var late = Join(4_000_000_000);
        Loop.Step(1);
        Assert.Equal((false, true), (late.HasUserMutedAudioSelf(1), late.HasUserMutedAudioSelf(2)));

        // Whoever is told may still look at how it was.
        late.OnUserMutedAudio += (uid, muted) => Told.Add($"{uid} {late.HasUserMutedAudioSelf(uid)} > {muted}");
        speaker.MuteAudio(true);
        Loop.Step(1);
        late.MuteAudio(false);
        Assert.Equal(["1 False > True", "4000000000 True > False"], Told);
    }

    [Fact]
    public void A_newer_connection_takes_the_place_of_the_older_one()
    {
        var older = Join(1);
        var listener = Join(2);
        Loop.Step(1);
        older.MuteAudio(false);
        Loop.Step(1);

        var newer = Join(1);
        Loop.Step(1);
        Assert.Equal((false, false), (older.ServerAllowedVoice, tone.IsOpen));
        Assert.True(SoundManager.Instance.AreSoundsAllowed);
        Assert.True(listener.HasUserMutedAudioSelf(1));

        older.OnJoinedChannel += () => Told.Add("the older one is back");
        Loop.Step(20);
        newer.MuteAudio(false);
        Assert.InRange(Listen(1).Max(), 0.9 * Tone.Loudness, 1.2 * Tone.Loudness);
        Assert.Empty(Told);
    }

    [Theory]
    [InlineData(Password, Table, 1, 1, true)]
    [InlineData(Password, Table, 1, -1, false)]
    [InlineData(Password, Table, 2, 1, false)]
    [InlineData(Password, "another table", 1, 1, false)]
    [InlineData("guessed", Table, 1, 1, false)]
    [InlineData(null, null, 0, 0, false)]
    public void Only_the_token_of_the_backend_lets_in(string? password, string? table, uint uid, double hours, bool isRight)
    {
        var others = Join(2);
        Loop.Step(1);
        others.OnUserMutedAudio += (other, _) => Told.Add($"{other} is here");
        var voice = Join(1, password is null ? "9999999999" : VoiceToken.Create(password, table!, uid, Clock.UtcNow.AddHours(hours)));
        voice.OnJoinedChannel += () => Told.Add("joined");
        Loop.Step(20);
        Assert.Equal(isRight ? ["1 is here", "joined"] : [], Told.Order());
        Assert.Equal(isRight, voice.ServerAllowedVoice);
        Assert.Equal(isRight ? 0 : 1, Logged.Count(line => line.Contains("rejected (Refused), code : -17")));
    }

    [Fact]
    public void A_lost_connection_comes_back_with_all_that_holds()
    {
        var speaker = Join(1);
        var listener = Join(2);
        speaker.OnJoinedChannel += () => Told.Add("joined");
        speaker.MuteAudio(false);
        Loop.Step(1);
        // Both ends find out by themselves that nothing comes any more.
        network.Loss = 1;
        Loop.Step(15);
        network.Loss = 0;
        Listen(10);
        Assert.Equal(["joined", "joined"], Told);
        Assert.InRange(Listen(1).Max(), 0.9 * Tone.Loudness, 1.2 * Tone.Loudness);

        relay.Destroy();
        Loop.Step(5);
        speaker.MuteAudio(true);
        relay = StartRelay();
        Loop.Step(10);
        Assert.Equal(["joined", "joined", "joined"], Told);
        Assert.True(listener.HasUserMutedAudioSelf(1));
    }

    [Fact]
    public void Without_a_microphone_the_others_know_that_nothing_will_be_heard()
    {
        ((ManualMachine)Loop.Machine).Microphone = null;
        var mute = Join(1);
        var listener = Join(2);
        mute.MuteAudio(false);
        Loop.Step(1);
        Assert.True(listener.HasUserMutedAudioSelf(1));
        Assert.False(MicrophonePermissionDefault.HasUserAuthorized());
    }

    [Theory]
    [InlineData(LiveStreamStartStateEnumDTO.Nostreaming, false, false)]
    [InlineData(LiveStreamStartStateEnumDTO.Voiceonly, true, true)]
    [InlineData(LiveStreamStartStateEnumDTO.Voiceonlystartmuted, true, false)]
    [InlineData(LiveStreamStartStateEnumDTO.Videoandvoice, true, true)]
    [InlineData(LiveStreamStartStateEnumDTO.Videoandvoicestartmuted, true, false)]
    [InlineData((LiveStreamStartStateEnumDTO)6, false, false)]
    public void The_start_state_says_who_may_talk_and_an_open_microphone_silences_the_app(
        LiveStreamStartStateEnumDTO start, bool isAllowed, bool isOpen)
    {
        var voice = Join(1, start: start);
        Loop.Step(1);
        Assert.Equal((isAllowed, isOpen, !isOpen), (voice.ServerAllowedVoice, tone.IsOpen, SoundManager.Instance.AreSoundsAllowed));
        Assert.Equal(!isOpen, voice.HasUserMutedAudioSelf(1));

        voice.LeaveChannel();
        Assert.Equal((false, false, true), (voice.ServerAllowedVoice, tone.IsOpen, SoundManager.Instance.AreSoundsAllowed));
        Assert.Equal((true, false), (voice.EngineLoaded, voice.Unload()));
        voice.LeaveChannel();
        Assert.Throws<NullReferenceException>(() => Join(voice, new RoomChannelDTO()));
    }

    [Theory]
    [InlineData("", Table, "Engine Init exception: The App Id is invalid, code : -101")]
    [InlineData("http://127.0.0.1", Table, "Engine Init exception: The App Id is invalid, code : -101")]
    [InlineData(Relay, null, "join channel exception: The channel name is invalid, code : -102")]
    public void What_makes_no_sense_is_refused_with_a_reason(string appId, string? table, string expected)
    {
        var voice = new LiveChatVoice(network);
        var error = Assert.Throws<VoiceException>(() =>
        {
            voice.Load(appId);
            Join(voice, new RoomChannelDTO { ChannelName = table });
        });
        Assert.EndsWith(expected, error.Message);
        Assert.Equal(appId == Relay, voice.EngineLoaded);
    }

    private SceneObject StartRelay()
    {
        var place = new SceneObject("relay", Loop.Scene.Root);
        place.Add(new VoiceRelay(7778, Password, network));
        return place;
    }

    private LiveChatVoice Join(
        uint uid, string? token = null, LiveStreamStartStateEnumDTO start = LiveStreamStartStateEnumDTO.Voiceonlystartmuted)
    {
        var voice = new LiveChatVoice(network);
        voice.Load(Relay);
        Join(voice, new RoomChannelDTO
        {
            ChannelName = Table,
            ChannelToken = token ?? VoiceToken.Create(Password, Table, uid, Clock.UtcNow.AddHours(1)),
            Uuid = unchecked((int)uid),
            StreamingStartState = start,
        });
        return voice;
    }

    private static void Join(LiveChatVoice voice, RoomChannelDTO channel) => Assert.Equal(0, voice.JoinChannel(channel));

    /// <summary>How loud the tone is in the loudspeaker, for each tenth of a second.</summary>
    private List<double> Listen(double seconds)
    {
        var loudness = new List<double>();
        var heard = new float[Clip.SampleRate / 50 * 2];
        for (var tenth = 0; tenth < seconds * 10; tenth++)
        {
            loudness.Add(Enumerable.Range(0, 5).Average(_ =>
            {
                Loop.Step(0.02, 0.02);
                Loop.Sound.Read(heard);
                var sine = heard.Index().Sum(sample => sample.Item * Math.Sin(Tone.Angle(sample.Index / 2)));
                var cosine = heard.Index().Sum(sample => sample.Item * Math.Cos(Tone.Angle(sample.Index / 2)));
                return 2 * Math.Sqrt((sine * sine) + (cosine * cosine)) / heard.Length;
            }));
        }
        return loudness;
    }

    /// <summary>
    /// Somebody who sings one note, again and again, as long as the microphone is open. What never changes would be taken for the
    /// noise of the room.
    /// </summary>
    private sealed class Tone : IRecording
    {
        /// <summary>Its average.</summary>
        public const double Loudness = 0.3;

        private long sung;

        public bool IsOpen { get; private set; }

        public static double Angle(long sample) => sample * 2 * Math.PI * 440 / Clip.SampleRate;

        public int Read(Span<float> samples)
        {
            if (!IsOpen)
                sung = (long)(Clock.WallTime.TotalSeconds * Clip.SampleRate);
            IsOpen = true;
            var count = (int)Math.Min(samples.Length, (long)(Clock.WallTime.TotalSeconds * Clip.SampleRate) - sung);
            for (var i = 0; i < count; i++)
                samples[i] = (float)(Loudness * (1 - Math.Cos(Angle(sung) / 44)) * Math.Sin(Angle(sung++)));
            return count;
        }

        public void Dispose() => IsOpen = false;
    }
}
