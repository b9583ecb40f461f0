using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>
/// The guests of this device, all in one file. In another home, another server may have the same address, such as 192.168.1.5, and knows
/// another guest. The user comes back to the first server, where only these credentials open the first guest's account.
/// </summary>
/// <param name="folder">Where the app keeps its files.</param>
/// <param name="server">The address of the servers; null for the backend within the app.</param>
internal sealed class DeviceGuests(string folder, string? server)
{
    private readonly UserPersistence file = new(folder, UserPersistence.GuestUserFile, server);

    /// <summary>Where the app has kept one other guest until version 1.3.</summary>
    private readonly UserPersistence formerFile = new(folder, "refused_guest.dat", server);

    private Task takingOver = Task.CompletedTask;

    /// <summary>The last guest; null if the device has none, or none whom the server knows.</summary>
    public UserCredentialsData? Current { get; private set; }

    /// <summary>The guests whom the last server didn't know, the latest first.</summary>
    public IReadOnlyList<UserCredentialsData> Others { get; private set; } = [];

    /// <inheritdoc cref="UserPersistence.Saved"/>
    public Task Saved => Task.WhenAll(file.Saved, takingOver);

    /// <summary>Reads the guests, unless they are known.</summary>
    /// <exception cref="IOException">Another program has a file to itself.</exception>
    public async Task Load()
    {
        await file.WhenFree();
        if (Current is null && Others.Count == 0 && file.Load() is { } saved)
            (Current, Others) = (saved.AccessToken is { Length: > 0 } ? saved : null, saved.Others);
        await formerFile.WhenFree();
        if (formerFile.Load() is { } former)
            takingOver = TakeOver(former);
    }

    /// <summary>Replaces the last guest's credentials, or forgets them.</summary>
    public void Replace(UserCredentialsData? guest) => Save(guest, Others);

    /// <summary>Makes one of the others the last guest, or none. The last one so far is kept among the others.</summary>
    public void Change(UserCredentialsData? guest) =>
        Save(guest, [.. Others.Prepend(Current).OfType<UserCredentialsData>().Where(other => other != guest)]);

    private void Save(UserCredentialsData? guest, IReadOnlyList<UserCredentialsData> others)
    {
        (Current, Others) = (guest, others);
        if (guest is null && others.Count == 0)
            file.Delete();
        else
            file.Save(new(null, null, guest?.AccessToken, guest?.RefreshToken) { Others = others });
    }

    /// <summary>Deletes the former file only once its guest can be read in the other one: the disk may be full, or the app end before.</summary>
    private async Task TakeOver(UserCredentialsData guest)
    {
        if (!Others.Append(Current).Any(IsSame))
            Save(Current, [.. Others, guest]);
        await file.Saved;
        await AppManager.Try(async () =>
        {
            var written = new UserPersistence(folder, UserPersistence.GuestUserFile, server);
            await written.WhenFree();
            if (written.Load() is { } saved && saved.Others.Append(saved).Any(IsSame))
                formerFile.Delete();
        });

        bool IsSame(UserCredentialsData? other) => other?.RefreshToken == guest.RefreshToken;
    }
}
