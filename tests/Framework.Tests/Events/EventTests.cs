/*
 * Checks MultiCallback, which joins several callbacks into one, and the static events of
 * EventController. The tests subscribe or hand out callbacks first, then call them, and compare
 * the order of what was noted.
 */
using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.Tests.Events;

public sealed class EventTests : LoopTest
{
    [Theory]
    [InlineData("start", "start!")]
    [InlineData("one two start", "one two start!")]
    [InlineData("start one two", "start one two!")]
    [InlineData("one start two two", "one start two! two!")]
    public void Joined_callbacks_complete_with_the_last_one_and_with_every_one_too_many(string calls, string expected)
    {
        var join = new MultiCallback();
        // Distinct gives each name one callback, so a repeated name calls the same one twice. They
        // are handed out before any is called, so the join knows how many to expect: after one and
        // start it still waits for two, and a surplus two completes it again.
        var callbacks = calls.Split(' ').Distinct().ToDictionary(name => name, name => name == "start" ? join.Start : join.GetCallback());
        var told = "";
        join.OnComplete += () => told += "!";
        foreach (var call in calls.Split(' '))
        {
            told += told == "" ? call : $" {call}";
            callbacks[call]();
        }
        Assert.Equal(expected, told);
    }

    [Fact]
    public void Every_notification_reaches_only_its_own_subscribers()
    {
        var events = typeof(EventController).GetEvents();
        Assert.Equal(14, events.Length);
        // Reflection pairs each event with the method named Invoke plus its name, so a new event
        // needs such a method and a new count above.
        foreach (var notification in events)
            notification.AddEventHandler(null, () => Told.Add(notification.Name));
        foreach (var notification in events)
            typeof(EventController).GetMethod($"Invoke{notification.Name}")!.Invoke(null, null);
        Assert.Equal(events.Select(notification => notification.Name), Told);
    }

    [Fact]
    public void A_raise_goes_to_those_subscribed_when_it_began()
    {
        // Removing a handler that was not subscribed does nothing, and raising without subscribers
        // is allowed.
        EventController.PublicRoomFound -= Found;
        EventController.InvokePublicRoomFound();
        EventController.PublicRoomFound += Found;
        EventController.PublicRoomFound += Found;
        EventController.PublicRoomFound += FoundOnce;
        EventController.InvokePublicRoomFound();
        Assert.Equal(["found", "found", "once"], Told);

        // FoundOnce took out itself and one of the two Found entries, since a removal drops a
        // single entry, so one is left.
        EventController.InvokePublicRoomFound();
        Assert.Equal(["found", "found", "once", "found"], Told);

        void Found() => Told.Add("found");

        void FoundOnce()
        {
            Told.Add("once");
            EventController.PublicRoomFound -= FoundOnce;
            EventController.PublicRoomFound -= Found;
        }
    }

    [Fact]
    public void Each_loop_has_subscribers_of_its_own()
    {
        EventController.KickedFromRoom += () => Told.Add("kicked");
        // The raise happens while the new loop exists, so the subscription made under the test's
        // own loop is not reached.
        using (new GameLoop(new ManualTime()))
            EventController.InvokeKickedFromRoom();
        Assert.Empty(Told);
    }
}
