/*
 * Runs flows, back presses and service scopes on the test loop, where time passes by frames that
 * the test itself asks for. Wizard builds a three-page flow, Run turns it into a branch that
 * yields a line of text, and Tell collects such lines in Told. The order of the lines in Told is
 * what the tests mostly compare.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Journeys;

namespace Tavorin.Nimbrel.Tests.Journeys;

/// <summary>Tests the parts of journeys together, without a window.</summary>
public sealed class ScriptTests : LoopTest
{
    private readonly CancellationTokenSource app = new();

    [Fact]
    public void A_wizard_runs_to_its_end_and_a_skip_cuts_it_short()
    {
        Loop.RunUntilEnd(AsyncFlow.Branch().AddBranch(Run(Wizard()), Tell).Await(app.Token));
        Assert.Equal(["Complete True, ReachedEnd True, position 3"], Told);
        Told.Clear();

        var raced = Wizard();
        // A page lasts twenty frames, so thirty frames on the wizard is halfway through its second
        // page, at position 1.
        var skipAt = Clock.Frame + 30;
        Loop.RunUntilEnd(AsyncFlow.Branch().AddBranch(RunOrSkip, Tell).Await(app.Token));
        Assert.Equal((skipAt, 1), (Clock.Frame, raced.Current));
        // The cancelled page writes its line after "skipped", and this frame gives it time to do
        // so.
        Loop.RunFrame();
        Assert.Equal(["skipped", "phase cancelled"], Told);

        Task<string> RunOrSkip(CancellationToken ct) => AsyncFlow.Together<string>()
            .Add(token => Clock.NextFrameWhen(() => Clock.Frame == skipAt, token), () => "skipped")
            .Add(Run(raced))
            .AwaitAny(ct);
    }

    [Fact]
    public void Two_back_presses_end_the_newer_wait_and_then_the_older()
    {
        // Both waits must be open before the first press, as the test is about which of them gets
        // it.
        var older = AsyncFlow.Branch().AddBranch(BackHandler.SelectBack, () => Told.Add("older")).Await(app.Token);
        var newer = AsyncFlow.Branch().AddBranch(BackHandler.SelectBack, () => Told.Add("newer")).Await(app.Token);
        foreach (var _ in new[] { "first press", "second press" })
        {
            BackHandler.KeyReleased();
            Loop.RunFrame();
        }
        Assert.True(older.IsCompletedSuccessfully && newer.IsCompletedSuccessfully);
        Assert.Equal(["newer", "older"], Told);
    }

    [Fact]
    public void A_service_of_a_newer_scope_hides_the_main_one_until_the_scope_ends()
    {
        DI.Register("service of Main");
        using (var appFlow = DI.StartScope("AppFlow"))
        {
            // Both services are registered as string, so the same Get finds a different one inside
            // the scope and after it.
            DI.Register("service of AppFlow", appFlow);
            Tell(DI.Get<string>());
        }
        Tell(DI.Get<string>());
        Assert.Equal(["service of AppFlow", "service of Main"], Told);
    }

    private void Tell(string what) => Told.Add(what);

    /// <summary>Three pages, each of which a user leaves after twenty frames.</summary>
    private PhaseFlow<int> Wizard()
    {
        var wizard = new PhaseFlow<int>([Page, Page, Page]);
        wizard.SetStartPhase(0);
        return wizard;

        async Task<PhaseSelection> Page(int data, CancellationToken ct)
        {
            try
            {
                for (var frame = 0; frame < 20; frame++)
                    await Clock.NextFrame(ct);
                return PhaseSelection.Next;
            }
            catch (OperationCanceledException)
            {
                Tell("phase cancelled");
                // Thrown again so that the flow sees a cancellation; a returned answer would move
                // the wizard on.
                throw;
            }
        }
    }

    private static Select<string> Run(PhaseFlow<int> wizard) => async ct =>
    {
        // Current is read after Execute has ended, so the text holds the final position. A
        // cancelled run throws here and yields no text.
        var result = await wizard.Execute(0, ct);
        return $"Complete {result.Complete}, ReachedEnd {result.ReachedEnd}, position {wizard.Current}";
    };
}
