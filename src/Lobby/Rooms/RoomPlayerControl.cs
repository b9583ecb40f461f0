/*
 * Shows one seat of a room as a fixed-size card and passes what the user clicks on to the page.
 * Created builds the parts once and ties the buttons to the page; after that, SetData copies each
 * new RoomSeat into them and only shows, hides or recolours them. Two columns share the place
 * below the face, one for a taken seat and one for a free one. The click handlers read the seat
 * field when they run, so they act on the seat that was set last. Created has to come before
 * SetData, which looks up the voice component added there.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A seat of a room, with its player or the buttons to fill it. Its size stays the same when players come and go.</summary>
/// <param name="page">Gets what the user chooses.</param>
/// <param name="findRating">Reads a player's rating.</param>
public sealed class RoomPlayerControl(DynamicRoomView page, Func<long, Task<GameRatingDTO?>> findRating) : Component, IDataView<RoomSeat>
{
    private const float Width = 236;
    private const float FaceSize = 104;
    private const float RingWidth = 4;

    /// <summary>The room for the name and the rating. In a private room, a word about the player or a button follows.</summary>
    private const float BelowFace = 64, BelowFaceInPrivate = 120;

    private const float StatusHeightInPublic = 20;

    private readonly Label number = Label(TextStyle.Small).OnOneLine().GrowWidth();
    private readonly Button remove = Button(Icons.Close);
    /// <summary>
    /// The radius is half of the outer size, 104 / 2 + 4 = 56, so the border runs as a circle
    /// around the face.
    /// </summary>
    private readonly Box ring = new() { Fill = Color.Clear, Radius = (FaceSize / 2) + RingWidth, BorderWidth = RingWidth };
    private readonly PublicProfilePictureControl picture = PublicProfilePictureControl.Make(FaceSize);
    private readonly IconPicture placeholder = Icon(Icons.Person, Theme.TextQuiet.Fade(0.5f), FaceSize / 2).Centred();
    private readonly SceneObject spinner = new SceneObject("spinner") { Size = new(FaceSize + (2 * RingWidth)) }.Centred();
    private readonly SceneObject taken = Column(spacing: 2, padding: new Insets(0, 12, 0, 0));
    private readonly SceneObject free = Column(spacing: 8, padding: new Insets(0, 12, 0, 0));
    private readonly Label name = Plain(TextStyle.Subtitle).Centred().GrowWidth();
    private readonly Label searching = Label(TextStyle.Small, "view.public_room.label.searching").OnOneLine().Centred().GrowWidth();
    private readonly RoomRating rating = RoomRating.Make();
    private readonly Label status = Plain(TextStyle.Strong).Centred().GrowWidth();
    private readonly Button ready = Button("view.room.button.ready", ButtonStyle.Primary, Icons.Check).GrowWidth();
    private readonly Button invite = Button("view.room.button.invite", ButtonStyle.Primary, Icons.Friends).GrowWidth();
    private readonly Button addBot = Button("view.room.button.add_bot", ButtonStyle.Plain, Icons.Plus).GrowWidth();
    private readonly SceneObject talk = Layer();
    private RoomSeat seat = null!;

    public static RoomPlayerControl Make(DynamicRoomView page, Func<long, Task<GameRatingDTO?>> findRating) =>
        Column(spacing: 0, padding: 16).Width(Width).Add(new RoomPlayerControl(page, findRating));

    public void SetData(RoomSeat data)
    {
        seat = data;
        number.Say("view.public_room.label.player", seat.Number);
        // With teams, the colour follows the place at the table as seen from the user's seat: in a
        // game for four, seat 2 seen from seat 1 gets colour 3.
        var colour = PlayerColorManager.GetColorFromPosition(seat.Colour);
        ring.BorderColor = seat.IsAwaited ? Color.White.Fade(0.12f) : colour;
        (number.Style, name.Style) = (TextStyle.Small with { Color = colour }, TextStyle.Subtitle with { Color = colour });
        remove.Object.Find<IconPicture>()!.Color = colour;
        talk.Get<LiveChatVoiceUI>()!.SetColor(colour);
        remove.ShownIf(seat.CanRemove);
        // An invited friend's seat is awaited but not free, so the spinner turns there while the
        // friend's name stands in the taken column.
        spinner.ShownIf(seat.IsAwaited);
        foreach (var part in new[] { placeholder.Object, free })
            part.ShownIf(seat.IsFree);
        taken.ShownIf(!seat.IsFree);
        // Both columns get the same height, 64 or 120, so swapping them doesn't move anything.
        taken.Height(seat.IsPublic ? BelowFace : BelowFaceInPrivate);
        free.Height(seat.IsPublic ? BelowFace : BelowFaceInPrivate);

        var person = seat.Player?.User ?? seat.Invited;
        // A computer player without an image and a free seat both take the second way, with no
        // person.
        if (seat.Bot?.Image is { } face)
            picture.SetMediaAsset(face);
        else
            picture.SetData(person, forceShowAvatar: seat.IsPublic || seat.Invited is not null);
        name.SetPlain(person?.DisplayName ?? seat.Bot?.Nickname ?? "");
        // This runs at every update, but RoomRating reads again only if the player has changed or
        // the last read has failed.
        rating.Show(person?.UserId, findRating).Forget();
        // A public room has a place for one of them only.
        rating.ShownIf(!seat.IsPublic || seat.Status.Length == 0);
        talk.ShownIf(seat.CanTalk);
        // The voice component holds the id as 32 bits, so the long id is cut the same way before
        // comparing: 4294967301 becomes 5. The user is set only when that differs, not at every
        // update.
        if (seat.CanTalk && talk.Get<LiveChatVoiceUI>() is { } voice && voice.UserID != unchecked((uint)seat.Player!.UserId))
            ((ILiveChatUI)voice).SetUserID(seat.Player.UserId, seat.IsMine);

        searching.ShownIf(seat is { IsFree: true, IsPublic: true });
        status.SetPlain(seat.Status);
        status.Style = TextStyle.Strong with { Color = seat.IsReady ? Theme.Agree : Theme.TextOnTable };
        // In a private room, the word is as high as a button because the ready button takes its
        // place: the status is empty while CanGetReady is true.
        status.Height(seat.IsPublic ? StatusHeightInPublic : ButtonHeight).ShownIf(seat.Status.Length > 0);
        ready.ShownIf(seat.CanGetReady);
        invite.ShownIf(seat.CanInvite).SetStyle(seat.IsNext ? ButtonStyle.Primary : ButtonStyle.Plain);
        addBot.ShownIf(seat.CanAddBot);
    }

    /// <summary>
    /// SetData only shows or hides this button, so a disabled one stays disabled through updates.
    /// </summary>
    public void EnableBotsButton(bool enable) => addBot.Interactable = enable;

    protected override void Created()
    {
        spinner.Add(new Spinner { Color = Theme.Accent, Speed = -90, Thickness = RingWidth / FaceSize });
        var portrait = new SceneObject("portrait") { Size = new(FaceSize + (2 * RingWidth)) }.With(
            Layer().Add(ring).Object, picture.Centred(), placeholder, spinner, talk);
        Object.With(
            Row().GrowWidth().Height(ButtonHeight).With(number, remove),
            Row(align: Align.Centre).GrowWidth().With(portrait),
            taken.GrowWidth().With(name, rating, Space(), status, ready),
            free.GrowWidth().With(searching, invite, addBot));
        remove.Clicked += Remove;
        ready.Clicked += SetAsReady;
        invite.Clicked += () => page.InviteFriendClicked.Choose(seat);
        addBot.Clicked += () => page.AddBot.Choose(seat);
        var seen = new SceneObject("seen") { Size = new(FaceSize) }.Centred();
        talk.With(seen).Add(new LiveChatVoiceUI(DI.Get<ILiveChat>(), seen));
    }

    private void Remove()
    {
        // A seat holds at most one of the three, so the order of the checks doesn't matter. On a
        // free seat nothing happens.
        if (seat.Player is { } player)
            page.RemovePlayer.Choose(player);
        else if (seat.Invited is { } guest)
            page.CancelInvite.Choose(guest);
        else if (seat.Bot is { } bot)
            page.RemoveBot.Choose(bot);
    }

    /// <summary>Reports the user as ready. The seat shows that at once, without waiting for the backend.</summary>
    private void SetAsReady()
    {
        page.PlayerSetReady.Choose(seat.Player!);
        // This changes the player's record that the seat refers to. CanGetReady, IsReady and
        // Status are worked out from it on each read, so setting the same seat again swaps the
        // button for the word "Ready". The player can't be null here, as the button shows only
        // while CanGetReady is true.
        seat.Player!.SetReadyToPlay(true);
        SetData(seat);
    }
}
