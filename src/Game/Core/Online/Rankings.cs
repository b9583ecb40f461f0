/*
 * Carries rankings from the game server to the devices: the sender serializes them once for all
 * players, and the receiver turns each valid message back into an event.
 */
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core.Online;

public sealed class BinaryRankingSender(IReadOnlyList<uint> playerIds, IMessengerServer messenger) : IRankingSender
{
    public void SendToPlayers(IReadOnlyList<RankingData> rankings)
    {
        var message = new RankingsSerializer().Serialize(rankings);
        foreach (var player in playerIds)
            messenger.Send(player, message);
    }
}

public sealed class BinaryRankingReceiver
{
    public BinaryRankingReceiver(IMessengerClient messenger)
    {
        var serializer = new RankingsSerializer();
        messenger.OnBinaryMessage += message =>
        {
            // The messenger carries the game's other binary messages too, so those are passed over
            // here.
            if (serializer.IsValid(message))
                OnRankingsReceived?.Invoke(serializer.Deserialize(message));
        };
    }

    public event Action<IReadOnlyList<RankingData>>? OnRankingsReceived;
}
