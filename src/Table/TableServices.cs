using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>What a table needs of the app.</summary>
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
    /// <summary>The way to the photos of the players. That of an app alone on its device lies within the app.</summary>
    public Web? Web { get; init; }

    /// <summary>Finds the people that this device knows. Only an online table asks.</summary>
    public Func<TableCompany> FindCompany { get; init; } = () => TableCompany.None;

    /// <summary>Told when an online game is over, while its result is still in sight.</summary>
    public Action OnlineGameOver { get; init; } = () => { };
}
