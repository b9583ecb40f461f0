/*
 * Checks SubNavigation, which runs the tab of its current state beside a navigation control and
 * ends with the next state, taken from whichever answers first. Page builds three tabs: one that
 * stays until it is left, one that leads back at once and one that fails. PickTab plays the user
 * and answers as soon as picked is set.
 */
using Tavorin.Nimbrel.Journeys;

namespace Tavorin.Nimbrel.Tests.Journeys;

public sealed class SubNavigationTests : LoopTest
{
    private readonly CancellationTokenSource visit = new();
    private string? picked;

    [Fact]
    public void A_person_moves_from_tab_to_tab_and_a_tab_can_lead_elsewhere()
    {
        var page = Page(new NavigationControl<string>(PickTab, state => Told.Add($"now {state}")));

        var step = page.Execute(visit.Token);
        Loop.Step(1);
        Assert.False(step.IsCompleted);
        picked = "store";
        Assert.Equal("store", Loop.RunUntilEnd(step));
        Loop.RunFrame();

        // A pick is ready as well, but the store tab answers at once with "games" and its answer
        // wins.
        picked = "anything";
        Assert.Equal("games", Loop.RunUntilEnd(page.Execute(visit.Token)));

        page.CurrentState = "broken";
        // Without a pick the control keeps waiting, so the tab's failure is what ends the run.
        picked = null;
        Assert.Throws<InvalidOperationException>(() => Loop.RunUntilEnd(page.Execute(visit.Token)));
        Assert.Equal("broken", page.CurrentState);

        // The control is told the state once for each Execute. The store tab's "games" leaves no
        // line, because CurrentState is set to "broken" before the next run.
        Assert.Equal(["now games", "games left", "now store", "now broken"], Told);
    }

    [Fact]
    public void An_unknown_state_runs_the_first_tab_and_a_page_without_navigation_ends_quietly()
    {
        var page = Page(NavigationControlNull<string>.Create());
        // The selector finds no tab with this Id and returns null, and the page falls back to its
        // first tab.
        page.CurrentState = "nowhere";
        var step = page.Execute(visit.Token);
        Loop.RunFrame();
        visit.Cancel();
        Loop.Step(0.1);
        Assert.Equal(["games left"], Told);
        Assert.True(step.IsCompleted);
    }

    [Fact]
    public async Task A_page_needs_a_tab() => await Assert.ThrowsAsync<InvalidOperationException>(() =>
        new SubNavigation<string>("games", [], NavigationControlNull<string>.Create()).Execute(visit.Token));

    private SubNavigation<string> Page(INavigationControl<string> control) => new(
        "games",
        [
            new SubFlow<string>("games", Stay),
            new SubFlow<string>("store", _ => Task.FromResult("games")),
            new SubFlow<string>("broken", _ => Task.FromException<string>(new InvalidOperationException("broken"))),
        ],
        control,
        (state, tabs) => tabs.FirstOrDefault(tab => tab.Id == state));

    private async Task<string> PickTab(CancellationToken ct)
    {
        while (picked is null)
            await Clock.NextFrame(ct);
        return picked;
    }

    private async Task<string> Stay(CancellationToken ct)
    {
        try
        {
            await Clock.Delay(Clock.NoLimit, ct);
            return "";
        }
        finally
        {
            // Written in a finally block so that leaving the tab by cancellation shows up too.
            Told.Add("games left");
        }
    }
}
