using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Linking;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Development.FairPlay;
using Tavorin.Zorvik.Development.Ratings;
using Tavorin.Zorvik.Lobby.Settings;

namespace Tavorin.Zorvik.Development;

/// <summary>Something that helps to work on the app: it shows some of its inner life, or causes what else only happens by itself.</summary>
/// <param name="Title">What stands on its card.</param>
/// <param name="About">What it is good for.</param>
/// <param name="Icon">The sign on its card.</param>
/// <param name="Show">Ends when the person has seen enough.</param>
internal sealed record DeveloperTool(string Title, string About, IconShape Icon, ExecuteAsync Show)
{
    /// <summary>In the order in which they stand in the menu.</summary>
    public static readonly IReadOnlyList<(string Group, Color Color, IReadOnlyList<DeveloperTool> Tools)> All =
    [
        ("Games", Theme.Agree,
        [
            new("Try a game", "Any game with anybody, alone, online, or as the game server", Icons.Play,
                DevelopmentPage.Show<BootstrapGameServerTestView>),
            new("Ratings", "What a game changes, by two methods", Icons.Trophy, DevelopmentPage.Show<RatingsPage>),
            new("Fair play", "Who profits when others leave", Icons.Eye, DevelopmentPage.Show<FairPlayValidationBootstrap>),
        ]),
        ("Accounts", Theme.OtherTeam,
        [
            new("Ways in", "Each way into an account, as often as you like", Icons.Person, DevelopmentPage.Show<OnboardingPage>),
            new("Sign-in calls", "What the backend answers to a password and to tokens", Icons.Copy, DevelopmentPage.Show<OAuth2Test>),
            new("Goals", "Collect what has been earned", Icons.Star, DevelopmentPage.Show<GoalsPage>) { NeedsUser = true },
            new("Settings", "Also the pages on which there is nothing yet", Icons.Settings, ShowSettings) { NeedsUser = true },
        ]),
        ("Art and things", Theme.Accent,
        [
            new("Content", "Any back and any deck, by name", Icons.CardFront, DevelopmentPage.Show<RemoteContentTest>),
            new("Inventory", "All that can be put on, set by set", Icons.Table, InventoryItemsTestFlow.Execute),
            new("Free store", "Buy without paying, and without owning", Icons.Coin, TestStoreFlow.Execute) { NeedsUser = true },
        ]),
        ("The app", Theme.OwnTeam,
        [
            new("Services", "Switches, updates, reports and push messages", Icons.Bulb, DevelopmentPage.Show<ServicesView>),
            new("Links", "What becomes of one that comes in now", Icons.Next, LinksPage.Show),
            new("Words as links", "A sentence whose words can be pressed", Icons.Chat, DevelopmentPage.Show<RichTextLinksSample>),
            new("Review", "Opens the app’s page in the store", Icons.Check, AskForReview),
        ]),
    ];

    /// <summary>Whether it is about somebody who is signed in. If that is nobody, it is this device's guest.</summary>
    public bool NeedsUser { get; private init; }

    private static async Task ShowSettings(CancellationToken ct) =>
        Log.Info($"Settings left: {await new SettingsFlow(hasTutorial: true, withEmptyPages: true).Execute(SettingState.Status, ct)}");

    private static async Task AskForReview(CancellationToken ct)
    {
        DI.Get<InAppReviewManager>().TriggerReviewRequest();
        if (AppConstants.PLAYSTORE_URL.Length == 0)
            await Dialog.ShowMessage("This build is in no store", "The build property “StorePage” tells the address of its page there.", ct);
    }
}
