/*
 * Checks that OwnThread runs a component apart from the app and hands its messages back in the
 * app's frames. The test thread plays the app: what a component tells waits until RunFrame is
 * called. With a loop on ManualTime, the component runs within that loop's frames instead.
 */
namespace Tavorin.Nimbrel.Engine.Tests;

/// <summary>These tests run the app's frames themselves. Between two frames the app is busy.</summary>
public sealed class OwnThreadTests : IDisposable
{
    /// <summary>
    /// Only a failing test waits this long.
    /// </summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    private readonly GameLoop app = new();
    private readonly List<string> told = [];

    public void Dispose() => app.Dispose();

    [Fact]
    public void A_component_on_its_own_thread_goes_on_while_the_app_is_busy()
    {
        var work = new Work();
        var thread = new OwnThread<Work>("work", tell =>
        {
            // The id is read when the message is delivered, so it shows which thread ran it.
            work.Done += what => tell(() => told.Add($"{what} on {Environment.CurrentManagedThreadId}"));
            return work;
        });
        thread.Do(component => component.Asked = true);
        Assert.True(SpinWait.SpinUntil(() => work.Frames > 5, Patience));
        // The work is done, but no frame of the app has run yet to deliver the message.
        Assert.Empty(told);
        app.RunFrame();
        Assert.Equal([$"asked on {Environment.CurrentManagedThreadId}"], told);

        thread.Do(component => component.Asked = true);
        // Whatever the second request still tells must not reach the app after this.
        thread.Dispose();
        Assert.True(SpinWait.SpinUntil(() => work.HasEnded, Patience));
        Assert.False(work.Asked);
        app.RunFrame();
        Assert.Single(told);
    }

    [Fact]
    public void In_a_loop_moved_by_hand_the_component_runs_in_the_apps_frames()
    {
        using var loop = new GameLoop(new ManualTime());
        var work = new Work();
        using (var thread = new OwnThread<Work>("work", _ => work))
        {
            loop.Step(1);
            Assert.Equal(60, work.Frames);
            // Do takes effect at once here, without another frame.
            thread.Do(component => told.Add($"{component.Frames}"));
            Assert.Equal(["60"], told);
        }
        Assert.True(work.HasEnded);
    }

    private sealed class Work : Component, IUpdated
    {
        /// <summary>
        /// Written on the component's thread and read by the test's, hence volatile. Only Update
        /// increases the count, so the increment needs no lock.
        /// </summary>
        private volatile int frames;
        private volatile bool asked, hasEnded;

        public event Action<string>? Done;

        public int Frames => frames;

        public bool HasEnded => hasEnded;

        public bool Asked
        {
            get => asked;
            set => asked = value;
        }

        public void Update()
        {
            frames++;
            if (!asked)
                return;
            asked = false;
            Done?.Invoke("asked");
        }

        protected override void Destroyed() => hasEnded = true;
    }
}
