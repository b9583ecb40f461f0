namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>Where in the tour a chapter stands, those included that were seen before.</summary>
/// <param name="CurrentChapter">From 1.</param>
/// <param name="ChapterCount">How many there are for this user.</param>
public sealed record ChapterData(int CurrentChapter, int ChapterCount)
{
    public override string ToString() => string.Create(System.Globalization.CultureInfo.CurrentCulture, $"{CurrentChapter}/{ChapterCount}");
}
