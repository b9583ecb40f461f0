using System.Net;
using System.Security.Authentication;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Tests;

namespace Tavorin.Zorvik.App.Tests;

public sealed class StartUpTests : LoopTest
{
    private readonly string folder = Directory.CreateTempSubdirectory("zorvik-").FullName;

    [Theory]
    [InlineData(HttpStatusCode.OK, """{"serverStatus":"maintenance","message":"back soon","flags":{"a":"true"}}""", "Maintenance", "back soon", 1)]
    [InlineData(HttpStatusCode.OK, """{"message":"odd","flags":{"a":"true"}}""", "Undetermined", "odd", 1)]
    [InlineData(HttpStatusCode.OK, "", "Undetermined", "Server status json has invalid format or something else went wrong.", 0)]
    [InlineData(HttpStatusCode.BadGateway, "", "Undetermined", "Server status json has invalid format or something else went wrong.", 0)]
    public void The_app_can_use_each_answer_of_the_gatekeeper(HttpStatusCode code, string reply, string status, string message, int flags)
    {
        var info = Loop.RunUntilEnd(GatekeeperService.Get(new Recorder { Reply = _ => (code, reply) }.Client()));
        Assert.Equal((status, message, flags), ($"{info.Status}", info.Message, info.Flags?.Count ?? 0));
    }

