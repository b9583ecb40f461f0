/*
 * Lets several LiveChatVoice users meet at one relay inside a single game loop, and checks who
 * sees whose picture, when cameras open and close, and what becomes of a device that sends too
 * much. The constructor starts the relay and makes a new BallCamera for each opening, which the
 * tests then look up in the shared list. Users come in through Join, while Connect and Send speak
 * the protocol by hand; Place, Shown and CountPictures tell what a user sees. Effects on other
 * devices need time to travel, so a Loop.Step stands between an action and its check. The last two
 * tests drive VideoPieces and VideoRecorder directly.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Tests.LiveChat;

/// <summary>Users see each other over a relay. All are on one machine, and each has a camera of its own.</summary>
public sealed class VideoTests : RelayTest
{
    /// <summary>
    /// Thousands of bits in a second, as the sum in the recorder test shows: bytes * 8 / 10 seconds
    /// / 1000. The tokens, the quality of the channel and the recorder have to agree on it.
    /// </summary>
    private const int Rate = 600;

    /// <summary>
    /// In the order of opening. A camera that is closed and opened again is a new entry, so
    /// cameras[1] may belong to the same user as cameras[0].
    /// </summary>
    private readonly List<BallCamera> cameras = [];

    /// <summary>
    /// xUnit makes a new object for each test case, so each case begins with an empty list of
    /// cameras and a relay of its own.
    /// </summary>
    public VideoTests()
    {
        FeatureFlags.SetEnabledFlags([]);
        Machine.Camera = () =>
        {
            cameras.Add(new BallCamera(SKColors.Red));
            return cameras[^1];
        };
        StartRelay();
    }

    private ManualMachine Machine => (ManualMachine)Loop.Machine;

    [Fact]
    public void Friends_see_each_other_although_packets_get_lost()
    {
        Network.Loss = 0.02;
        var (one, other) = (Join(1), Join(2));
        var (mine, friend) = (Place(one, 1), Place(other, 1));
        Loop.Step(1);
        // Join asks for a start with the camera muted, so being in the channel must not open a
        // camera yet.
        Assert.Equal((false, false, 0), (mine.IsActive, friend.IsActive, cameras.Count));

        one.MuteVideo(false);
        Loop.Step(1);
        Assert.Equal((true, true), (mine.IsActive, friend.IsActive));
        // That is 11 to 15 pictures a second. A picture that lacks one piece is thrown away whole,
        // so the lower limit leaves room for the lost packets.
        Assert.InRange(CountPictures(friend, 10), 110, 150);
        Assert.Equal((180, 180), (Shown(friend)!.Width, Shown(friend)!.Height));

        // Each of these hides the picture at once: the friend's device, the user, and the end of the talk.
        other.MuteVideo(1, true);
        Loop.Step(0.5);
        // Hiding a friend concerns the friend's own device alone: the camera stays open, and its
        // user still sees the picture.
        Assert.Equal((true, false), (mine.IsActive, friend.IsActive));
        other.MuteVideo(1, false);
        Loop.Step(0.5);
        Assert.True(friend.IsActive);
        one.MuteVideo(true);
        Loop.Step(0.5);
        Assert.Equal((false, false, false), (mine.IsActive, friend.IsActive, cameras[0].IsOpen));
        one.MuteVideo(false);
        Loop.Step(0.5);
        Assert.True(friend.IsActive);
        one.LeaveChannel();
        Loop.Step(0.5);
        // The camera is the second entry, because opening it again after the mute asked the
        // machine for a new one.
        Assert.Equal((false, false), (friend.IsActive, cameras[1].IsOpen));
    }

    [Fact]
    public void Users_who_come_later_or_from_another_channel_see_the_cameras_that_are_open()
    {
        var (one, other) = (Join(1), Join(2));
        one.MuteVideo(false);
        other.MuteVideo(false);
        Loop.Step(1);
        // Both cameras were opened before this user came, so no change is announced any more: the
        // state has to be told to a newcomer.
        var late = Join(3);
        var (first, second) = (Place(late, 1), Place(late, 2));
        Loop.Step(1);
        Assert.Equal((true, true), (first.IsActive, second.IsActive));

        // All change to the next channel, and one closes the camera on the way.
        Join(1, one, "new table");
        // The order matters. The late user arrives between the two others, so the closing of the
        // first camera reaches him as a change, and the open second camera arrives together with
        // its user. His two places stay the same objects through the change of channel.
        Join(3, late, "new table");
        one.MuteVideo(true);
        Join(2, other, "new table");
        Loop.Step(1);
        Assert.Equal((false, true), (first.IsActive, second.IsActive));
        Assert.Equal((true, false), (late.HasUserMutedVideoSelf(1), late.HasUserMutedVideoSelf(2)));
    }

    [Fact]
    public void Only_users_in_the_channel_whose_tokens_allow_pictures_get_any()
    {
        var seen = Join(1);
        seen.MuteVideo(false);
        Loop.Step(1);
        // The last one is an app that knows nothing of pictures.
        var pictures = new[] { Connect(2, Rate), Connect(3, Rate, "another table"), Connect(4, 0), Connect(5, Rate, tellsOfCamera: false) }
            .Select(Count).ToList();
        // Each Count has registered its handler by now, since ToList runs them all before the time
        // moves on.
        Loop.Step(1);
        // These are pieces and not pictures, and one picture may take several of them, so the
        // upper limit is wide.
        Assert.InRange(pictures[0](), 10, 100);
        Assert.All(pictures.Skip(1), count => Assert.Equal(0, count()));

        static Func<int> Count(MessageHub device)
        {
            var count = 0;
            device.Register<VideoPieceMessage>((_, _) => count++);
            return () => count;
        }
    }

    /// <summary>
    /// With 1000 bytes, 60 pieces a second make 480 thousand bits and stay below the 600 of the
    /// token, while 120 make 960. The third case has no picture bytes at all, so the mere number of
    /// pieces must count too. In the last case 1 / 10 is 0, which Math.Max raises to one piece in
    /// each step; with a rate of 0 even that is too much.
    /// </summary>
    [Theory]
    [InlineData(Rate, 1000, 60, true)]
    [InlineData(Rate, 1000, 120, false)]
    [InlineData(Rate, 0, 2000, false)]
    [InlineData(0, 1000, 1, false)]
    public void A_device_that_sends_more_than_its_token_allows_loses_the_connection(int rate, int size, int piecesInOneSecond, bool isAllowed)
    {
        var (friend, other) = (Join(2), Join(3));
        var picture = Place(friend, 3);
        other.MuteVideo(false);
        var device = Connect(1, rate);
        // An allowed device has to last for the full 300 steps, which are 30 seconds. For the
        // others the loop ends as soon as the connection is gone.
        for (var i = 0; i < 300 && device.Connections.Count > 0; i++)
        {
            for (var piece = 0; piece < Math.Max(1, piecesInOneSecond / 10); piece++)
                Send(device, new VideoPieceMessage(1, i, 0, 1, new byte[size]));
            Loop.Step(0.1);
        }
        Assert.Equal(isAllowed, device.Connections.Count > 0);
        Assert.True(picture.IsActive);
        // The user who keeps to the limit must not suffer from the other device. The count may
        // include the picture that was already on show at the first step.
        Assert.InRange(CountPictures(picture, 1), 10, 16);
    }

    /// <summary>
    /// The files are 500 zero bytes, which are no picture, then one of 200 by 200, and then one of
    /// the right size. The good one comes last, so that it can't hide a failure of the others, and
    /// it also shows that bad pictures don't end the connection.
    /// </summary>
    [Fact]
    public void Pictures_that_are_too_large_or_none_are_not_shown()
    {
        var friend = Join(2);
        var picture = Place(friend, 1);
        var device = Connect(1, Rate);
        Loop.Step(1);
        foreach (var (number, file) in new[] { new byte[500], Jpeg(200), Jpeg(180) }.Index())
        {
            foreach (var piece in VideoPieces.Cut(number, file))
                Send(device, piece);
            Loop.Step(0.5);
            Assert.Equal(number == 2, picture.IsActive);
        }

        static byte[] Jpeg(int size) => Picture.Draw(size, size, canvas => canvas.Clear(SKColors.Blue)).EncodeJpeg(50);
    }

    [Fact]
    public void A_camera_that_is_taken_or_unplugged_counts_as_closed()
    {
        var (one, other) = (Join(1), Join(2));
        var picture = Place(other, 1);
        one.OnCameraRefused += () => Told.Add("refused");
        var open = Machine.Camera;
        // The machine has no camera to give. Nothing enters the list, so cameras[0] below is the
        // first one that really opens.
        Machine.Camera = () => null;
        Loop.Step(1);
        one.MuteVideo(false);
        Loop.Step(1);
        Assert.Equal((true, false), (one.HasUserMutedVideoSelf(1), picture.IsActive));
        Assert.Equal(["refused"], Told);

        Machine.Camera = open;
        // A refusal leaves the user muted, so the same call has to try again and not take the
        // camera for open.
        one.MuteVideo(false);
        Loop.Step(1);
        Assert.True(picture.IsActive);
        cameras[0].IsGone = true;
        Loop.Step(2);
        Assert.Equal((true, false, false), (one.HasUserMutedVideoSelf(1), picture.IsActive, cameras[0].IsOpen));
        // Losing an open camera is told through the same event as a camera that never opened.
        Assert.Equal(["refused", "refused"], Told);
    }

    [Fact]
    public void While_the_app_is_minimised_only_the_camera_is_closed()
    {
        var voice = Join(1);
        // Pausing and going on while the camera is closed must not open it.
        voice.PauseVideo(true);
        voice.PauseVideo(false);
        Assert.Empty(cameras);

        voice.MuteVideo(false);
        voice.MuteAudio(false);
        Loop.Step(1);
        voice.PauseVideo(true);
        Loop.Step(1);
        // The others have to see the pause as a closed camera, so the user counts as muted
        // meanwhile.
        Assert.Equal((false, true), (cameras[0].IsOpen, voice.HasUserMutedVideoSelf(1)));
        voice.PauseVideo(false);
        Loop.Step(1);
        Assert.Equal((true, false), (cameras[1].IsOpen, voice.HasUserMutedVideoSelf(1)));

        // The user leaves the room meanwhile.
        voice.PauseVideo(true);
        voice.LeaveChannel();
        voice.PauseVideo(false);
        Loop.Step(1);
        // Still the two from before: leaving has to forget that a camera waits to be opened again.
        Assert.Equal(2, cameras.Count);
    }

    [Fact]
    public void A_camera_that_opens_after_its_user_has_left_is_closed()
    {
        // Holds the opening back until SetResult, so that the user can leave while it is under
        // way.
        var opening = new TaskCompletionSource();
        Machine.Opening = opening.Task;
        var voice = Join(1);
        voice.MuteVideo(false);
        Loop.Step(1);
        voice.LeaveChannel();
        opening.SetResult();
        Loop.Step(1);
        // Assert.Single also makes sure that the camera was really handed out after the user had
        // left. Nobody would close it later, so it has to be closed on arrival.
        Assert.False(Assert.Single(cameras).IsOpen);
    }

    [Fact]
    public void A_camera_that_opens_again_without_a_good_token_stays_closed()
    {
        var voice = Join(1);
        voice.MuteVideo(false);
        Loop.Step(1);
        // The machine sleeps for so long that the token has ended.
        voice.PauseVideo(true);
        Loop.Step(VoiceToken.Seconds + 5);
        Assert.False(voice.ServerAllowedVideo);
        // Going on comes before the new token on purpose. The token that follows allows pictures
        // again, but it must not open a camera by itself: the user stays muted until he asks for
        // it.
        voice.PauseVideo(false);
        Join(1, voice);
        Loop.Step(1);
        Assert.Equal((true, true, false), (voice.ServerAllowedVideo, voice.HasUserMutedVideoSelf(1), cameras[^1].IsOpen));
    }

    /// <summary>
    /// A digit is the picture and a letter the piece, of three in each picture. In "1a 1b 2a 1c 2b
    /// 2c" the piece 2a ends picture 1, so the late 1c is of no use and only 2 comes out. Pieces
    /// that arrive twice don't bring a finished picture out again, and 1d lies behind the last
    /// piece, so it completes nothing.
    /// </summary>
    [Theory]
    [InlineData("1a 1b 1c", 1)]
    [InlineData("1c 1a 1b 1b 1c", 1)]
    [InlineData("1a 1b 2a 1c 2b 2c", 2)]
    [InlineData("1a 1b 2a 2b 2c 1c 3a 3c", 2)]
    [InlineData("1a 1b 1d", 0)]
    public void A_picture_is_whole_or_thrown_away(string arrived, int last)
    {
        var pieces = new VideoPieces();
        // Picture 1 has the number int.MaxValue, and picture 2 wraps round to int.MinValue, so a
        // plain comparison would take the newer one for older. Add gives null until a picture is
        // whole, and OfType drops those nulls. Each piece holds its own name, which shows that the
        // pieces are joined in order, however they arrived.
        var whole = arrived.Split(' ')
            .Select(piece => pieces.Add(new(7, int.MaxValue + (piece[0] - '1'), (byte)(piece[1] - 'a'), 3, [(byte)piece[0], (byte)piece[1]])))
            .OfType<byte[]>().ToList();
        Assert.Equal(last == 0 ? [] : [$"{last}a{last}b{last}c"], whole.Select(picture => string.Concat(picture.Select(letter => (char)letter))));
    }

    [Fact]
    public void Pictures_full_of_detail_are_made_worse_until_they_fit_and_those_after_them_are_good_again()
    {
        var camera = new Noise { Specks = 8000 };
        var recorder = new VideoRecorder(camera, new VideoQuality(180, 180, 15, Rate));
        var sizes = Record();
        // Making pictures worse must not cost their number: 15 a second for ten seconds are 150,
        // give or take the edges.
        Assert.InRange(sizes.Count, 145, 151);
        Assert.InRange(sizes.Sum() * 8 / 10 / 1000, Rate / 2, Rate);

        camera.Specks = 20;
        sizes = Record();
        // The specks stay equally few during these ten seconds, so the growth comes from the
        // quality: the first picture still has the bad one, the last has recovered.
        Assert.True(sizes[^1] > 2 * sizes[0], $"{sizes[0]} > {sizes[^1]}");

        // The size of each picture in ten seconds.
        List<int> Record()
        {
            var sizes = new List<int>();
            for (var i = 0; i < 600; i++)
            {
                Loop.Step();
                // The size is that of the pieces, as this is what gets sent. The second callback
                // receives the picture itself, and has to dispose of it here because no place
                // shows it.
                recorder.Read(file => sizes.Add(VideoPieces.Cut(0, file).Sum(piece => piece.Size)), picture => picture.Dispose());
            }
            return sizes;
        }
    }

    /// <summary>
    /// Without a voice it makes a new device; with one, the same device changes its channel or gets
    /// a fresh token. The join is only begun here, and the caller has to step the loop before the
    /// others know of it.
    /// </summary>
    private LiveChatVoice Join(uint uid, LiveChatVoice? voice = null, string table = Table)
    {
        voice ??= new LiveChatVoice(Network);
        voice.Load(Relay);
        voice.JoinChannel(new RoomChannelDTO
        {
            ChannelName = table,
            ChannelToken = VoiceToken.Create(Password, table, uid, Clock.UtcNow, Rate),
            Uuid = (int)uid,
            StreamingStartState = LiveStreamStartStateEnumDTO.Videoandvoicestartmuted,
            StreamingQuality = new LiveStreamQualityDTO(liveBitrate: Rate) { Dimensions = new LiveStreamQualityDimensionsDTO() },
        });
        return voice;
    }

    /// <summary>A device that speaks the protocol by itself, and says that its camera is open.</summary>
    private MessageHub Connect(uint uid, int rate, string table = Table, bool tellsOfCamera = true)
    {
        var (hub, _) = Connect(new VoiceJoinMessage(table, uid, VoiceToken.Create(Password, table, uid, Clock.UtcNow, rate), VoiceState.Muted));
        if (tellsOfCamera)
            Send(hub, new VideoStateMessage(uid, true));
        return hub;
    }

    /// <summary>
    /// Does nothing once the relay has closed the connection, which some tests bring about on
    /// purpose.
    /// </summary>
    private static void Send<T>(MessageHub device, T message)
        where T : struct => device.Connections.Values.FirstOrDefault()?.Send(message);

    /// <summary>Makes the place at which a device shows a user.</summary>
    private SceneObject Place(LiveChatVoice device, uint user)
    {
        var place = device.GetLiveChatSceneObject(user)!;
        place.Parent = Loop.Scene.Root;
        return place;
    }

    private static Picture? Shown(SceneObject place) => place.Get<Image>()!.Picture;

    /// <summary>
    /// Looks once in each of the 60 steps of a second and counts the different pictures. Two that
    /// arrive between the same steps count as one, and an empty place counts as one too.
    /// </summary>
    private int CountPictures(SceneObject place, double seconds)
    {
        var pictures = new HashSet<Picture?>();
        for (var i = 0; i < seconds * 60; i++)
        {
            Loop.Step();
            pictures.Add(Shown(place));
        }
        return pictures.Count;
    }

    /// <summary>
    /// Pictures that compress badly, the more so the more specks they have. The fixed seed gives
    /// the same ones in each run.
    /// </summary>
    private sealed class Noise : ICamera
    {
        private readonly Random random = new(1);

        public int Specks { get; set; }

        public bool IsGone => false;

        public Picture Read(int width, int height) => Picture.Draw(width, height, canvas =>
        {
            using var paint = new SKPaint();
            for (var i = 0; i < Specks; i++)
            {
                // Random.Next fills the colours but not the whole alpha, so the top byte is set to
                // make each speck opaque.
                paint.Color = new SKColor((uint)random.Next() | 0xFF000000);
                canvas.DrawRect(random.Next(width), random.Next(height), 2, 2, paint);
            }
        });

        public void Dispose()
        {
        }
    }
}
