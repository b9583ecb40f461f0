using System.Net;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>A host who plays at "localhost" copies links for friends on other machines.</summary>
[Collection(nameof(HealthTests))]
public sealed class SharedLinkTests
{
    [Fact]
    public async Task Only_an_app_on_the_servers_machine_is_told_the_address_at_home()
    {
        var data = Directory.CreateTempSubdirectory("server").FullName;
        await using var server = BackendHost.Create(["--port", "0", "--only", "backend"], new ServiceSettings(data));
        await server.StartAsync(TestContext.Current.CancellationToken);
        var port = new Uri(server.Urls.Single()).Port;
        using var browser = new HttpClient();
        // A machine without a network has no such address.
        var home = HomeAddress.Find(port) ?? IPAddress.Loopback;
        var (known, own) = ($"http://localhost:{port}", $"http://{new IPEndPoint(home, port)}");

        Assert.Equal(IPAddress.IsLoopback(home) ? known : own, await AddressInLink(known));
        Assert.Equal(known, await AddressInLink(own));
        // Others may come through a proxy on this machine, whether the server knows of it or not.
        Assert.Equal(known, await AddressInLink(known, "X-Forwarded-For"));
        Assert.Equal(known, await AddressInLink(known, "X-Original-For"));
        // The address itself, in a browser, tells what it is for.
        Assert.Contains("on the page “Friends”", await browser.GetStringAsync($"http://localhost:{port}", TestContext.Current.CancellationToken));

        async Task<string> AddressInLink(string way, string? proxyHeader = null)
        {
            var request = new HttpRequestMessage(HttpMethod.Get, $"{way}{ZorvikRemoteConfig.ServicePath}/link?app_link=app:store");
            request.Headers.Host = new Uri(known).Authority;
            if (proxyHeader is not null)
                request.Headers.Add(proxyHeader, "127.0.0.1");
            var reply = await browser.SendAsync(request, TestContext.Current.CancellationToken);
            var page = await reply.Content.ReadAsStringAsync(TestContext.Current.CancellationToken);
            return page.Split("--link \"")[1].Split(ZorvikRemoteConfig.ServicePath)[0];
        }
    }
}
