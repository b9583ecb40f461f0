using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Util;

namespace Tavorin.Nimbrel.UI.RichText;

public enum LinkType
{
    /// <summary>Turns the link's text into a link wherever the label has it.</summary>
    Replace,

    /// <summary>Adds the link after the label's text.</summary>
    Append,
}

public sealed record LinkData(string Id, string Body)
{
    public Color? Color { get; init; }

    public bool Bold { get; init; }

    public bool Italic { get; init; }

    public bool Underline { get; init; }

    public bool StrikeThrough { get; init; }

    public LinkType Type { get; init; } = LinkType.Append;
}

public sealed record LinkResult(string PressedId);

/// <summary>Adds links to a label's text. Disposing this restores the old text.</summary>
public sealed partial class Link(Label label) : IDisposable
{
    private string? oldText = label.Text;
    private ClickableRichText? clickable;
    private ClickableRichText? added;

    public void AddLink(LinkData data)
    {
        // A label needs only one such component, and the screen may have added it.
        clickable ??= label.Object.Get<ClickableRichText>() ?? (added = label.Object.Add(new ClickableRichText()));
        label.Text = ModifyText(label.Text, data, StyleText(data, data.Body.WrapInLinkTags(data.Id)));
    }

    /// <summary>Waits for the next tap on any link of the label.</summary>
    public async Task<LinkResult> Select(CancellationToken ct)
    {
        if (clickable is null)
            throw new InvalidOperationException("No clickable was created yet!");
        return new LinkResult(await clickable.PressLink(ct));
    }

    public void Cleanup() => Cleanup(oldText);

    /// <summary>Removes the links, and sets another text.</summary>
    public void Cleanup(string? newText)
    {
        if (added.Exists())
            added.Destroy();
        (clickable, added) = (null, null);
        if (label.Exists() && newText is not null)
            label.Text = newText;
        oldText = null;
    }

    public void Dispose() => Cleanup();

    internal static string StyleText(LinkData data, string body)
    {
        foreach (var (tag, isSet) in new[] { ("b", data.Bold), ("i", data.Italic), ("u", data.Underline), ("s", data.StrikeThrough) })
        {
            if (isSet)
                body = $"<{tag}>{body}</{tag}>";
        }
        return data.Color is { } color ? body.InColor(color) : body;
    }

    internal static string ModifyText(string oldText, LinkData data, string wrappedBody)
    {
        if (data.Type == LinkType.Append)
            return $"{oldText} {wrappedBody}";
        ArgumentException.ThrowIfNullOrEmpty(data.Body);
        // Only the text between tags is searched, since tags aren't visible.
        return string.Concat(TagPattern().Split(oldText).Select((part, i) => i % 2 == 0 ? part.Replace(data.Body, wrappedBody) : part));
    }

    [GeneratedRegex("(</?[a-z]+(?:[= ][^<>]*)?>)")]
    private static partial Regex TagPattern();
}

public static class ClickableRichTextExtensions
{
    public static Link CreateLink(this Label label, params IEnumerable<LinkData> data)
    {
        var link = new Link(label);
        foreach (var one in data)
            link.AddLink(one);
        return link;
    }

    /// <summary>Adds a link to the label until a link is tapped or the wait is cancelled.</summary>
    public static async Task<LinkResult> SelectLink(this Label label, LinkData data, CancellationToken ct)
    {
        using var link = label.CreateLink(data);
        return await link.Select(ct);
    }

    public static string WrapInLinkTags(this string text, string id) => $"<link={id}>{text}</link>";
}
