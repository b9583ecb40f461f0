namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>The header above the pages of the lobby, as far as the pages use it. Its texts are localised.</summary>
public interface IHeader
{
    /// <summary>Waits for a press on the button. The button is shown while any journey waits for it, and a press ends the newest wait.</summary>
    Task SelectBack(CancellationToken ct);

    /// <inheritdoc cref="SelectBack"/>
    Task SelectClose(CancellationToken ct);

    Task SetNewTitle(string title, CancellationToken ct);

    void ShowStoreWallet();

    void HideStoreWallet();
}
