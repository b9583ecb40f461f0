namespace Tavorin.Nimbrel.Localisation;

/// <summary>What happens when a second file of the same locale has a key that is known already.</summary>
public enum MergeEnum
{
    /// <summary>No rule was chosen: the known text stays, and an error is logged for every entry.</summary>
    NONE = -1,
    Keep = 0,
    Override = 1,

    /// <summary>The same as <see cref="Keep"/>.</summary>
    Merge = 2,

    /// <summary>All known texts are removed first.</summary>
    Clear = 3,
}
