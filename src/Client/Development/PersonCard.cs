using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.Backend;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>Somebody on a page, and what can be done about them.</summary>
/// <param name="Name">Large.</param>
/// <param name="Note">Below it.</param>
/// <param name="Face">The content id of a face; none is an empty seat.</param>
internal sealed record PersonCard(string Name, string Note, string? Face)
{
    private const float SeatWidth = 159;

    /// <summary>Whether the ring around the face is green.</summary>
    public bool IsReady { get; init; }

    public IReadOnlyList<Choice> Choices { get; init; } = [];

    /// <summary>Who can be heard, and whether that is the person at this device.</summary>
    public (long UserId, bool IsMe)? Voice { get; init; }

    /// <summary>Two cards with the same look are the same: whoever is about to press a button shouldn't lose it.</summary>
    public string Look => $"{Name}\n{Note}\n{Face}\n{IsReady}\n{Voice}\n{string.Join('\n', Choices.Select(choice => choice.Text))}";

    public static PersonCard Of(UserProfilePublicData user, string note, params IReadOnlyList<Choice> choices) =>
        new(user.DisplayName ?? "", note, FaceAmong(user.EquippedItems.Select(owned => owned.InventoryItem))) { Choices = choices };

    public static string FaceAmong(IEnumerable<InventoryItemData?> items) =>
        items.FirstOrDefault(item => item?.Type == InventoryItemType.Avatar)?.RemoteContentId ?? AvatarContentConstants.DefaultId;

    /// <summary>As a line of a list.</summary>
    public SceneObject AsLine() => Bar(padding: new Insets(12, 8)).GrowWidth().With(
    [
        Portrait(44),
        Column(spacing: 0).GrowWidth().With(
            Label(TextStyle.Strong, Name).OnOneLine().GrowWidth(),
            Label(TextStyle.Note, Note).OnOneLine().GrowWidth()),
        .. Buttons,
    ]);

    /// <summary>As a seat in a room.</summary>
    public SceneObject AsSeat()
    {
        var portrait = Portrait(84);
        if (Voice is { } voice)
            ((ILiveChatUI)portrait.Add(new LiveChatVoiceUI(DI.Get<ILiveChat>()))).SetUserID(voice.UserId, voice.IsMe);
        var seat = Panel(padding: new Insets(12, 20), spacing: 10).Width(SeatWidth).With(
        [
            portrait,
            Column(spacing: 2, align: Align.Upper).GrowWidth().With(
                Label(TextStyle.Strong, Name).OnOneLine().Centred().GrowWidth(),
                Label(TextStyle.Note, Note).OnOneLine().Centred().GrowWidth()),
            .. Choices.Count > 0 ? Buttons : [new SceneObject("no button") { Size = new(1, ButtonHeight) }],
        ]);
        seat.Get<Column>()!.Alignment = Align.Upper;
        return seat;
    }

    private IEnumerable<SceneObject> Buttons => Choices.Select(choice =>
    {
        var button = Button(choice.Text, choice.Style);
        button.Clicked += () => choice.Do().Forget();
        return button.Object;
    });

    private SceneObject Portrait(float size)
    {
        var portrait = new SceneObject("face") { Size = new(size) };
        if (Face is null)
        {
            portrait.Add(new Box { Fill = Color.White.Fade(0.05f), Radius = size / 2, BorderColor = Color.White.Fade(0.2f), BorderWidth = 2 });
            return portrait.With(Icon(Icons.Person, Theme.TextQuiet.Fade(0.5f), size / 2).Centred());
        }
        portrait.Add(new Box { Fill = IsReady ? Theme.Agree : Color.White.Fade(0.15f), Radius = size / 2 });
        var picture = new SceneObject("picture").Filling(size / 14).Add(new PictureSlot());
        picture.Show(Face, async ct => await DI.Get<IPortraits>().FindAvatar(Face, ct)).Forget();
        return portrait.With(picture);
    }
}

/// <summary>Something that one press does.</summary>
internal sealed record Choice(string Text, Func<Task> Do, ButtonStyle? Style = null);

/// <summary>Keeps showing the same people until something about them changes.</summary>
internal sealed class PersonCards(Func<PersonCard, SceneObject> draw, string whenEmpty) : Component
{
    private string shown = "-";

    public void Show(IReadOnlyList<PersonCard> people)
    {
        var look = string.Join("\n\n", people.Select(person => person.Look));
        if (look == shown)
            return;
        shown = look;
        Object.DestroyChildren();
        Object.With(people.Select(draw));
        if (people.Count == 0)
            Object.With(Label(TextStyle.Small, whenEmpty).GrowWidth());
    }
}
