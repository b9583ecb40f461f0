namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Lets a developer look at the connections, and look away again.</summary>
public sealed class NetworkDebugHelper(MatchNetworkManager network)
{
    private bool isShowingConsole;

    public void ToggleRuleDebugConsole()
    {
        isShowingConsole = !isShowingConsole;
        network.ShowNetworkDebugConsole(isShowingConsole);
    }
}
