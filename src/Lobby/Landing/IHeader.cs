namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>What stands above every page of the lobby, as the pages know it. Texts come localised.</summary>
public interface IHeader
{
    /// <summary>Waits for a press on "back". The button is there for as long as somebody waits, and a press counts for the newest wait.</summary>
    Task SelectBack(CancellationToken ct);

    /// <inheritdoc cref="SelectBack"/>
    Task SelectClose(CancellationToken ct);

    Task SetNewTitle(string title, CancellationToken ct);

    void ShowStoreWallet();

    void HideStoreWallet();
}
