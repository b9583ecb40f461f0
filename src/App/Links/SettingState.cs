namespace Tavorin.Zorvik.App.Links;

/// <summary>Where a visit to the settings is, or how it has ended.</summary>
public enum SettingState
{
    // The pages, from left to right.
    Status,
    Account,
    Appearance,
    Legal,
    Sound,
    Voice,

    /// <summary>The user goes back to where they came from.</summary>
    Closed,

    /// <summary>The account is closed, and its user signed out.</summary>
    Deactivated,

    /// <summary>The user wants to see the guided tour again.</summary>
    TutorialReset,

    /// <summary>A guest has got an account.</summary>
    Registered,
}
