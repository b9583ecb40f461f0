namespace Tavorin.Zorvik.App.Links;

/// <summary>The tabs of the friends page, by the names that links give them.</summary>
public enum SocialState
{
    /// <summary>The page chooses the tab.</summary>
    None,
    Friends,
    FriendRequests,

    /// <summary>Invitations into private rooms.</summary>
    Games,
}
