using Tavorin.Nimbrel.UI.RichText;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views;

/// <summary>A page that consists of a text, whose links are its buttons.</summary>
public sealed class TextView : Screen, IDisposable
{
    private const float Margin = 48;

    /// <summary>Leaves room for the scroll bar.</summary>
    private const float SideMargin = 16;

    /// <summary>Lines that are longer than this are hard to read.</summary>
    private const float LineLength = 760;

    private readonly Label label = Label(TextStyle.Body with { LineHeight = 1.2f }).Width(LineLength);
    private readonly ClickableRichText clickable = new();
    private readonly SceneObject container = Column(padding: new Insets(SideMargin, 0)).Filling();

    public void SetData(string text) => label.Text = text;

    /// <summary>Keeps the text away from the upper edge of the window, where another screen may have a bar.</summary>
    public void SetTopPadding(float padding) => container.Get<LayoutGroup>()!.Padding = new Insets(SideMargin, padding, SideMargin, 0);

    /// <summary>Waits for the next tap on a link, and answers its id; null if the wait was cancelled.</summary>
    public async Task<string?> SelectLink(CancellationToken ct)
    {
        try
        {
            return await clickable.PressLink(ct);
        }
        catch (OperationCanceledException) when (ct.IsCancellationRequested)
        {
            return null;
        }
    }

    public void Dispose() => View.Close();

    protected override SceneObject Build()
    {
        label.Object.Add(clickable);
        container.Add(new Box { Fill = Theme.Night });
        return container.With(
            Scroll(Column(padding: new Insets(0, Margin), align: Align.Upper).With(label)).GrowWidth().GrowHeight());
    }
}

public static class TextViewExtensions
{
    /// <summary>Waits until this link is tapped. A cancelled wait ends without an exception.</summary>
    public static Task SelectId(this TextView view, string id, CancellationToken ct) => view.SelectAnyIdOf([id], ct);

    /// <summary>Waits for a tap on one of these links, and answers its id; null if the wait was cancelled.</summary>
    public static async Task<string?> SelectAnyIdOf(this TextView view, ICollection<string> ids, CancellationToken ct)
    {
        while (!ct.IsCancellationRequested)
        {
            if (await view.SelectLink(ct) is { } id && ids.Contains(id))
                return id;
        }
        return null;
    }
}
