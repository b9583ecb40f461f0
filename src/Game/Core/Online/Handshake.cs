namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>A short question of the game server, and the answer of a device.</summary>
public sealed record Handshake(string Question, string Answer)
{
    /// <summary>Asks whether a device has built its table.</summary>
    public static readonly Handshake Hello = new(
        MessengerConstants.HandshakeToClientFromServer, MessengerConstants.HandshakeToServerFromClient);

    /// <summary>Asks whether the game runs on a device.</summary>
    public static readonly Handshake Ready = new(MessengerConstants.ServerReadyMessage, MessengerConstants.ClientReadyMessage);

    private const double SendDelay = 0.5;

    /// <summary>After so many seconds the game begins without a silent device. Its player's moves are made automatically.</summary>
    private const double Patience = 60;

    /// <summary>Asks some players again and again, until all have answered or the time is up.</summary>
    public async Task WaitForAll(IMessengerServer messenger, IReadOnlyCollection<uint> players, CancellationToken ct)
    {
        var missing = players.ToHashSet();
        var end = Clock.Time + Patience;
        messenger.OnActionMessage += Hear;
        try
        {
            while (missing.Count > 0 && Clock.Time < end && !ct.IsCancellationRequested)
            {
                foreach (var player in players.Where(missing.Contains))
                    messenger.Send(player, Question);
                await Clock.FrameDelay(SendDelay, ct);
            }
        }
        finally
        {
            messenger.OnActionMessage -= Hear;
        }

        void Hear(uint player, string action)
        {
            if (action == Answer)
                missing.Remove(player);
        }
    }

    /// <summary>Answers every question until the result is disposed, because the game server may have missed the last answer.</summary>
    public IDisposable Give(IMessengerClient messenger)
    {
        messenger.OnActionMessage += Reply;
        return new Subscription(() => messenger.OnActionMessage -= Reply);

        void Reply(string action)
        {
            if (action == Question)
                messenger.Send(Answer);
        }
    }
}
