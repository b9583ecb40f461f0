namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>The number of a chapter in the tour. Chapters that the user has seen earlier are counted, too.</summary>
/// <param name="CurrentChapter">The chapter's number, from 1.</param>
/// <param name="ChapterCount">The number of chapters for this user.</param>
public sealed record ChapterData(int CurrentChapter, int ChapterCount)
{
    public override string ToString() => string.Create(System.Globalization.CultureInfo.CurrentCulture, $"{CurrentChapter}/{ChapterCount}");
}
