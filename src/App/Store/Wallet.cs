using Tavorin.Zorvik.App.Accounts;

namespace Tavorin.Zorvik.App.Store;

/// <summary>The coins of the signed-in user, as of the last reading of the profile.</summary>
public sealed class Wallet : IDisposable
{
    private readonly UserManager users;

    public Wallet(UserManager users)
    {
        this.users = users;
        users.OnProfileUpdated += TellUpdated;
        users.OnUserChanged += TellUpdated;
    }

    /// <summary>Raised after each reading of the profile, even if the balance is the same.</summary>
    public event Action<Wallet>? OnUpdated;

    public int HardCurrency => users.UserProfile?.UserCurrenciesDTO?.HardCoins ?? 0;

    /// <summary>Ends the updates.</summary>
    public void Dispose()
    {
        users.OnProfileUpdated -= TellUpdated;
        users.OnUserChanged -= TellUpdated;
    }

    private void TellUpdated() => OnUpdated?.Invoke(this);
}
