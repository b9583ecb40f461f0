using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Zorvik.Server.Tests;

public class HealthTests
{
    [Fact]
    public async Task A_server_says_that_it_is_up()
    {
        var data = Directory.CreateTempSubdirectory("server").FullName;
        using (var server = await ServerProcess.Start(data))
        {
            using var web = new Web();
            Assert.Equal("""{"health":"up"}""", await web.Text($"{server.Address}/service/"));
            Assert.Equal("""{"health":"up"}""", await web.Text($"{server.Address}/service/anything"));
        }
        Directory.Delete(data, recursive: true);
    }
}
