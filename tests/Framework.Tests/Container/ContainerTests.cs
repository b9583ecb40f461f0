/*
 * Checks the DI container: registration by type, nested scopes and injection into members.
 * LoopTest provides Loop state, Told and the Logged lines, in which the Main scope has already
 * started. Registering without a scope is tried next to registering in a scope that StartScope
 * returned, and disposing that scope ends what it holds.
 */
using Tavorin.Nimbrel.Container;

namespace Tavorin.Nimbrel.Tests.Container;

public sealed class ContainerTests : LoopTest
{
    private interface IWallet;

    [Fact]
    public void Only_the_type_named_at_the_registration_finds_an_instance()
    {
        var wallet = new Wallet();
        DI.Register<IWallet>(wallet);
        Assert.Same(wallet, DI.Get<IWallet>());
        Fails<InvalidOperationException>(
            $"Injector does not contain an instance for requested type {typeof(Wallet).FullName}", () => DI.Get<Wallet>());
        // The key is the type named first, so a different Wallet is refused as well, and the
        // earlier instance stays.
        Fails<InvalidOperationException>(
            $"Injector Already contains an instance for type {typeof(IWallet).FullName}", () => DI.Register<IWallet, Wallet>(new Wallet()));
        Assert.Same(wallet, DI.Get<IWallet>());
    }

    [Fact]
    public void The_newest_scope_answers_first_even_with_null()
    {
        DI.Register("main");
        using (var scope = DI.StartScope("AppFlow"))
        {
            Assert.Equal("main", DI.Get<string>());
            // A registered null is an answer of its own: it hides the outer string until the scope
            // ends, and the lookup does not go on to Main.
            DI.Register<string?>(null, scope);
            Assert.Null(DI.Get<string>());
        }
        Assert.Equal("main", DI.Get<string>());
        Assert.Equal(["Starting DI Scope Main", "Starting DI Scope AppFlow", "Ending DI Scope AppFlow"], Logged);
    }

    [Fact]
    public void A_scope_disposes_its_instances_the_newest_first()
    {
        using (var scope = DI.StartScope("AppFlow"))
        {
            DI.Register<IDisposable>(new Ending(() => Told.Add("first")), scope);
            // Registered under its own class and not as IDisposable, the second one is disposed
            // all the same, so it is the instance that counts and not the type named.
            DI.Register(new Ending(() => Told.Add("second")), scope);
        }
        Assert.Equal(["second", "first"], Told);
    }

    [Fact]
    public void Opening_a_scope_twice_or_using_a_closed_one_throws()
    {
        Fails<ArgumentException>("Scope with id Main already exists!", () => DI.StartScope("Main"));
        // The start is logged before the duplicate id is refused, hence the second line.
        Assert.Equal(["Starting DI Scope Main", "Starting DI Scope Main"], Logged);

        var scope = DI.StartScope("AppFlow");
        scope.Dispose();
        Fails<ArgumentException>("Scope with id AppFlow doesn't exists!", () => DI.Register("late", scope));
        // A second Dispose throws and logs no second ending.
        Fails<ArgumentException>("Scope with id AppFlow doesn't exists!", scope.Dispose);
        Assert.Equal(1, Logged.Count(line => line == "Ending DI Scope AppFlow"));
    }

    [Fact]
    public void Injection_fills_what_the_declared_type_can_see()
    {
        DI.Register("text");
        DI.Register(7);

        var journey = new Journey();
        Assert.Same(journey, DI.Inject(journey));
        // Private and readonly fields are filled, and so is a property with a private setter. The
        // unmarked field stays null, and Hidden does too, because a private field of the base
        // class is not seen through Journey.
        Assert.Equal(("text", 7, "text", null, null), journey.Members);

        var asBase = new Journey();
        // The type argument decides and not the object's class: seen as JourneyBase, only the base
        // field is filled.
        DI.Inject<JourneyBase>(asBase);
        Assert.Equal((null, 0, null, null, "text"), asBase.Members);
    }

    [Fact]
    public void Injection_stops_at_the_first_type_that_is_missing()
    {
        DI.Register("text");
        var journey = new Journey();
        Fails<InvalidOperationException>(
            $"Injector does not contain an instance for requested type {typeof(int).FullName}", () => DI.Inject(journey));
        // The text set before the missing int stays, so a failed injection leaves the object half
        // filled. The property is still null although its string is registered.
        Assert.Equal(("text", 0, null, null, null), journey.Members);
    }

    private static void Fails<TError>(string message, Action call)
        where TError : Exception => Assert.Equal(message, Assert.Throws<TError>(call).Message);

    private sealed class Ending(Action end) : IDisposable
    {
        public void Dispose() => end();
    }

    private sealed class Wallet : IWallet;

    private class JourneyBase
    {
        [Inject]
        private readonly string? hidden = null;

        protected string? Hidden => hidden;
    }

    private sealed class Journey : JourneyBase
    {
        [Inject]
        private readonly string? text = null;

        [Inject]
        private readonly int number = 0;

        private readonly string? unmarked = null;

        public (string? Text, int Number, string? Property, string? Unmarked, string? Hidden) Members =>
            (text, number, Property, unmarked, Hidden);

        /// <summary>
        /// Marked for injection but without a setter; it is passed over without an error.
        /// </summary>
        [Inject]
        public string Computed => "nowhere to store anything";

        [Inject]
        private string? Property { get; set; }
    }
}
