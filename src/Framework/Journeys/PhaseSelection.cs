namespace Tavorin.Nimbrel.Journeys;

/// <summary>Where a wizard goes after a phase.</summary>
public enum PhaseSelection
{
    Next = 0,

    /// <summary>Skips the following phase.</summary>
    HopOver = 1,

    Previous = 2,

    /// <summary>Leaves the wizard unfinished.</summary>
    Skip = 3,

    /// <summary>Leaves the wizard finished.</summary>
    Complete = 4,
}
