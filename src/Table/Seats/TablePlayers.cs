using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The players at a table in seat order, with all that the screen shows of them.</summary>
/// <param name="Local">The player of this device.</param>
/// <param name="Avatars">The players by id.</param>
/// <param name="Images">The players' pictures, by player id.</param>
/// <param name="UserIds">The players' user ids, by player id.</param>
public sealed record TablePlayers(
    uint Local,
    IReadOnlyDictionary<uint, AvatarData> Avatars,
    IReadOnlyDictionary<uint, PublicProfileAvatar> Images,
    IReadOnlyDictionary<uint, string> UserIds)
{
    public IEnumerable<uint> All => Avatars.Keys;

    /// <summary>All players, beginning with the local one.</summary>
    public IEnumerable<uint> LocalFirst => All.Where(player => player != Local).Prepend(Local);

    public PlayerUIData this[uint player] => new(
        YouOrName(player), Avatars[player].UserHash, IsGuest(player), ColorOf(player), Images[player]);

    public Color ColorOf(uint player) => PlayerColorManager.GetColorFromPosition(Avatars[player].Position);

    public bool IsGuest(uint player) => Avatars[player].IsGuest;

    public string UserIdOf(uint player) => UserIds[player];

    /// <summary>The player's name, or "You" for the local player.</summary>
    public string YouOrName(uint player) => player == Local ? "view.maingame.euchre.you".Localise() : Avatars[player].UserName;

    /// <summary>The player's name, or "You", in the player's colour, for a text with markup.</summary>
    public string MarkedName(uint player) => Markup.Escape(YouOrName(player)).InColor(ColorOf(player));
}
