namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>A stretch of text that looks the same throughout, or one inline picture.</summary>
public readonly record struct TextRun(string Text, TextStyle Style)
{
    /// <summary>The id of the link that this belongs to.</summary>
    public string? Link { get; init; }

    /// <summary>How far from the left its lines begin, as a part of the width.</summary>
    public float Indent { get; init; }

    public InlinePicture? Picture { get; init; }
}
