/*
 * Lets users talk through a relay and checks what is heard, who counts as muted, and how tokens,
 * lost connections and microphones that fail are dealt with. The users share one game loop, one
 * loudspeaker and one microphone, the Tone. Join makes a user out of the backend's answer that
 * Channel builds, while Connect gives a bare device that can break the rules. MuteAudio opens or
 * closes the microphone, Loop.Step lets packets travel, and Listen steps the loop too while it
 * measures the tone in the loudspeaker. Events are noted in Told, which the tests compare at the
 * end.
 */
using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Tests.LiveChat;

/// <summary>Users talk over a relay. All are on one machine, and share its microphone.</summary>
public sealed class VoiceTests : RelayTest
{
    /// <summary>
    /// Shared by the users, together with its count of samples. Two who speak at once would each
    /// get a part of the samples, so tests that measure loudness let one user be heard at a time.
    /// </summary>
    private readonly Tone tone = new();
    /// <summary>
    /// Kept so that a test can destroy the relay and start another in its place.
    /// </summary>
    private SceneObject relay;

    public VoiceTests()
    {
        ((ManualMachine)Loop.Machine).Microphone = tone;
        relay = StartRelay();
    }

    [Fact]
    public void A_voice_is_heard_although_a_tenth_of_all_packets_is_lost()
    {
        // Packets get lost on their way to the relay, and from there.
        Network.Loss = 0.05;
        // A packet has to survive both ways: 1 - 0.95 * 0.95 is 0.0975, about a tenth.
        var speaker = Join(1);
        var listener = Join(2);
        Loop.Step(1);
        Assert.Equal(0, Listen(0.2).Max());

        speaker.MuteAudio(false);
        // No frame can have arrived yet, since the loop has not moved since the microphone was
        // opened.
        Assert.False(Loop.Sound.HasSound);
        Loop.Step(0.5);
        // This wakes a sleeping loudspeaker.
        Assert.True(Loop.Sound.HasSound);
        // The result is dropped: the voice has only begun, and the sound that waited in the
        // loudspeaker would spoil the measurement.
        Listen(0.5);
        var heard = Listen(10);
        Assert.InRange(heard.Average(), 0.9 * Tone.Loudness, 1.1 * Tone.Loudness);
        // A repaired frame may be softer, but no tenth of a second may fall nearly silent.
        Assert.InRange(heard.Min(), 0.3 * Tone.Loudness, Tone.Loudness);

        listener.MuteAudio(1, true);
        // The first three tenths are left out, because sound that was already on its way may still
        // be heard.
        Assert.Equal(0, Listen(1).Skip(3).Max());
        listener.MuteAudio(1, false);
        Assert.InRange(Listen(1).Max(), 0.9 * Tone.Loudness, 1.2 * Tone.Loudness);
        speaker.MuteAudio(true);
        Assert.Equal(0, Listen(1).Skip(3).Max());
    }

    [Fact]
    public void A_user_who_joins_late_learns_who_is_muted_and_of_each_change()
    {
        var speaker = Join(1);
        Join(2);
        speaker.MuteAudio(false);
        Loop.Step(1);
        // Larger than an int can hold. Channel stores it as -294967296, and the device has to turn
        // it back, as the text in Told shows.
        var late = Join(4_000_000_000);
        Loop.Step(1);
        Assert.Equal((false, true), (late.HasUserMutedAudioSelf(1), late.HasUserMutedAudioSelf(2)));

        // A listener can still look up the old state.
        late.OnUserMutedAudio += (uid, muted) => Told.Add($"{uid} {late.HasUserMutedAudioSelf(uid)} > {muted}");
        speaker.MuteAudio(true);
        Loop.Step(1);
        late.MuteAudio(false);
        // The change of the user's own microphone is told at once, without a step of the loop, and
        // also before the state changes.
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
        // The older device has to let go of the microphone as well, and the sounds of the app come
        // back with that.
        Assert.Equal((false, false), (older.ServerAllowedVoice, tone.IsOpen));
        Assert.True(SoundManager.Instance.AreSoundsAllowed);
        Assert.True(listener.HasUserMutedAudioSelf(1));

        older.OnJoinedChannel += () => Told.Add("the older one is back");
        // Long enough for a device to connect again. If the older one did, the two would push each
        // other out for ever.
        Loop.Step(20);
        newer.MuteAudio(false);
        Assert.InRange(Listen(1).Max(), 0.9 * Tone.Loudness, 1.2 * Tone.Loudness);
        Assert.Empty(Told);
    }

