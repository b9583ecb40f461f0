using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Chat;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The corner of the table where a seat is.</summary>
public enum AnchorPos
{
    BottomLeft,
    TopLeft,
    TopRight,
    BottomRight,
}

/// <summary>
/// The seat of one player: picture and name, the player's score, marks for the turn and for a bad connection,
/// and a ring of buttons around the picture. Its place is the middle of the picture.
/// </summary>
public sealed class PlayerUI : Component
{
    public const float PictureSize = 74;
    public const float PlateWidth = 152;

    private static readonly Color[] TeamPlates = [Color.Parse("#3A1F1C").Fade(0.9f), Color.Parse("#14294A").Fade(0.9f)];

    private readonly PlayerAvatar avatar = new SceneObject("avatar").Add(new PlayerAvatar(PictureSize));
    private readonly SeatMark mark = new SceneObject("mark") { Offset = new(27, 27) }.Add(new SeatMark());
    private readonly RoleMarks roles = new SceneObject("roles").Add(new RoleMarks());
    private readonly FloatingChatBubbleControl bubbles = new SceneObject("bubbles").Add(new FloatingChatBubbleControl());
    private readonly Box plate = new() { Fill = Theme.Plate, Radius = 14 };
    private readonly UiItem name = new() { UiAnimation = UiAnimation.Fade(0.15f) };
    private readonly Label nameText = Label(TextStyle.Button with { Weight = FontWeight.SemiBold }).OnOneLine().Centred().GrowWidth();
    private readonly Label scoreText = Label(TextStyle.Button with { Size = 17 }, align: Align.Centre).OnOneLine().GrowWidth();

    private readonly PlayerChatUI chat;
    private ISeatStatus? status;
    private bool hasHighPing;
    private bool hasPingSpikes;
    private bool isCutOff;

    public PlayerUI()
    {
        var button = avatar.Object.AsButton();
        button.Picture = avatar.Picture;
        RadialMenu = new SceneObject("ring").Add(new RadialMenu(button, name));
        chat = new SceneObject("chat").Add(new PlayerChatUI(RadialMenu, bubbles));
    }

    public uint PlayerID { get; private set; }

    public string UserHash { get; private set; } = "";

    public Color Color { get; private set; }

    public bool IsAway { get; private set; }

    public RadialMenu RadialMenu { get; }

    /// <summary>The round place of the picture, within its ring.</summary>
    public SceneObject Face => avatar.Picture;

    public void SetData(AnchorPos corner, uint playerID, string userHash)
    {
        (PlayerID, UserHash) = (playerID, userHash);
        bubbles.Anchor = corner;
    }

    /// <summary>Gives the player the colour of a seat's number, from 1 to 4.</summary>
    public void SetPlayerPosition(long position)
    {
        Color = PlayerColorManager.GetColorFromPosition(position);
        avatar.UpdateColorCircle(Color);
        bubbles.Color = Color;
    }

    public void SetProfileImage(PublicProfileAvatar image) => avatar.UpdateImage(image);

    public void SetProfileName(string name) => nameText.SetPlain(name);

    /// <summary>Sets the line below the name, such as the player's tricks. If it is empty, the plate shows only the name.</summary>
    public void SetScoreText(string text)
    {
        scoreText.Text = text;
        scoreText.Object.Active = text.Length > 0;
    }

    /// <summary>Sets the colour of the plate: 0 for the local player's team, 1 for the other one.</summary>
    public void SetTeamColors(int teamIndex)
    {
        if (teamIndex >= 0 && teamIndex < TeamPlates.Length)
            plate.Fill = TeamPlates[teamIndex];
    }

    /// <summary>Marks the dealer, and the player who has made a suit trump. The default suit shows no mark.</summary>
    public void SetRoles(bool isDealer, CardSuit trump) => roles.Show(isDealer, trump);

    public void StartPulsing() => avatar.StartPulsing();

    public void EndPulsing() => avatar.EndPulsing();

    /// <summary>Shows the connection problems of this player, for as long as the seat exists.</summary>
    public void Follow(ISeatStatus status)
    {
        this.status = status;
        status.OnAnyAfk += OnPlayerAfk;
        status.OnAnyBadConnection += OnBadConnection;
        status.OnAnyBadLatency += OnBadLatency;
    }

    /// <summary>Called when any player goes away or comes back.</summary>
    public void OnPlayerAfk(bool isAfk, uint playerID, int afkPlayersCount)
    {
        if (playerID != PlayerID)
            return;
        IsAway = isAfk;
        ShowTrouble();
    }

    public void ShowHighPingIcon(bool show)
    {
        hasHighPing = show;
        ShowTrouble();
    }

    /// <summary>Shows whether the local player's connection is lost. No pings arrive then, so they can't tell of a slow connection.</summary>
    public void ShowCutOff(bool show)
    {
        isCutOff = show;
        ShowTrouble();
    }

    public void ShowPingSpikeIcon(bool show)
    {
        hasPingSpikes = show;
        ShowTrouble();
    }

    /// <summary>Disables the invite button of a player who was invited, at the table or in the lobby.</summary>
    public static void InviteSent(IReadOnlyDictionary<uint, PlayerUI>? playerUis, uint playerId) =>
        playerUis?.GetValueOrDefault(playerId)?.Object.Get<PlayerInviteUI>()?.SetPendingInvite(true);

    /// <summary>Joins the table's chat, which ends with the seat. Only the local player's seat has buttons to say something.</summary>
    public Task EnableChat(IChat newChat, IEmoteLoader emoteLoader, IPhraseLoader phraseLoader, ChatData? chatData) =>
        chat.SetData(UserHash, newChat, emoteLoader, phraseLoader, chatData);

    protected override void Created()
    {
        var label = Column(spacing: 0, new Insets(8, 11, 8, 5), Align.Upper).Width(PlateWidth).With(nameText, scoreText);
        (nameText.AutoSize, scoreText.AutoSize) = ((14, nameText.Style.Size), (14, scoreText.Style.Size));
        (label.Pivot, label.Offset) = (Align.Upper, new(0, -32));
        label.Add(plate);
        scoreText.Object.Active = false;
        label.Add(name).SetInstantVisibility(true);

        // This box is invisible, but the focus ring takes its round shape.
        avatar.Object.Add(new Box { Fill = Color.Clear, Radius = PictureSize });
        Object.With(label, avatar, roles, mark, RadialMenu, chat, bubbles);
    }

    protected override void Destroyed()
    {
        if (status is null)
            return;
        status.OnAnyAfk -= OnPlayerAfk;
        status.OnAnyBadConnection -= OnBadConnection;
        status.OnAnyBadLatency -= OnBadLatency;
    }

    private void OnBadConnection(bool isIssue, uint playerID)
    {
        if (playerID == PlayerID)
            ShowHighPingIcon(isIssue);
    }

    private void OnBadLatency(bool isIssue, uint playerID)
    {
        if (playerID == PlayerID)
            ShowPingSpikeIcon(isIssue);
    }

    /// <summary>Shows one mark for the player's connection. While the player is away, the others are hidden.</summary>
    private void ShowTrouble() => mark.Show((IsAway, hasHighPing || isCutOff, hasPingSpikes) switch
    {
        (true, _, _) => SeatTrouble.Away,
        (_, true, true) => SeatTrouble.HighPingWithSpikes,
        (_, true, _) => SeatTrouble.HighPing,
        (_, _, true) => SeatTrouble.PingSpikes,
        _ => SeatTrouble.None,
    });
}
