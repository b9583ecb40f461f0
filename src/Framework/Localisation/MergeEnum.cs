namespace Tavorin.Nimbrel.Localisation;

/// <summary>What happens when a second file of the same locale has a key that is known already.</summary>
public enum MergeEnum
{
    /// <summary>Nobody decided: the known text stays, and the log says so for every entry.</summary>
    NONE = -1,
    Keep = 0,
    Override = 1,

    /// <summary>The same as <see cref="Keep"/>.</summary>
    Merge = 2,

    /// <summary>All known texts go, whatever their keys.</summary>
    Clear = 3,
}
