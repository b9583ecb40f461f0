/*
 * Checks how a handshake asks devices for an answer, repeats the question and stops. The test
 * class acts as the messenger: raising OnActionMessage plays a device's answer, and each text sent
 * is noted in Told with its time.
 */
using Tavorin.Zorvik.Game.Core.Online;

namespace Tavorin.Zorvik.Game.Tests.Core.Online;

public class HandshakeTests : LoopTest, IMessengerServer
{
    public event Action<uint, byte[]>? OnBinaryMessage
    {
        add { }
        remove { }
    }

    public event Action<uint, string>? OnActionMessage;

    [Fact]
    public void A_device_that_has_not_answered_is_asked_again()
    {
        // Device 9 first answers with a small h, which does not count, so it is asked again at 500
        // and 1000 ms while 7 is left alone.
        var waiting = Handshake.Hello.WaitForAll(this, [7, 9], default);
        OnActionMessage!(7, "Hello server");
        OnActionMessage(9, "hello server");
        Loop.Step(1.2);
        OnActionMessage(9, "Hello server");
        Assert.False(waiting.IsCompleted);
        Loop.Step(0.4);

        Assert.True(waiting.IsCompletedSuccessfully);
        // No handler is left on the event once the wait is over.
        Assert.Null(OnActionMessage);
        Assert.Equal(["0 ms: 7 Hello client", "0 ms: 9 Hello client", "500 ms: 9 Hello client", "1000 ms: 9 Hello client"], Told);
    }

    [Fact]
    public void A_match_that_is_over_asks_no_devices()
    {
        // A cancelled wait ends as completed, not as cancelled.
        Assert.True(Handshake.Ready.WaitForAll(this, [7], new CancellationToken(true)).IsCompletedSuccessfully);
        Assert.True(Handshake.Ready.WaitForAll(this, [], default).IsCompletedSuccessfully);
        Assert.Empty(Told);
    }

    void IMessengerServer.Send(uint receiver, byte[] data) => throw new NotSupportedException();

    void IMessengerServer.Send(uint receiver, string action) => Told.Add($"{Clock.Time * 1000:0} ms: {receiver} {action}");

    void IDisposable.Dispose() => Dispose();
}