    /// <summary>
    /// The user always joins as number 1 at the usual table, so each wrong case differs in one
    /// thing: the age, the user, the table or the password. A token lives for five minutes: made
    /// four minutes ago it is good, made five minutes ago it has ended. The last case is a text
    /// that no VoiceToken made.
    /// </summary>
    [Theory]
    [InlineData(Password, Table, 1, -4, true)]
    [InlineData(Password, Table, 1, -5, false)]
    [InlineData(Password, Table, 2, 0, false)]
    [InlineData(Password, "another table", 1, 0, false)]
    [InlineData("guessed", Table, 1, 0, false)]
    [InlineData(null, null, 0, 0, false)]
    public void Only_users_with_a_token_of_the_backend_can_join(string? password, string? table, uint uid, double minutes, bool isRight)
    {
        var others = Join(2);
        Loop.Step(1);
        others.OnUserMutedAudio += (other, _) => Told.Add($"{other} is here");
        var token = password is null ? "9999999999" : VoiceToken.Create(password, table!, uid, Clock.UtcNow.AddMinutes(minutes));
        var voice = Join(Channel(1, token));
        voice.OnJoinedChannel += () => Told.Add("joined");
        voice.OnRequestToken += () => Told.Add("asks");
        Loop.Step(20);
        // After a refusal, the device waits for a new token.
        Assert.Equal(isRight ? ["1 is here", "joined"] : ["asks"], Told.Order().Distinct());
        Assert.Equal(isRight, voice.ServerAllowedVoice);
        // One refusal in 20 seconds shows that the device doesn't try the same token again.
        Assert.Equal(isRight ? 0 : 1, Logged.Count(line => line.Contains($"rejected (Refused), code : {-17}")));
    }

    [Fact]
    public void A_user_without_a_new_token_is_out_after_five_minutes_and_the_others_talk_on()
    {
        var (speaker, listener, former) = (Join(1), Join(2), Join(3));
        foreach (var voice in new[] { speaker, listener, former })
            voice.OnJoinedChannel += () => Told.Add($"{voice.UidSelf} joined");
        // These two answer a request with a fresh token, as an app would. The third only notes it,
        // and so runs out of time.
        speaker.OnRequestToken += () => Join(speaker, Channel(1));
        listener.OnRequestToken += () => Join(listener, Channel(2));
        former.OnRequestToken += () => Told.Add("asks");
        // Stops two seconds before the tokens end. The longer frames save steps on this long way.
        Loop.Step(VoiceToken.Seconds - 2, frame: 0.05);
        speaker.MuteAudio(false);
        Loop.Step(1);
        Assert.Equal((false, false), (listener.HasUserMutedAudioSelf(1), former.HasUserMutedAudioSelf(1)));

        Loop.Step(2);
        speaker.MuteAudio(true);
        Loop.Step(1);
        // The tokens ended a second before this change, so the former user doesn't learn of it and
        // keeps the old state.
        Assert.Equal((true, false), (listener.HasUserMutedAudioSelf(1), former.HasUserMutedAudioSelf(1)));
        // Each name appears once: a new token for the same channel is no new join.
        Assert.Equal(["1 joined", "2 joined", "3 joined"], Told.Where(what => what != "asks").Order());

        // The backend may have been away for a while.
        Join(former, Channel(3));
        Loop.Step(1);
        Assert.True(former.HasUserMutedAudioSelf(1));
    }

