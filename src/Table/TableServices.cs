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
    /// <summary>Finds the people that this device knows. Only an online table asks.</summary>
    public Func<TableCompany> FindCompany { get; init; } = () => TableCompany.None;
}
