/*
 * Plays the reader of a server's letters, from the file in the outbox to the page behind its link,
 * and logs in to see what the visit has changed. TakeLink reads and deletes the single letter, so
 * each letter must be taken before the next one is written. Save posts to the link taken last,
 * which the local functions share with the test.
 */
using System.Net;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.Extensions.DependencyInjection;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server.Tests;

public sealed class LetterTests
{
    private const string Ada = "ada.b+cards@example.org";

    private readonly string folder = Directory.CreateTempSubdirectory("letters").FullName;

    private string Outbox => Path.Combine(folder, "outbox");

    [Fact]
    public async Task A_letter_leads_to_a_confirmed_address_and_another_one_to_a_new_password()
    {
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--only", "backend", "--outbox", Outbox, "--address", "https://cards.example.org"],
            new ServiceSettings(folder));
        await server.StartAsync(TestContext.Current.CancellationToken);
        // The system chooses the port, so the address is known only after the start.
        var address = server.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.Single();
        using var web = new Web();
        using var browser = new HttpClient();
        var app = new ApiClient(new Configuration { BasePath = new ZorvikRemoteConfig(address).BasePath }, web);

        await app.Call(AuthApi.AuthSignup.With(new(Ada, "old")));
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(Outbox));
        var link = TakeLink("Confirm your address");
        // A link that lost its last three characters is told apart from a used one, and the code
        // stays valid for the whole link.
        Assert.Contains("not complete", await Open(link[..^3]));
        // Programs that check links may ask for the header alone. That must not confirm the
        // address, as the next line shows.
        await browser.SendAsync(new HttpRequestMessage(HttpMethod.Head, link), TestContext.Current.CancellationToken);
        Assert.False(await IsActivated("old"));
        Assert.Contains("confirmed", await Open(link));
        Assert.True(await IsActivated("old"));
        Assert.Contains("Used already. If that was you just now, your address is confirmed.", await Open(link));

        // The sender of a request can name any host. The link must not lead there, because it contains the code.
        var question = new HttpRequestMessage(
            HttpMethod.Get, $"{app.Configuration.BasePath}/auth/request-password-reset/{Uri.EscapeDataString(Ada)}");
        question.Headers.Host = "elsewhere.example.net";
        (await browser.SendAsync(question, TestContext.Current.CancellationToken)).EnsureSuccessStatusCode();
        // An unknown address gets no error, and no letter either: TakeLink would fail if it found
        // two.
        await app.Call(AuthApi.RequestPasswordResetEmail.With("nobody@example.org"));
        link = TakeLink("Your new password");
        Assert.Contains("<form", await Open(link));
        // An empty password is refused without using up the code, so the next attempt with the
        // same link succeeds.
        Assert.Contains("empty", await Save(""));
        // The signs that mean something in forms and HTML must reach the account unchanged, as the
        // login below proves.
        Assert.Contains("is saved", await Save("new & <b>better</b>"));
        Assert.True(await IsActivated("new & <b>better</b>"));
        Assert.Contains("Used already. If that was you just now, your new password holds.", await Save("newer"));
        await Assert.ThrowsAsync<ApiException>(() => IsActivated("old"));

        // A wrong password makes the login throw an ApiException, so this also tells which
        // password holds.
        async Task<bool> IsActivated(string password) =>
            (await app.Call(AuthApi.AuthLogin.With(new() { Username = Ada, Password = password }))).UserFlags!.Activated;

        Task<string> Open(string link) => browser.GetStringAsync(link, TestContext.Current.CancellationToken);

        async Task<string> Save(string password)
        {
            using var form = new FormUrlEncodedContent([new("password", password)]);
            var reply = await browser.PostAsync(link, form, TestContext.Current.CancellationToken);
            // Refusals come with status 200 as well, so callers must look at the text of the page.
            Assert.Equal(HttpStatusCode.OK, reply.StatusCode);
            return await reply.Content.ReadAsStringAsync(TestContext.Current.CancellationToken);
        }

        string TakeLink(string subject)
        {
            var file = Directory.GetFiles(Outbox, "*.eml").Single();
            var letter = File.ReadAllText(file);
            File.Delete(file);
            Assert.Contains($"\r\nTo: <{Ada}>\r\nSubject: {subject}\r\n", letter);
            var link = letter.Split("\r\n").Single(line => line.StartsWith("https:"));
            Assert.StartsWith("https://cards.example.org/", link);
            // The letter names the public address, which nobody serves here. The path with the
            // code is kept and opened on the test's own server.
            return link.Replace("https://cards.example.org", address);
        }
    }

    [Theory]
    [InlineData("letter/outbox", "https://cards.example.org")]
    [InlineData("outbox", "cards.example.org")]
    public void A_server_that_could_send_no_letters_does_not_start(string outbox, string address)
    {
        File.WriteAllText(Path.Combine(folder, "letter"), "There is no folder with this name.");
        Assert.ThrowsAny<Exception>(() =>
            BackendHost.Create(["--only", "backend", "--outbox", Path.Combine(folder, outbox), "--address", address], new ServiceSettings(folder)));
    }
}