    [Fact]
    public void After_a_restart_of_the_server_friends_hear_each_other_again()
    {
        var (speaker, listener) = (Join(1), Join(2));
        var password = Password;
        // The handlers read the variable password when they are called, so after the restart they
        // make tokens that the new relay accepts.
        speaker.OnRequestToken += () => Join(speaker, Channel(1, VoiceToken.Create(password, Table, 1, Clock.UtcNow)));
        listener.OnRequestToken += () => Join(listener, Channel(2, VoiceToken.Create(password, Table, 2, Clock.UtcNow)));
        speaker.MuteAudio(false);
        Loop.Step(1);
        relay.Destroy();
        Loop.Step(1);
        password = "another secret";
        relay = StartRelay(password);
        // Time for both to notice the loss, be refused with the old token, ask for another and
        // join again.
        Listen(15);
        Assert.InRange(Listen(1).Max(), 0.9 * Tone.Loudness, 1.2 * Tone.Loudness);
    }

    [Fact]
    public void In_another_channel_microphones_and_muted_users_stay_as_they_were()
    {
        var (mine, friend, former) = (Join(1), Join(2), Join(3));
        mine.MuteAudio(false);
        mine.MuteAudio(2, true);
        Loop.Step(1);
        // The third user stays behind at the old table, to show that he hears no more of the two.
        foreach (var (voice, uid) in new[] { (mine, 1u), (friend, 2u) })
            Join(voice, Channel(uid, VoiceToken.Create(Password, "new table", uid, Clock.UtcNow), "new table"));
        Loop.Step(1);
        Assert.Equal((false, true), (friend.HasUserMutedAudioSelf(1), mine.HasUserMutedAudioSelf(2)));
        Assert.Equal((true, true), (mine.IsUserMutedAudioByMe(2), tone.IsOpen));
        mine.MuteAudio(true);
        Loop.Step(1);
        // The former user still has the state from before the move, since the change was made in
        // another channel.
        Assert.Equal((true, false), (friend.HasUserMutedAudioSelf(1), former.HasUserMutedAudioSelf(1)));
        friend.MuteAudio(false);
        // The friend speaks now, but was muted by the listener before the move, and that has to
        // hold in the new channel too. The last tenth is taken because earlier ones may hold the
        // end of older sound.
        Assert.InRange(Listen(2)[^1], 0, 0.01);

        // The room has no game server for a while.
        mine.MuteAudio(false);
        // An answer without a name or token is fine here, as the start state allows no streaming.
        // The user still counts as in the channel.
        Join(mine, new RoomChannelDTO { Uuid = 1, StreamingStartState = LiveStreamStartStateEnumDTO.Nostreaming });
        // Has to come before the next step: the friend still reads the shared tone, and a read
        // marks it as open again.
        Assert.Equal((false, false, true), (tone.IsOpen, mine.ServerAllowedVoice, mine.IsInChannel));
        mine.OnRequestToken += () => Told.Add("asks");
        Loop.Step(6);
        Assert.Equal(["asks"], Told);
    }

    /// <summary>
    /// The device connects but never sends a VoiceJoinMessage. After 5 seconds it may still be
    /// there, after 12 it must be gone.
    /// </summary>
    [Fact]
    public void The_relay_closes_connections_that_never_show_a_token()
    {
        var stranger = new SceneObject("stranger", Loop.Scene.Root).Add(new ZorvikKcpPeerTransport { Network = Network, Port = 7778 });
        stranger.ClientConnect("127.0.0.1");
        Loop.Step(5);
        Assert.True(stranger.IsConnected());
        Loop.Step(7);
        Assert.False(stranger.IsConnected());
    }

