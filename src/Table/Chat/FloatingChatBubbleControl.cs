using System.Numerics;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Chat;

/// <summary>Shows the emotes and phrases of a seat's player, one of each at a time, on the side toward the middle of the table.</summary>
public sealed class FloatingChatBubbleControl : Component
{
    private const float EmoteSize = 76;

    private ChatBubble? currentEmoteBubble;
    private ChatBubble? currentPhraseBubble;

    /// <summary>The corner of the table where the seat is.</summary>
    public AnchorPos Anchor { get; set; }

    public Color Color { get; set; } = Color.Black;

    /// <summary>The direction from the seat to the middle of the table.</summary>
    private Vector2 Toward => new(
        Anchor is AnchorPos.BottomLeft or AnchorPos.TopLeft ? 1 : -1,
        Anchor is AnchorPos.BottomLeft or AnchorPos.BottomRight ? 1 : -1);

    public void Display(Artwork emote)
    {
        var bubble = new SceneObject("emote") { Size = new(EmoteSize) };
        // The emote covers neither the name below the picture nor a phrase beside it.
        bubble.Offset = (Toward.Y > 0 ? new Vector2(64, 104) : new Vector2(124, 72)) * Toward;
        bubble.Add(new Sprite { Artwork = emote });
        Show(ref currentEmoteBubble, bubble, new ChatBubble(twist: 15, showDuration: 0.8f));
    }

    public void Display(string phrase)
    {
        var bubble = Bar(Color, radius: 19, padding: 2.5f).With(
            Bar(Theme.Paper, radius: 16.5f, padding: new Insets(14, 6)).With(
                Label(TextStyle.Strong with { Color = Theme.Ink }, phrase).OnOneLine()));
        bubble.Get<Box>()!.Shadow = Shadow.Soft;
        // The bubble grows out of the side of the picture.
        bubble.Pivot = new Vector2(Toward.X > 0 ? 0 : 1, 0.5f);
        bubble.Offset = new Vector2(48 * Toward.X, Toward.Y > 0 ? 30 : 4);
        Show(ref currentPhraseBubble, bubble, new ChatBubble(twist: 4, showDuration: 0.35f));
    }

    private void Show(ref ChatBubble? current, SceneObject bubble, ChatBubble life)
    {
        current?.Object.Destroy();
        Object.With(bubble);
        current = bubble.Add(life);
    }
}