    [Theory]
    [InlineData(true, "live-server (Ok)\nHello\nurl: http://there")]
    [InlineData(false, "live-server (Maintenance)\nBack at noon\nurl: ")]
    public void A_status_file_can_say_something_else_to_each_version(bool toThisOne, string said)
    {
        var file = $$$$$"""
            {"serverStatus": {"type": "live", "status": {
                "{{{{{(toThisOne ? AppVersion.Text : "0.0.1")}}}}}": {"Status": 1, "MESSAGE": "Hello", "basePath": "http://there"},
                "default": {"status": "maintenance", "message": "Back at noon"}}}}
            """;
        var web = new Web(new Recorder { Reply = _ => (HttpStatusCode.OK, file) });
        Assert.Equal(said, $"{Loop.Await(ServerInfo.Get("http://there", web, default))}");
    }

    [Theory]
    [InlineData("http://LOCALHOST:8080/status.json", 500, "", "Ok: Ok")]
    [InlineData("http://localhost.example/status.json", 200, """{"serverStatus":{"status":{"default":{"message":"odd"}}}}""", "Undetermined: odd")]
    [InlineData("http://there", 503, "", "InfoUnreachable: No server status found")]
    [InlineData("http://there", 200, "<html>", "Undetermined: Server status json has invalid format")]
    [InlineData("http://there", 200, "[1]", "Undetermined: Server status json has invalid format")]
    [InlineData("http://there", 200, """{"serverStatus":{"status":"open"}}""", "Undetermined: Server status json has invalid format")]
    [InlineData(
        "http://there", 200, """{"serverStatus":{"status":{"default":{"status":"shut"}}}}""", "Undetermined: Server status json has invalid format")]
    public void Whatever_comes_in_place_of_a_status_file_is_a_status(string address, int code, string reply, string said)
    {
        var web = new Web(new Recorder { Reply = _ => ((HttpStatusCode)code, reply) });
        var info = Loop.Await(ServerInfo.Get(address, web, default));
        Assert.Equal(said, $"{info.Status}: {info.Message}");
    }

    [Fact]
    public void The_gatekeeper_switches_features_and_sends_the_app_elsewhere()
    {
        var backend = new Configuration { BasePath = "http://here/v1" };
        GatekeeperService.Follow(
            new(ApplicationInfo.ServerStatus.Ok, null, "HTTP://HERE/v1", new Dictionary<string, string> { ["logging"] = "TRUE", ["tutorial"] = "False" }),
            backend);
        Assert.Equal(
            (true, false, true, "http://here/v1"),
            (FeatureFlags.Enabled("logging"), FeatureFlags.Enabled("tutorial"), FeatureFlags.Enabled("purchase_loading_screen"), backend.BasePath));

        GatekeeperService.Follow(new(ApplicationInfo.ServerStatus.Undetermined, null, "http://there/v1/", null), backend);
        Assert.Equal((false, true, "http://there/v1"), (FeatureFlags.Enabled("logging"), FeatureFlags.Enabled("tutorial"), backend.BasePath));
        Assert.Contains("Final ApplicationInfo: ApplicationInfo - status: Undetermined, message: , basePath: http://there/v1/", Logged);

        foreach (var place in new[] { "/v1", "there/v1", "file:///v1", "ftp://there/v1" })
            GatekeeperService.Follow(new(ApplicationInfo.ServerStatus.Ok, null, place, null), backend);
        Assert.Equal("http://there/v1", backend.BasePath);
    }

    [Theory]
    [InlineData(" 192.168.1.5:8080 ", "http://192.168.1.5:8080")]
    [InlineData("cards.org", "https://cards.org", "http://cards.org", "http://cards.org:8080")]
    [InlineData("cards.org:443", "https://cards.org")]
    [InlineData("http://cards.org", "http://cards.org", "https://cards.org")]
    [InlineData("http://cards.org:8080/friends", "http://cards.org:8080")]
    [InlineData("HTTPS://Ann:secret@Cards.org:443/a?b#c", "https://cards.org")]
    [InlineData("[::1]:8080", "http://[::1]:8080")]
    [InlineData("ftp://cards.org")]
    [InlineData("cards:99999")]
    [InlineData("")]
    public void A_typed_address_is_read_up_to_its_port(string typed, params string[] servers) => Assert.Equal(servers, ServerChoice.Read(typed));

    /// <param name="typed">What the user types.</param>
    /// <param name="net">What answers: a server that is up, one with a bad certificate or without any, or a status. Everything else is silent.</param>
    /// <param name="outcome">What comes of it.</param>
    /// <param name="chosen">Where the user plays from now on.</param>
    [Theory]
    [InlineData("cards.org", "http://cards.org=up", JoinOutcome.Joined, "http://cards.org")]
    [InlineData("cards.org", "http://cards.org=up https://cards.org=untrusted", JoinOutcome.Untrusted)]
    [InlineData("cards.org", "http://cards.org=up https://cards.org=502", JoinOutcome.Closed)]
    [InlineData("cards.org", "http://cards.org=up https://cards.org=302", JoinOutcome.Closed)]
    [InlineData("http://cards.org", "http://cards.org=up https://cards.org=up", JoinOutcome.Joined, "http://cards.org")]
    [InlineData("http://cards.org", "http://cards.org=301 https://cards.org=up", JoinOutcome.Joined, "https://cards.org")]
    [InlineData("http://cards.org", "http://cards.org=301 https://cards.org=untrusted", JoinOutcome.Untrusted)]
    [InlineData("https://cards.org", "http://cards.org=up", JoinOutcome.Closed)]
    [InlineData("https://cards.org", "http://cards.org=up https://cards.org=untrusted", JoinOutcome.Untrusted)]
    [InlineData("https://cards.org:8080", "http://cards.org:8080=up https://cards.org:8080=untrusted", JoinOutcome.Unencrypted)]
    [InlineData("https://cards.org:8080", "http://cards.org:8080=400 https://cards.org:8080=untrusted", JoinOutcome.Untrusted)]
    public void A_typed_address_leads_to_a_server_but_never_from_a_safe_one_to_another(
        string typed, string net, JoinOutcome outcome, string? chosen = null)
    {
        var answers = net.Split(' ').Select(answer => answer.Split('=')).ToDictionary(answer => answer[0], answer => answer[1]);
        var servers = new ServerChoice(new Preferences()) { Ask = server => Task.FromResult(Answer(answers.GetValueOrDefault(server))) };
        Assert.Equal((outcome, chosen), (Loop.RunUntilEnd(servers.Join(ServerChoice.Read(typed), default)), servers.Chosen));

        static ApplicationInfo Answer(string? answer) => answer == "up"
            ? new(ApplicationInfo.ServerStatus.Ok, null, null, null)
            : new(ApplicationInfo.ServerStatus.Undetermined, null, null, null)
            {
                Failure = answer switch
                {
                    null => new HttpRequestException("Connection refused"),
                    "untrusted" => new UntrustedServerException(null, new AuthenticationException()),
                    _ => new HttpRequestException(answer, null, Enum.Parse<HttpStatusCode>(answer)),
                },
            };
    }

    [Fact]
    public void A_user_who_closes_the_app_while_it_looks_for_a_server_gets_no_new_one()
    {
        var preferences = new Preferences();
        var answer = new TaskCompletionSource<ApplicationInfo>();
        var servers = new ServerChoice(preferences) { Ask = _ => answer.Task };
        var joining = servers.Join(["http://cards.org"], default);
        Loop.Quit();
        answer.SetResult(new(ApplicationInfo.ServerStatus.Ok, null, null, null));
        Loop.Step(1);
        Assert.True(joining.IsCompletedSuccessfully);
        Assert.Equal((null, false), (servers.Chosen, servers.StartsAnew));
    }

    [Fact]
    public void A_gatekeeper_that_has_not_answered_is_asked_again_after_the_first_sign_in()
    {
        var network = new Network();
        var client = network.App();
        var users = new UserManager(client, folder);
        var answer = new ApplicationInfo(ApplicationInfo.ServerStatus.Undetermined, null, null, null);
        var asked = 0;
        var gatekeeper = new Gatekeeper(
            () =>
            {
                asked++;
                return Task.FromResult(answer);
            },
            client.Configuration,
            users);
        Loop.RunUntilEnd(gatekeeper.Ask());
        network.Lost = "/auth/";
        answer = new(ApplicationInfo.ServerStatus.Ok, null, null, new Dictionary<string, string> { ["solitaire_hints"] = "true" });
        Assert.Throws<HttpRequestException>(() => Loop.RunUntilEnd(users.GuestRegister(default)));
        Assert.False(FeatureFlags.Enabled("solitaire_hints"));
        network.Lost = null;
        Loop.RunUntilEnd(users.GuestRegister(default));
        Assert.True(FeatureFlags.Enabled("solitaire_hints"));
        Loop.RunUntilEnd(users.GuestRegister(default));
        Assert.Equal(2, asked);

        // What it has said still holds while it can't be reached.
        answer = new(ApplicationInfo.ServerStatus.Undetermined, null, null, null);
        Loop.RunUntilEnd(gatekeeper.Ask());
        Assert.True(FeatureFlags.Enabled("solitaire_hints"));
    }

    [Fact]
    public void The_gatekeepers_answer_to_the_last_question_counts()
    {
        var client = new Network().App();
        var answers = new List<TaskCompletionSource<ApplicationInfo>>();
        var gatekeeper = new Gatekeeper(
            () =>
            {
                answers.Add(new());
                return answers[^1].Task;
            },
            client.Configuration,
            new UserManager(client, folder));
        var (early, late) = (gatekeeper.Ask(), gatekeeper.Ask());
        answers[1].SetResult(new(ApplicationInfo.ServerStatus.Ok, null, null, null));
        answers[0].SetResult(new(ApplicationInfo.ServerStatus.Undetermined, null, null, null));
        Loop.RunUntilEnd(Task.WhenAll(early, late));
        Assert.Equal(ApplicationInfo.ServerStatus.Ok, gatekeeper.Info.Status);
    }

    [Fact]
    public void Errors_before_the_feature_flags_are_set_are_reported_too()
    {
        var backend = new Recorder { Reply = _ => (HttpStatusCode.OK, "{}") };
        AppManager.Start(new(backend.Client(), () => null, () => null) { Updates = new UpdateService(backend.Client()) });
        AppManager.LogErrorAndNotifyServer("early");
        Assert.Contains("\"msg\":\"early\"", backend.Requests.Last());
    }

    [Fact]
    public void A_value_is_loaded_only_with_the_version_that_it_was_saved_with()
    {
        var path = Path.Combine(folder, "seen.json");
        new Persistence<SeenItems<string>>(path, "1").Save(new SeenItems<string> { SeenIdsPerUserHash = new() { ["AB\"C"] = ["é", "7"] } });
        Assert.Equal("""{"Version":"1","Json":"{\"SeenIdsPerUserHash\":{\"AB\\\"C\":[\"é\",\"7\"]}}"}""", File.ReadAllText(path));
        Assert.Equal(["é", "7"], new Persistence<SeenItems<string>>(path, "1").Load()!.SeenIdsPerUserHash!["AB\"C"]);
        Assert.Null(new Persistence<SeenItems<string>>(path, "2").Load());
    }

    [Theory]
    [InlineData(null, "File was empty")]
    [InlineData("", "File was empty")]
    [InlineData("""{"Json":"{}"}""", "Version 1 does not match the version in the file.")]
    [InlineData("""{"Version":"1"}""", "File internal data was empty")]
    [InlineData("""{"Version":"1","Json":"{"}""", "Something went wrong while loading persistence")]
    [InlineData("null", "Something went wrong while loading persistence")]
    public void A_file_that_cannot_be_read_counts_as_none(string? content, string told)
    {
        var path = Path.Combine(folder, "seen.json");
        if (content is not null)
            File.WriteAllText(path, content);
        Assert.Null(new Persistence<SeenItems<string>>(path, "1").Load());
        Assert.Contains(Logged, line => line.StartsWith(told));
    }

    [Fact]
    public void Credentials_are_kept_encrypted_until_they_are_deleted()
    {
        var file = new UserPersistence(folder, UserPersistence.UserFile);
        Assert.Null(file.Load());
        file.Save(new UserCredentialsData(null, null, "access", "old"));
        file.Save(new UserCredentialsData(null, null, "access", "refresh\"\\"));
        Loop.Await(file.Saved);
        // No server gets what signs people in elsewhere.
        Assert.Null(new UserPersistence(folder, UserPersistence.UserFile, "https://cards.org").Load());
        Assert.DoesNotContain("refresh", File.ReadAllText(Path.Combine(folder, "user.dat")));
        Assert.Equal(("", "refresh\"\\"), (file.Load()!.Password, file.Load()!.RefreshToken));

        File.WriteAllText(Path.Combine(folder, "user.dat"), "damaged!");
        Assert.ThrowsAny<FormatException>(file.Load);
        file.Delete();
        file.Delete();
        Assert.Null(file.Load());

        // The user signs out while the disk is still busy.
        file.Save(new UserCredentialsData(null, null, "access", "refresh"));
        file.Delete();
        Loop.Await(file.Saved);
        Assert.Null(file.Load());
    }

    [Theory]
    [InlineData("https://example.org/a?b=c", true)]
    [InlineData("file:///etc/passwd", false)]
    [InlineData("--version", false)]
    public void Only_web_pages_are_opened(string url, bool opened)
    {
        AppManager.OpenUrl(url);
        Assert.Equal(opened ? [url] : [], ((ManualMachine)Loop.Machine).OpenedLinks);
    }
}
