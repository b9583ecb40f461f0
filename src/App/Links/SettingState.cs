namespace Tavorin.Zorvik.App.Links;

/// <summary>The page of the settings that is open, or the reason why the settings were closed.</summary>
public enum SettingState
{
    // The pages, from left to right.
    Status,
    Account,
    Appearance,
    Legal,
    Sound,
    Voice,

    /// <summary>The user has left the settings, and is back on the page before.</summary>
    Closed,

    /// <summary>The user has deactivated the account, and is signed out.</summary>
    Deactivated,

    /// <summary>The user wants to see the guided tour again.</summary>
    TutorialReset,

    /// <summary>A guest has made a full account.</summary>
    Registered,
}
