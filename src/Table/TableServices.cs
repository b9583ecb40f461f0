using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>What a table needs of the app. Whoever opens one finds it all in the container; the table itself never asks there.</summary>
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
    /// <summary>What online tables know of the friends of the local player.</summary>
    public ISeatFriends Friends { get; init; } = new NobodyKnown();

    /// <summary>Lets online players hear each other.</summary>
    public ISeatVoice Voice { get; init; } = new NobodyKnown();

    public static TableServices Find() => new(
        DI.Get<ViewController>(),
        DI.Get<INetworkManager>(),
        DI.Get<ICardLoader>(),
        DI.Get<IAvatarLoader>(),
        DI.Get<IEmoteLoader>(),
        DI.Get<IPhraseLoader>(),
        DI.Get<ISoloGameResults>(),
        DI.Get<IInAppReview>());
}
