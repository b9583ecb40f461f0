/*
 * Shows a card for each developer tool and runs the tools one at a time. A press on a card only
 * puts the tool into the shared choice; Execute waits for that, lets Show run the tool to its end,
 * and then waits again. A tool that fails leads back to the menu, while cancelling the token ends
 * it all.
 */
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>The menu with all tools for developers.</summary>
public sealed class DeveloperMenu : Screen
{
    private const float Margin = 40;
    private const float CardHeight = 88;
    private const float SignSize = 44;

    private readonly Choice<DeveloperTool> chosen = new();

    /// <summary>Shows the menu until the app ends.</summary>
    public static async Task Execute(ZorvikApp start, CancellationToken ct)
    {
        using var app = new AppPass(start);
        // Not awaited, so the menu opens without waiting for the inventory. With nobody signed in
        // there is nothing to refresh.
        if (app.Users.LoggedIn)
            AppManager.Try(() => app.Inventory.RefreshInventoryItems(ct)).Forget();
        app.Screens.OpenBackground().SetDefaultBackground();
        await using var menu = await app.Screens.Open(() => new DeveloperMenu(), ct);
        // The loop below has no exit of its own, so closing the menu has to end the app.
        menu.View.OnClose += GameLoop.Current.Quit;
        while (true)
        {
            await Show(app, await menu.chosen.Select(ct), ct);
            // A tool may leave another background behind, so the default one is put back after
            // each.
            app.Screens.OpenBackground().SetDefaultBackground();
        }
    }

    protected override SceneObject Build() => Column(spacing: 32, padding: Margin).Filling().With(
        Column(spacing: 2).With(
            Label(TextStyle.Page, "Tools for developers").OnOneLine(),
            Label(TextStyle.Small, "Each opens from here, and Escape leads back.").OnOneLine()),
        Row(spacing: 20, align: Align.UpperLeft).GrowWidth().With(DeveloperTool.All.Select(group =>
            Column(spacing: 12).ShareWidth().With(
                Label(TextStyle.Subtitle, group.Group).OnOneLine()).With(group.Tools.Select(tool => Card(tool, group.Color))))));

    private static async Task Show(AppPass app, DeveloperTool tool, CancellationToken ct)
    {
        try
        {
            // Signs in a guest first where a tool needs a user. If that fails, the tool isn't
            // opened and the error is shown like one of its own.
            if (tool.NeedsUser && !app.Users.LoggedIn)
                await Busy.Cover(app.Users.LoginGuest, ct);
            await tool.Show(app, ct);
        }
        catch (OperationCanceledException) when (!ct.IsCancellationRequested)
        {
            // The tool's page was closed in another way, such as by Escape in a development build.
        }
        catch (Exception error) when (!ct.IsCancellationRequested)
        {
            // Cancellations are caught above, or a closed page would be reported as an error here.
            // Once ct itself is cancelled neither catch applies, and the exception leaves through
            // Execute.
            AppManager.LogException(error);
            await Dialog.ShowException(error, ct);
        }
    }

    private SceneObject Card(DeveloperTool tool, Color color)
    {
        var sign = new SceneObject("sign") { Size = new(SignSize) };
        sign.Add(new Box { Fill = color.Fade(0.2f), Radius = 12 });
        var card = Bar(padding: new Insets(16, 0), spacing: 14).Named(tool.Title).Height(CardHeight).GrowWidth().With(
            sign.With(Icon(tool.Icon, color).Centred()),
            Column(spacing: 2).GrowWidth().With(
                Label(TextStyle.Strong, tool.Title).OnOneLine(), Label(TextStyle.Note, tool.About).GrowWidth()));
        // Doesn't run the tool itself, so that failures end up in Show and not in the button's
        // handler.
        card.AsButton(() => chosen.Choose(tool));
        return card;
    }
}
