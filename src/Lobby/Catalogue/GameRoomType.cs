namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>With whom a game is played.</summary>
public enum GameRoomType
{
    /// <summary>With strangers, whom the backend seats together.</summary>
    Public,

    /// <summary>With friends, in a room of the user's own.</summary>
    PrivateHost,

    /// <summary>With friends, in a room to which the user was invited.</summary>
    PrivateClient,

    /// <summary>With computer players, on this device alone.</summary>
    Bots,
}
