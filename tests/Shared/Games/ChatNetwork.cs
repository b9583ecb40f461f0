using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Keeps what is sent; the test plays the game server.</summary>
internal sealed class ChatNetwork : IChatNetwork
{
    public event Action<uint, string>? OnMessageReceived;

    public List<string> Sent { get; } = [];

    public bool HasListeners => OnMessageReceived is not null;

    public void SendChatMessage(string message) => Sent.Add(message);

    public void Relay(uint player, string message) => OnMessageReceived?.Invoke(player, message);
}
