using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>The parts of the app that a table needs.</summary>
public sealed record TableServices(
    ViewController Screens,
    INetworkManager Network,
    ICardLoader Cards,
    IAvatarLoader Avatars,
    IEmoteLoader Emotes,
    IPhraseLoader Phrases,
    ISoloGameResults Results,
    IInAppReview Review)
{
    /// <summary>The client that downloads the players' photos. An app without a server has one that stays within the app.</summary>
    public Web? Web { get; init; }

    /// <summary>Gives the services for the other players. Only an online table calls it.</summary>
    public Func<TableCompany> FindCompany { get; init; } = () => TableCompany.None;

    /// <summary>Shows the player a notice with a title for some seconds.</summary>
    public Action<string, string> Inform { get; init; } = (_, _) => { };

    /// <summary>
    /// Called when a game has begun on a game server, with its code, and whether it can change the player's rating. From then on, the player loses it
    /// by leaving.
    /// </summary>
    public Action<string, bool> OnlineGameBegun { get; init; } = (_, _) => { };

    /// <summary>Called when an online game is over, while the player still sees the result, and when the player leaves it.</summary>
    public Action OnlineGameOver { get; init; } = () => { };
}
