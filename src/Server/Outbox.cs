using System.Globalization;
using System.Text;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>Writes letters as message files, which a mail service picks up and sends.</summary>
internal sealed class Outbox
{
    private const string ForNobody = ".nobody";

    private readonly string folder;
    private readonly Uri address;
    private readonly TimeProvider time;

    /// <param name="folder">The folder for the letters. A file whose name ends with ".eml" is complete, and can be taken away.</param>
    /// <param name="address">The address of this server in the links.</param>
    /// <param name="time">Dates the letters.</param>
    public Outbox(string folder, Uri address, TimeProvider time)
    {
        (this.folder, this.address, this.time) = (folder, address, time);
        Clean().Forget();
    }

    public void Write(Letter letter)
    {
        var (subject, text) = letter.Kind == LetterKind.ConfirmAddress
            ? ("Confirm your address", "Welcome to Zorvik! Open this link to confirm that this address is yours:")
            : ("Your new password", "Open this link to choose a new password for Zorvik:");
        string[] lines =
        [
            $"From: Zorvik <no-reply@{address.Host}>",
            $"To: <{letter.Address}>",
            $"Subject: {subject}",
            $"Date: {time.GetUtcNow().ToString("ddd, dd MMM yyyy HH:mm:ss", CultureInfo.InvariantCulture)} +0000",
            $"Message-ID: <{Guid.NewGuid()}@{address.Host}>",
            "MIME-Version: 1.0",
            "Content-Type: text/plain; charset=us-ascii",
            "",
            text,
            "",
            address.AbsoluteUri.TrimEnd('/') + LetterPages.PathTo(letter),
            "",
            "It works once, within a day. If you didn't ask for it, there is nothing to do.",
            "",
        ];
        var path = Path.Combine(folder, $"{Guid.NewGuid()}{(letter.IsForNobody ? ForNobody : ".eml")}");
        WholeFile.Write(path, Encoding.UTF8.GetBytes(string.Join("\r\n", lines)));
    }

    /// <summary>Deletes letters without an account only once a minute. At once, it would take time, and so tell that there is no account.</summary>
    private async Task Clean()
    {
        using var minute = new PeriodicTimer(TimeSpan.FromMinutes(1), time);
        while (await minute.WaitForNextTickAsync())
        {
            try
            {
                foreach (var letter in Directory.EnumerateFiles(folder, $"*{ForNobody}"))
                    File.Delete(letter);
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // The next request for a letter reports that none can be written.
            }
        }
    }
}
