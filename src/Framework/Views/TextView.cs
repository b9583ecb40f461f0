using Tavorin.Nimbrel.UI.RichText;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views;

/// <summary>A page of text whose links are its buttons: for what has no screen of its own.</summary>
public sealed class TextView : Screen, IDisposable
{
    private const float Margin = 48;

    /// <summary>Longer lines are hard to follow.</summary>
    private const float LineLength = 760;

    private readonly Label label = Label(TextStyle.Body with { LineHeight = 1.2f }).Width(LineLength);
    private readonly ClickableRichText clickable = new();

    public void SetData(string text) => label.Text = text;

    /// <summary>The id of the next link that is tapped; null when the wait was cancelled before.</summary>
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
        var page = Column().Filling().With(
            Scroll(Column(padding: new Insets(0, Margin), align: Align.Upper).With(label)).GrowWidth().GrowHeight());
        page.Add(new Box { Fill = Theme.Night });
        return page;
    }
}

public static class TextViewExtensions
{
    /// <summary>Ends when this link is tapped, and quietly when the wait is cancelled.</summary>
    public static Task SelectId(this TextView view, string id, CancellationToken ct) => view.SelectAnyIdOf([id], ct);

    /// <summary>The first tapped id among these; null when the wait was cancelled before.</summary>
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
