/*
 * Checks the voice and video buttons at the seats, with two voice clients that talk through a real
 * relay over a simulated network. Join connects a client, Sit provides the seats, and SeatVoice
 * ties a seat to a user id. After that, Press works a seat's buttons, and the tests read badges,
 * pictures and signs from the scene. Changes by the other player cross the network, and some signs
 * wait for seconds of silence, so the loop must be stepped before they can be seen. The
 * constructor sets up the microphone and the relay that all tests start with.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Tests.Transport;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Seats;

/// <summary>Player 1 sits at this device and player 2 at another one, with a voice relay between them.</summary>
public sealed class LiveChatVoiceUITests : SeatsTest
{
    /// <summary>
    /// The relay and the tokens in Join must use the same password.
    /// </summary>
    private const string Password = "secret";

    private readonly BadNetwork network = new();
    private readonly LiveChatVoice mine;
    private readonly LiveChatVoice other;

    public LiveChatVoiceUITests()
    {
        Machine.Microphone = new Silence();
        // Relay and clients share one network object, so setting its Loss disturbs both directions
        // for both players.
        new SceneObject("relay", Loop.Scene.Root).Add(new VoiceRelay(7778, Password, network));
        (mine, other) = (new(network), new(network));
    }

    private ManualMachine Machine => (ManualMachine)Loop.Machine;

    [Fact]
    public void The_own_button_opens_the_microphone_and_that_of_another_player_mutes_that_player()
    {
        Join(mine, 1);
        Join(other, 2);
        Loop.Step(0.5);
        var seats = Sit();
        var voices = new SeatVoice(mine);
        foreach (var id in new long[] { 1, 2 })
            voices.SetUserID(seats[(uint)id], id + (1L << 32), isLocal: id == 1);
        // Join starts both players muted.
        Assert.Equal((true, true), (IsMuted(seats[1]), IsMuted(seats[2])));

        Press(seats[1]);
        Assert.Equal((false, false), (IsMuted(seats[1]), mine.HasUserMutedAudioSelf(1)));
        // The other player opens the microphone at the other device, and the news needs a moment
        // to come through the relay.
        other.MuteAudio(false);
        Loop.Step(0.5);
        Assert.False(IsMuted(seats[2]));

        Press(seats[2]);
        Assert.Equal((true, true), (IsMuted(seats[2]), mine.IsUserMutedAudioByMe(2)));
        // Whatever the other player does, this device keeps that player muted.
        other.MuteAudio(true);
        Loop.Step(0.5);
        other.MuteAudio(false);
        Loop.Step(0.5);
        Assert.True(IsMuted(seats[2]));
    }

    [Fact]
    public void Without_a_microphone_the_button_goes_back_and_says_why()
    {
        // The constructor has set a microphone, so it is taken away here.
        Machine.Microphone = null;
        ViewController.Create();
        Join(mine, 1);
        var seat = Sit()[1];
        new SeatVoice(mine).SetUserID(seat, 1, isLocal: true);
        Press(seat);
        Loop.Step(0.5);
        // Both the button and the voice client must be back at muted, or the player would think
        // that others can hear.
        Assert.Equal((true, true), (IsMuted(seat), mine.HasUserMutedAudioSelf(1)));
        Assert.Contains("No microphone. Is it connected and allowed?", Texts);
        Assert.DoesNotContain(Logged, line => line.Contains("mute_audio"));
    }

    [Fact]
    public void Players_see_each_other_in_their_seats_and_are_told_that_they_are_seen()
    {
        FeatureFlags.SetEnabledFlags([]);
        ViewController.Create();
        Join(mine, 1, isSeen: true);
        Join(other, 2, isSeen: true);
        Loop.Step(0.5);
        var seats = Sit();
        var voices = new SeatVoice(mine);
        foreach (var id in new long[] { 1, 2 })
            voices.SetUserID(seats[(uint)id], id, isLocal: id == 1);

        // Without a camera the press fails: a message appears, and the seat shows neither picture
        // nor mark.
        Press(seats[1], "hide");
        Assert.Contains("No camera. Is it connected, free and allowed?", Texts);
        Assert.Equal((false, false), (HasPicture(seats[1]), HasMark(seats[1])));

        // Set after the first try, so the same button must look for a camera again and succeed
        // without a new join.
        Machine.Camera = () => new BallCamera(SKColors.Red);
        Press(seats[1], "hide");
        other.MuteVideo(false);
        Loop.Step(0.5);
        // On one's own seat the mark says that one is being seen. On another player's seat it says
        // that this player is hidden, so it stays off until that button is pressed.
        Assert.Equal((true, true), (HasPicture(seats[1]), HasMark(seats[1])));
        Assert.Equal((true, false), (HasPicture(seats[2]), HasMark(seats[2])));
        // One's own picture is a mirror.
        Assert.Equal((-1, 1), (Picture(seats[1]).Object.Scale.X, Picture(seats[2]).Object.Scale.X));

        Press(seats[2], "hide");
        Assert.Equal((false, true), (HasPicture(seats[2]), HasMark(seats[2])));
        // Another page needs the pictures, and gives them back.
        var page = new SceneObject("page", Loop.Scene.Root);
        // A second view of player 1 takes the picture away from the seat. Once the page is
        // destroyed, the seat gets it back within 3.5 seconds.
        page.Add(new LiveChatVoiceUI(mine, page)).SetUserID(1, isMe: true);
        Loop.Step(0.5);
        Assert.False(HasPicture(seats[1]));
        page.Destroy();
        Loop.Step(3.5);
        Assert.True(HasPicture(seats[1]));

        // Another player takes the place of one who still sends pictures.
        Press(seats[2], "hide");
        Assert.True(HasPicture(seats[2]));
        // Player 3 has not joined and sends nothing. The picture of player 2, which still arrives,
        // must not stay at a seat that now belongs to someone else.
        voices.SetUserID(seats[2], 3, isLocal: false);
        Loop.Step(0.5);
        Assert.False(HasPicture(seats[2]));

        static Image Picture(PlayerUI seat) => seat.Face.FindAll<Image>().Single();
        static bool HasPicture(PlayerUI seat) => seat.Face.FindAll<Image>().Any(image => image is { IsActive: true, Picture: not null });
        static bool HasMark(PlayerUI seat) => seat.Object.FindNamed("hide badge")!.IsActive;
    }

    [Fact]
    public void Signs_on_the_buttons_tell_who_has_no_connection_to_the_relay()
    {
        FeatureFlags.SetEnabledFlags([]);
        ViewController.Create();
        Machine.Camera = () => new BallCamera(SKColors.Red);
        // All packets are lost from the start, so joining can't succeed.
        network.Loss = 1;
        Join(mine, 1, isSeen: true);
        var seats = Sit();
        var voices = new SeatVoice(mine);
        foreach (var id in new long[] { 1, 2 })
            voices.SetUserID(seats[(uint)id], id, isLocal: id == 1);
        Loop.Step(3.5);
        Press(seats[1], "hide");
        Assert.Contains("Voice chat can’t be reached. Trying again…", Texts);
        // Each seat has two signs, as many as it has mute and hide buttons. The camera was
        // switched on, but nobody can see it, so the mark stays off.
        Assert.Equal((2, 2, false), (Signs(seats[1]), Signs(seats[2]), IsSeen()));
        // The button still tells that the microphone is open.
        Press(seats[1]);
        Assert.False(seats[1].RadialMenu.Object.FindNamed("mute")!.Get<Toggle>()!.IsOn);

        network.Loss = 0;
        // The client reconnects by itself and keeps the choice made while it was cut off: the
        // camera's mark comes on without another press. Player 2 has not joined yet, so the signs
        // at that seat remain.
        Loop.Step(5);
        Assert.Equal((0, 2, true), (Signs(seats[1]), Signs(seats[2]), IsSeen()));
        Join(other, 2);
        Loop.Step(0.5);
        Assert.Equal(0, Signs(seats[2]));
        other.LeaveChannel();
        // Leaving shows up after a while, so the signs at seat 2 are back within 3.5 seconds.
        Loop.Step(3.5);
        Assert.Equal(2, Signs(seats[2]));
        network.Loss = 1;
        // When the connection breaks in the middle, the mark must go off too, as nobody receives
        // the picture any more.
        Loop.Step(40);
        Assert.False(IsSeen());

        bool IsSeen() => seats[1].Object.FindNamed("hide badge")!.IsActive;
        static int Signs(PlayerUI seat) => seat.RadialMenu.Object.FindAll<Box>().Count(
            box => box.Object is { Name: "no connection", Active: true });
    }

    /// <summary>
    /// Player 1 is the one at this device. The button for player 2 also depends on this device's
    /// own channel: it appears although player 2 has not joined.
    /// </summary>
    [Theory]
    [InlineData(1u)]
    [InlineData(2u)]
    public void In_a_lobby_the_mute_buttons_come_and_go_with_the_voice_chat(uint player)
    {
        var controls = new SceneObject("voice", Loop.Scene.Root).Add(new LiveChatVoiceUI(mine, Loop.Scene.Root));
        controls.SetUserID(player, isMe: player == 1);
        Assert.Empty(Seen<ExtendedToggle>());
        Join(mine, 1);
        Loop.Step(0.5);
        Assert.Single(Seen<ExtendedToggle>());
        mine.LeaveChannel();
        // The button does not vanish at once but is gone 3.1 seconds after leaving.
        Loop.Step(3.1);
        Assert.Empty(Seen<ExtendedToggle>());
    }

    [Fact]
    public void Without_voice_chat_the_seats_have_no_mute_buttons()
    {
        // Nobody has joined a channel here, so SetUserID must add no controls to the seat.
        var seat = Sit()[1];
        new SeatVoice(mine).SetUserID(seat, 1, isLocal: true);
        Assert.Null(seat.Object.Find<LiveChatVoiceUI>());
    }

    /// <summary>
    /// Starts joining and returns without waiting for the relay, so a test steps the loop before it
    /// expects a connection. The channel name and uid must match those in the token. With isSeen,
    /// the token carries 600 instead of 0, and both voice and video start muted.
    /// </summary>
    private static void Join(LiveChatVoice voice, uint uid, bool isSeen = false)
    {
        voice.Load("udp://127.0.0.1:7778");
        voice.JoinChannel(new RoomChannelDTO
        {
            ChannelName = "table",
            ChannelToken = VoiceToken.Create(Password, "table", uid, Clock.UtcNow, isSeen ? 600 : 0),
            Uuid = (int)uid,
            StreamingStartState = isSeen ? LiveStreamStartStateEnumDTO.Videoandvoicestartmuted : LiveStreamStartStateEnumDTO.Voiceonlystartmuted,
            StreamingQuality = new(liveBitrate: 600) { Dimensions = new LiveStreamQualityDimensionsDTO() },
        });
    }

    /// <summary>Whether the seat is shown as muted. The button and the badge always agree.</summary>
    private static bool IsMuted(PlayerUI seat)
    {
        var button = seat.RadialMenu.Object.FindAll<ExtendedToggle>().Single();
        // Compares button and badge at every call, so a test that asks for the state also fails
        // when the two differ.
        Assert.Equal(button.Toggle.IsOn, seat.Object.FindAll<IconPicture>().Any(icon => icon.IsActive && icon.Object.Parent!.Name == "mute badge"));
        return button.Toggle.IsOn;
    }

    private void Press(PlayerUI seat, string button = "mute")
    {
        // ToggleMenu would close a menu that is already open, and the button could not be tapped.
        if (!seat.RadialMenu.IsOpen)
            seat.RadialMenu.ToggleMenu();
        // Half a second lets the menu open before the tap, and another lets the tap take effect,
        // so each press moves the loop on by a whole second.
        Loop.Step(0.5);
        Loop.Pointer.Tap(seat.RadialMenu.Object.FindNamed(button)!.Get<Toggle>()!);
        Loop.Step(0.5);
    }

    private sealed class Silence : IRecording
    {
        /// <summary>
        /// Returns no samples: the microphone exists and can be opened, but has nothing to send.
        /// </summary>
        public int Read(Span<float> samples) => 0;

        public void Dispose()
        {
        }
    }
}
