namespace Tavorin.Nimbrel.Journeys;

/// <summary>Where a wizard goes after a phase.</summary>
public enum PhaseSelection
{
    Next = 0,

    /// <summary>Over the following phase.</summary>
    HopOver = 1,

    Previous = 2,

    /// <summary>Out of the wizard, unfinished.</summary>
    Skip = 3,

    /// <summary>Out of the wizard, finished.</summary>
    Complete = 4,
}
