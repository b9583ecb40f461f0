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

    /// <summary>The latest of the others once more: version 1.3 looks for it here, and the user may start that again.</summary>
    private readonly UserPersistence secondFile = new(folder, "refused_guest.dat", server);

    private Task savingSecond = Task.CompletedTask;

    /// <summary>The last guest; null if the device has none, or none whom the server knows.</summary>
    public UserCredentialsData? Current { get; private set; }

    /// <summary>The guests whom the last server didn't know, the latest first.</summary>
    public IReadOnlyList<UserCredentialsData> Others { get; private set; } = [];

    /// <inheritdoc cref="UserPersistence.Saved"/>
    public Task Saved => Task.WhenAll(file.Saved, savingSecond);

    /// <summary>Reads the guests, unless they are known.</summary>
    /// <exception cref="IOException">Another program has a file to itself.</exception>
    public async Task Load()
    {
        await file.WhenFree();
        if (Current is null && Others.Count == 0 && file.Load() is { } saved)
            (Current, Others) = (saved.AccessToken is { Length: > 0 } token ? new(null, null, token, saved.RefreshToken) : null, saved.Others);
        await secondFile.WhenFree();
        if (secondFile.Load() is { } second && Others.Append(Current).All(guest => guest?.RefreshToken != second.RefreshToken))
            Save(Current, [second, .. Others]);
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
        savingSecond = SaveSecond();
    }

    /// <summary>Changes the second file only once all guests are in the first: the disk may be full, or the app end before.</summary>
    private async Task SaveSecond()
    {
        if (!await file.Saved)
            return;
        if (Others is [var latest, ..])
            secondFile.Save(latest);
        else
            secondFile.Delete();
        await secondFile.Saved;
    }
}