    [Fact]
    public void A_device_can_not_flood_the_channel()
    {
        var ((flooder, _), (listener, _)) = (Connect(1), Connect(2));
        var (frames, states) = (0, new List<VoiceState>());
        listener.Register<VoiceFrameMessage>((_, _) => frames++);
        listener.Register<VoiceStateMessage>((_, message) => states.Add(message.State));
        // 1000 is even, so the last of the 1001 states is Open. The relay may skip states in
        // between, but the last one has to get through, or the listener would keep a wrong one.
        for (var i = 0; i <= 1000; i++)
        {
            Send(flooder, new VoiceStateMessage(1, i % 2 == 0 ? VoiceState.Open : VoiceState.Muted));
            Send(flooder, new VoiceFrameMessage(1, i, new byte[100]));
        }
        Loop.Step(0.5);
        Assert.InRange(frames, 1, 200);
        Assert.InRange(states.Count, 1, 10);
        Assert.Equal(VoiceState.Open, states[^1]);
    }

    [Fact]
    public void A_frame_that_is_too_long_for_one_datagram_ends_no_connection()
    {
        var ((_, liar), (listener, _)) = (Connect(1), Connect(2));
        var sizes = new List<int>();
        listener.Register<VoiceFrameMessage>((_, frame) => sizes.Add(frame.Sound.Length));
        foreach (var size in new[] { 1000, 2000, 1000 })
        {
            var message = new MessageWriter();
            // The id of the type has to stand before the message, or the reader can't tell what
            // follows. The whole is then sent past the hub, with its length in front.
            message.Write(MessageTypes.GetId(typeof(VoiceFrameMessage)));
            message.Write(new VoiceFrameMessage(1, 1, new byte[size]));
            // Apps never send a frame through this channel, which takes longer ones.
            liar.Send(0, [1, .. BitConverter.GetBytes(message.Written.Length), .. message.Written], Net.Messages.Channel.Reliable);
        }
        Loop.Step(1);
        // The long frame in the middle is dropped, and the one behind it shows that the
        // connections on both sides live on.
        Assert.Equal([1000, 1000], sizes);
        Assert.Single(listener.Connections);
    }

    [Fact]
    public void A_lost_connection_comes_back_with_the_latest_state()
    {
        var speaker = Join(1);
        var listener = Join(2);
        // Set before the first step, so the first join is counted too.
        speaker.OnJoinedChannel += () => Told.Add("joined");
        speaker.MuteAudio(false);
        Loop.Step(1);
        // Both ends have to notice by themselves that nothing arrives any more.
        Network.Loss = 1;
        Loop.Step(15);
        Network.Loss = 0;
        Listen(10);
        Assert.Equal(["joined", "joined"], Told);
        Assert.InRange(Listen(1).Max(), 0.9 * Tone.Loudness, 1.2 * Tone.Loudness);

        relay.Destroy();
        Loop.Step(5);
        // Changed while there is no relay, so the state can't be sent now and has to go along with
        // the next join.
        speaker.MuteAudio(true);
        relay = StartRelay();
        Loop.Step(10);
        Assert.Equal(["joined", "joined", "joined"], Told);
        Assert.True(listener.HasUserMutedAudioSelf(1));
    }

    [Fact]
    public void A_user_without_a_microphone_is_muted_for_the_others()
    {
        ((ManualMachine)Loop.Machine).Microphone = null;
        var mute = Join(1);
        var listener = Join(2);
        mute.MuteAudio(false);
        Loop.Step(1);
        // Asking to speak is not enough: without a microphone the others must not see this user as
        // open.
        Assert.True(listener.HasUserMutedAudioSelf(1));
        Assert.False(MicrophonePermissionDefault.HasUserAuthorized());
    }

    [Fact]
    public void A_microphone_that_the_user_has_closed_before_it_was_open_stays_closed()
    {
        // The opening hangs until SetResult, so the user's change of mind falls into the middle of
        // it.
        var opening = new TaskCompletionSource();
        ((ManualMachine)Loop.Machine).Opening = opening.Task;
        var voice = Join(1);
        voice.MuteAudio(false);
        Loop.Step(1);
        voice.MuteAudio(true);
        Loop.Step(1);
        opening.SetResult();
        Loop.Step(1);
        Assert.False(tone.IsOpen);
    }

