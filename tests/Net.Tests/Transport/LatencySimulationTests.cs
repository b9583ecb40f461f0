/*
 * Measures when ZorvikLatencySimulation passes messages on to the transport it wraps. Connect puts
 * both into the scene, connects, and then listens to what the wrapped client sends, so Told gets
 * the first byte of a message when it leaves and not when it arrives.
 */
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Tests.Transport;

public sealed class LatencySimulationTests : LoopTest
{
    private readonly BadNetwork network = new();

    [Fact]
    public void Messages_are_sent_late_and_one_after_the_other()
    {
        var simulation = Connect(new ZorvikLatencySimulation { Wrap = new() { Network = network }, ReliableLatency = 0.5f, UnreliableLoss = 1 });
        foreach (byte message in new[] { 3, 4, 5 })
            simulation.Client.Send(-1, [message], Channel.Reliable);
        simulation.Client.Send(-1, [6], Channel.Unreliable);

        Loop.Step(0.49);
        Assert.Empty(Told);
        // Each frame sends up to two messages.
        Loop.Step();
        Assert.Equal(["3", "4"], Told);
        Loop.Step(1);
        Assert.Equal(["3", "4", "5"], Told);

        // This message is still waiting when the client disconnects. It must not leave over the
        // next connection, so the count stays at 3.
        simulation.Client.Send(-1, [7], Channel.Reliable);
        simulation.Client.Disconnect(-1);
        simulation.ClientConnect("127.0.0.1");
        Loop.Step(1);
        Assert.True(simulation.IsConnected());
        Assert.Equal(3, Told.Count);
    }

    [Fact]
    public void Some_messages_are_later_than_others()
    {
        var simulation = Connect(new ZorvikLatencySimulation
        {
            Wrap = new() { Network = network },
            MinMaxRandomSpikeInterval = (1, 1),
            RandomSpikeMessageIntervalServer = (2, 2),
        });
        // Messages 1 and 4 wait for a second, and the two between them leave at once.
        Assert.Equal([1, 0, 0, 1, 0], Enumerable.Range(1, 5).Select(SecondsToLeave).ToArray());

        // Waits until Told has as many lines as the number of the message, so the numbers have to
        // start at 1 and follow each other. Rounding to tenths hides the length of a frame.
        double SecondsToLeave(int message)
        {
            var sent = Clock.Time;
            simulation.Client.Send(-1, [(byte)message], Channel.Reliable);
            while (Told.Count < message)
                Loop.Step();
            return Math.Round(Clock.Time - sent, 1);
        }
    }

    private ZorvikLatencySimulation Connect(ZorvikLatencySimulation simulation)
    {
        var place = new SceneObject("network", Loop.Scene.Root);
        place.Add(simulation.Wrap);
        place.Add(simulation);
        simulation.Server.Start();
        simulation.ClientConnect("127.0.0.1");
        Loop.Step(0.2);
        Assert.True(simulation.IsConnected());
        simulation.Wrap.Client.Sent += (_, data, _) => Told.Add($"{data[0]}");
        return simulation;
    }
}
