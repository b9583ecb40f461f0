using System.Globalization;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Chat;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Who plays on a seat of an online game.</summary>
internal enum SeatRole
{
    /// <summary>The player at this device.</summary>
    You,

    /// <summary>A player at another device.</summary>
    Friend,
    Computer,
}

/// <summary>The player on a seat: an avatar, a name, a user id, and what the player can say. If a field is empty, its placeholder counts.</summary>
internal sealed class MockInputUI(int seat) : Component
{
    private static readonly string[] Faces = [.. PackagedContent.Avatars.Keys];

    private readonly TextField inputUserName = Field($"Player {seat + 1}");
    private readonly TextField inputUserID = Field((seat + 1).ToString(CultureInfo.InvariantCulture));
    private readonly Button btnRole = Button("…", ButtonStyle.Quiet).GrowWidth();
    private readonly SceneObject emotes = Row(spacing: 4).With(ChatData.Default.EmoteIds.Select(id => Saying(id, EmotePicture(id))));
    private readonly SceneObject phrases = Grid(columns: 2, spacing: 6).GrowWidth().With(
        ChatData.Default.PhraseIds.Select(id => Saying(id, Label(TextStyle.Note, id).OnOneLine())));
    private readonly SeatRole firstRole = seat switch { 0 => SeatRole.You, 1 => SeatRole.Friend, _ => SeatRole.Computer };
    private Sprite picture = null!;
    private int face = seat;

    /// <summary>Raised when the developer has chosen this seat for this device.</summary>
    public event Action<MockInputUI>? Taken;

    /// <summary>The content id of the chosen avatar.</summary>
    public string SelectedImage => Faces[face];

    public SeatRole Role
    {
        get;
        set
        {
            field = value;
            btnRole.SetText(value switch
            {
                SeatRole.You => "Sits here",
                SeatRole.Friend => "Joins",
                _ => "Computer",
            });
        }
    }

    public string GetUserName() => Written(inputUserName);

    public string GetUserID() => Written(inputUserID);

    /// <summary>What the player can say, if this device has the seat.</summary>
    public ChatData GetChatData() => new(Chosen(phrases), Chosen(emotes));

    public static MockInputUI Make(int seat) => Panel(spacing: 12).Width(248).Add(new MockInputUI(seat));

    protected override void Created()
    {
        picture = new SceneObject("face") { Size = new(64) }.Add(new Sprite());
        picture.Object.AsButton(() => Show((face + 1) % Faces.Length));
        Object.Get<Column>()!.Alignment = Align.Upper;
        Object.With(
            Row(spacing: 4).GrowWidth().With(picture, btnRole),
            Row(spacing: 8).GrowWidth().With(Labelled("Name", inputUserName), Labelled("User id", inputUserID).Width(76)),
            emotes,
            phrases);
        btnRole.Clicked += () =>
        {
            Role = (SeatRole)(((int)Role + 1) % 3);
            if (Role == SeatRole.You)
                Taken?.Invoke(this);
        };
        Role = firstRole;
        Show(face);
    }

    internal static SceneObject Labelled(string name, TextField field) =>
        Column(spacing: 6).GrowWidth().With(Label(TextStyle.Note, name), field.GrowWidth());

    internal static string Written(TextField field) => field.Text.Trim() is { Length: > 0 } text ? text : field.Placeholder;

    /// <summary>An emote or a phrase that a press takes from the player, or gives back.</summary>
    private static SceneObject Saying(string id, IScenePart content)
    {
        var toggle = content.Object.Named(id).Add(new Toggle());
        toggle.Shown += on => content.Object.Opacity = on ? 1 : 0.3f;
        toggle.IsOn = true;
        return content.Object;
    }

    private static Sprite EmotePicture(string id) =>
        new SceneObject { Size = new(36) }.Add(new Sprite { Artwork = new PackagedChatContent().LoadEmote(id, default).Result });

    private static List<string> Chosen(SceneObject sayings) =>
        [.. sayings.Children.Where(saying => saying.Get<Toggle>()!.IsOn).Select(saying => saying.Name)];

    private void Show(int chosen)
    {
        face = chosen;
        picture.Artwork = PackagedContent.Avatars[SelectedImage];
    }
}