    [Fact]
    public void A_microphone_that_is_unplugged_is_closed_for_all()
    {
        var speaker = Join(1);
        var listener = Join(2);
        speaker.MuteAudio(false);
        Loop.Step(1);
        Assert.Equal((false, false), (speaker.HasUserMutedAudioSelf(1), listener.HasUserMutedAudioSelf(1)));
        tone.IsGone = true;
        Loop.Step(2);
        Assert.Equal((true, true), (speaker.HasUserMutedAudioSelf(1), listener.HasUserMutedAudioSelf(1)));
        // An open microphone silences the app, so one that vanishes has to give the sounds back as
        // well.
        Assert.Equal((false, true), (tone.IsOpen, SoundManager.Instance.AreSoundsAllowed));
    }

    /// <summary>
    /// The last case is a number without a name in the enum, and counts like no streaming.
    /// </summary>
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
        var channel = Channel(1);
        channel.StreamingStartState = start;
        var voice = Join(channel);
        Loop.Step(1);
        Assert.Equal((isAllowed, isOpen, !isOpen), (voice.ServerAllowedVoice, tone.IsOpen, SoundManager.Instance.AreSoundsAllowed));
        Assert.Equal(!isOpen, voice.HasUserMutedAudioSelf(1));

        voice.LeaveChannel();
        Assert.Equal((false, false, true), (voice.ServerAllowedVoice, tone.IsOpen, SoundManager.Instance.AreSoundsAllowed));
        // Evaluated from left to right, so EngineLoaded is read before Unload runs.
        Assert.Equal((true, false), (voice.EngineLoaded, voice.Unload()));
        voice.LeaveChannel();
        Assert.Throws<NullReferenceException>(() => Join(voice, new RoomChannelDTO()));
    }

    [Theory]
    [InlineData("", Table, "Engine Init exception: The App Id is invalid", -101)]
    [InlineData("http://127.0.0.1", Table, "Engine Init exception: The App Id is invalid", -101)]
    [InlineData(Relay, null, "join channel exception: The channel name is invalid", -102)]
    public void A_wrong_address_or_channel_is_refused_with_a_reason(string appId, string? table, string expected, int code)
    {
        var voice = new LiveChatVoice(Network);
        // Both calls stand in here because the cases fail at different ones: a bad address in
        // Load, a missing name in JoinChannel. EngineLoaded below tells the two apart.
        var error = Assert.Throws<VoiceException>(() =>
        {
            voice.Load(appId);
            // The start state has to allow voices, since without streaming a missing name is no
            // error.
            Join(voice, new RoomChannelDTO { ChannelName = table, StreamingStartState = LiveStreamStartStateEnumDTO.Voiceonly });
        });
        Assert.EndsWith($"{expected}, code : {code}", error.Message);
        Assert.Equal(appId == Relay, voice.EngineLoaded);
    }

    [Fact]
    public void A_microphone_that_opens_after_the_talk_has_ended_is_closed()
    {
        var opening = new TaskCompletionSource();
        var machine = new ManualMachine { Microphone = tone, Opening = opening.Task };
        // Marks the tone as open beforehand. It can become closed again only through Dispose,
        // which is what the test waits for.
        tone.Read(new float[1]);
        using (var thread = new GameLoop())
        {
            var pass = new VoiceJoinMessage(Table, 1, Channel(1).ChannelToken!, VoiceState.Muted);
            // Not awaited, as recording can't begin before the opening is done, and that happens
            // only after this loop has ended.
            new SceneObject("voices", thread.Scene.Root)
                .Add(new VoiceEngine(Network, new Uri(Relay), pass, machine, Loop.Sound, hasPictures: false)).Record(true).Forget();
        }
        opening.SetResult();
        // With the loop gone, the rest may run on another thread, so the test has to wait for it.
        Assert.True(SpinWait.SpinUntil(() => !tone.IsOpen, TimeSpan.FromSeconds(10)));
    }

    private LiveChatVoice Join(uint uid) => Join(Channel(uid));

    private LiveChatVoice Join(RoomChannelDTO channel)
    {
        var voice = new LiveChatVoice(Network);
        voice.Load(Relay);
        Join(voice, channel);
        return voice;
    }

    /// <summary>The backend's answer to a request for a channel.</summary>
    private static RoomChannelDTO Channel(uint uid, string? token = null, string table = Table) => new()
    {
        ChannelName = table,
        ChannelToken = token ?? VoiceToken.Create(Password, table, uid, Clock.UtcNow),
        Uuid = unchecked((int)uid),
        StreamingStartState = LiveStreamStartStateEnumDTO.Voiceonlystartmuted,
    };

    /// <summary>Connects a device that may send anything.</summary>
    private (MessageHub Hub, ITransportClient Transport) Connect(uint uid)
    {
        // The call below has already stepped for the connection; one more second lets the join
        // reach the relay.
        var device = Connect(new VoiceJoinMessage(Table, uid, Channel(uid).ChannelToken!, VoiceState.Open));
        Loop.Step(1);
        return device;
    }

    /// <summary>
    /// Throws if the connection is gone, so a test that still sends also proves that the device was
    /// not thrown out.
    /// </summary>
    private static void Send<T>(MessageHub device, T message)
        where T : struct => device.Connections.Values.Single().Send(message);

    private static void Join(LiveChatVoice voice, RoomChannelDTO channel) => Assert.Equal(0, voice.JoinChannel(channel));

    /// <summary>How loud the tone is in the loudspeaker, for each tenth of a second.</summary>
    private List<double> Listen(double seconds)
    {
        var loudness = new List<double>();
        // Room for 0.02 seconds with two values for each moment, left and right, which is why
        // Index / 2 gives the moment below. This is as much as each step of the loop lasts.
        var heard = new float[Clip.SampleRate / 50 * 2];
        for (var tenth = 0; tenth < seconds * 10; tenth++)
        {
            // Five blocks of 0.02 seconds cover one whole swell of the tone, which comes ten times
            // a second, so a steady voice gives about the same value in each tenth.
            loudness.Add(Enumerable.Range(0, 5).Average(_ =>
            {
                Loop.Step(0.02, 0.02);
                Loop.Sound.Read(heard);
                // Compares the sound with a sine and a cosine of the same pitch. Together they
                // find the tone however it is shifted in time, while other sounds nearly cancel
                // out.
                var sine = heard.Index().Sum(sample => sample.Item * Math.Sin(Tone.Angle(sample.Index / 2)));
                var cosine = heard.Index().Sum(sample => sample.Item * Math.Cos(Tone.Angle(sample.Index / 2)));
                // For a tone of height 0.3 that runs with the sine, the sum is about 0.3 * Length
                // / 2, so this gives 0.3 again.
                return 2 * Math.Sqrt((sine * sine) + (cosine * cosine)) / heard.Length;
            }));
        }
        return loudness;
    }

    /// <summary>
    /// A user who sings one note again and again while the microphone is open. A steady sound would be taken for the
    /// noise of the room.
    /// </summary>
    private sealed class Tone : IRecording
    {
        /// <summary>The average.</summary>
        public const double Loudness = 0.3;

        /// <summary>
        /// The number of the next sample, counted from the start of the clock.
        /// </summary>
        private long sung;

        public bool IsOpen { get; private set; }

        public bool IsGone { get; set; }

        public static double Angle(long sample) => sample * 2 * Math.PI * 440 / Clip.SampleRate;

        /// <summary>
        /// Hands on as many samples as time has passed since the last read. What doesn't fit into
        /// the buffer waits for the next call.
        /// </summary>
        public int Read(Span<float> samples)
        {
            // After an opening the tone begins now. Otherwise the whole time in which the
            // microphone was closed would arrive as sound.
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
