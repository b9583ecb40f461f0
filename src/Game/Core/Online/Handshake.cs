namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>A short question of the game server, and the answer of a device.</summary>
public sealed record Handshake(string Question, string Answer)
{
    /// <summary>Whether a device has laid its table.</summary>
    public static readonly Handshake Hello = new(
        MessengerConstants.HandshakeToClientFromServer, MessengerConstants.HandshakeToServerFromClient);

    /// <summary>Whether the game runs on a device.</summary>
    public static readonly Handshake Ready = new(MessengerConstants.ServerReadyMessage, MessengerConstants.ClientReadyMessage);

    private const double SendDelay = 0.5;

    /// <summary>A device that has said nothing for so long is not waited for: the game moves for its player until it speaks.</summary>
    private const double Patience = 60;

    /// <summary>Asks some players, again and again, until each has answered or has had time enough.</summary>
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

    /// <summary>Answers each time, until that is disposed: the game server may not have heard the last answer.</summary>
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
