using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Development.FairPlay;
using Tavorin.Zorvik.Development.Ratings;
using Tavorin.Zorvik.Lobby.Settings;

namespace Tavorin.Zorvik.Development;

/// <summary>Something that helps to work on the app: it shows some of its inner life, or causes what else only happens by itself.</summary>
/// <param name="Title">What stands on its card.</param>
/// <param name="About">What it is good for.</param>
/// <param name="Icon">The sign on its card.</param>
/// <param name="Show">Ends when the person has seen enough.</param>
internal sealed record DeveloperTool(string Title, string About, IconShape Icon, Func<AppPass, CancellationToken, Task> Show)
{
    /// <summary>In the order in which they stand in the menu.</summary>
    public static readonly IReadOnlyList<(string Group, Color Color, IReadOnlyList<DeveloperTool> Tools)> All =
    [
        ("Games", Theme.Agree,
        [
            new("Try a game", "Any game with anybody, alone, online, or as the game server", Icons.Play,
                Page(app => new BootstrapGameServerTestView(app))),
            new("Ratings", "What a game changes, by two methods", Icons.Trophy, Page(_ => new RatingsPage())),
            new("Fair play", "Who profits when others leave", Icons.Eye, Page(app => new FairPlayValidationBootstrap(app))),
        ]),
        ("Accounts", Theme.OtherTeam,
        [
            new("Ways in", "Each way into an account, as often as you like", Icons.Person, Page(app => new OnboardingPage(app))),
            new("Sign-in calls", "What the backend answers to a password and to tokens", Icons.Copy, Page(app => new OAuth2Test(app))),
            new("Goals", "Collect what has been earned", Icons.Star, Page(app => new GoalsPage(app))) { NeedsUser = true },
            new("Settings", "Also the pages on which there is nothing yet", Icons.Settings, ShowSettings) { NeedsUser = true },
        ]),
        ("Art and things", Theme.Accent,
        [
            new("Content", "Any back and any deck, by name", Icons.CardFront, Page(app => new RemoteContentTest(app))),
            new("Inventory", "All that can be put on, set by set", Icons.Table, InventoryItemsTestFlow.Execute),
            new("Free store", "Buy without paying, and without owning", Icons.Coin, TestStoreFlow.Execute) { NeedsUser = true },
        ]),
        ("The app", Theme.OwnTeam,
        [
            new("Services", "Switches, updates, reports and push messages", Icons.Bulb, Page(app => new ServicesView(app))),
            new("Links", "What becomes of one that comes in now", Icons.Next, LinksPage.Show),
            new("Words as links", "A sentence whose words can be pressed", Icons.Chat, Page(_ => new RichTextLinksSample())),
            new("Review", "Opens the app’s page in the store", Icons.Check, AskForReview),
        ]),
    ];

    /// <summary>Whether it is about somebody who is signed in. If that is nobody, it is this device's guest.</summary>
    public bool NeedsUser { get; private init; }

    private static Func<AppPass, CancellationToken, Task> Page<T>(Func<AppPass, T> make)
        where T : DevelopmentPage => (app, ct) => DevelopmentPage.Show(app, make, ct);

    private static async Task ShowSettings(AppPass app, CancellationToken ct) =>
        Log.Info($"Settings left: {await new SettingsFlow(app, hasTutorial: true, withEmptyPages: true).Execute(SettingState.Status, ct)}");

    private static async Task AskForReview(AppPass app, CancellationToken ct)
    {
        app.Reviews.TriggerReviewRequest();
        if (AppConstants.PLAYSTORE_URL.Length == 0)
            await Dialog.ShowMessage("This build is in no store", "The build property “StorePage” tells the address of its page there.", ct);
    }
}
