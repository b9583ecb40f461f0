using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Who sits at a table, as everything on the screen needs to know them. In seat order.</summary>
/// <param name="Local">Who plays on this device.</param>
/// <param name="Avatars">The players by id.</param>
/// <param name="Images">Their pictures.</param>
/// <param name="UserIds">Their accounts.</param>
public sealed record TablePlayers(
    uint Local,
    IReadOnlyDictionary<uint, AvatarData> Avatars,
    IReadOnlyDictionary<uint, PublicProfileAvatar> Images,
    IReadOnlyDictionary<uint, string> UserIds)
{
    public IEnumerable<uint> All => Avatars.Keys;

    /// <summary>The local player, and the others after him.</summary>
    public IEnumerable<uint> LocalFirst => All.Where(player => player != Local).Prepend(Local);

    public PlayerUIData this[uint player] => new(
        YouOrName(player), Avatars[player].UserHash, IsGuest(player), ColorOf(player), Images[player]);

    public Color ColorOf(uint player) => PlayerColorManager.GetColorFromPosition(Avatars[player].Position);

    public bool IsGuest(uint player) => Avatars[player].IsGuest;

    public string UserIdOf(uint player) => UserIds[player];

    /// <summary>How the local player would speak of somebody.</summary>
    public string YouOrName(uint player) => player == Local ? "view.maingame.euchre.you".Localise() : Avatars[player].UserName;

    /// <summary>The same in the player's colour, for a text with markup.</summary>
    public string MarkedName(uint player) => Markup.Escape(YouOrName(player)).InColor(ColorOf(player));
}
