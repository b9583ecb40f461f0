using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>What the game server tells every device in a match about a player. For computer players, it is the same.</summary>
/// <param name="IsInitialized">Set a moment after the player has joined; devices wait for it before they build their tables.</param>
/// <param name="UserID">The player's account.</param>
/// <param name="TeamID">Players with the same team play together.</param>
/// <param name="MatchID">The match, as text; an empty id for a player who was not let in.</param>
public readonly record struct MatchPlayerData(bool IsInitialized, string UserID, string TeamID, string MatchID)
{
    /// <summary>Changes are sent as a set of bits, one for each field in order, and the new values of the fields whose bits are set.</summary>
    private const ulong IsInitializedBit = 1, UserIDBit = 2, TeamIDBit = 4, MatchIDBit = 8;

    /// <summary>The only change: it sets <see cref="IsInitialized"/>.</summary>
    public static byte[] Initialized
    {
        get
        {
            var writer = new MessageWriter();
            writer.Write(IsInitializedBit);
            writer.Write(true);
            return writer.Written.ToArray();
        }
    }

    public static MatchPlayerData Read(byte[] state) => new MessageReader(state).Read<MatchPlayerData>();

    public byte[] Write()
    {
        var writer = new MessageWriter();
        writer.Write(this);
        return writer.Written.ToArray();
    }

    public MatchPlayerData With(byte[] changes)
    {
        var reader = new MessageReader(changes);
        var changed = reader.Read<ulong>();
        return new MatchPlayerData(
            (changed & IsInitializedBit) == 0 ? IsInitialized : reader.Read<bool>(),
            (changed & UserIDBit) == 0 ? UserID : reader.Read<string>(),
            (changed & TeamIDBit) == 0 ? TeamID : reader.Read<string>(),
            (changed & MatchIDBit) == 0 ? MatchID : reader.Read<string>());
    }
}
