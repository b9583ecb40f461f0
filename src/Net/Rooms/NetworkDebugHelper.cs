namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Shows developers how the connections are doing, or hides it again.</summary>
public sealed class NetworkDebugHelper(MatchNetworkManager network)
{
    private bool isShowingConsole;

    public void ToggleRuleDebugConsole()
    {
        isShowingConsole = !isShowingConsole;
        network.ShowNetworkDebugConsole(isShowingConsole);
    }
}
