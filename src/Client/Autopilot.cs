using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Lobby.Catalogue;
using Tavorin.Zorvik.Lobby.Tour;
using Tavorin.Zorvik.Table;

namespace Tavorin.Zorvik.Client;

/// <summary>Uses the app like a person, from its start to a table, by what is on the screen.</summary>
internal static class Autopilot
{
    private static SceneObject Root => GameLoop.Current.Scene.Root;

    /// <summary>Goes from page to page with Enter, and skips the tour with Escape.</summary>
    public static async Task EnterLobby()
    {
        while (Root.Find<GameCard>() is null)
        {
            await Clock.Delay(1);
            if (Root.Find<StartTutorialDialogView>() is null)
                GameLoop.Current.Keys.Press(Key.Enter);
            else
                BackHandler.KeyReleased();
        }
    }

    /// <summary>Chooses a game in the catalogue, and starts it. Ends when its cards are in sight.</summary>
    /// <param name="number">The game's place in the catalogue, counted from 0.</param>
    /// <param name="choose">Chooses the house rules.</param>
    public static async Task StartGame(int number = 0, Action<GameSettingsView>? choose = null)
    {
        await Press<GameCard>(number);
        choose?.Invoke(await Find<GameSettingsView>());
        await Press<GameSettingsView>();
        await Find<CardVisual>();
    }

    public static async Task<T> Find<T>(int number = 0)
        where T : Component
    {
        await Clock.NextFrameWhen(() => Root.FindAll<T>().Count() > number);
        return Root.FindAll<T>().ElementAt(number);
    }

    /// <summary>Presses the button that leads on to the table.</summary>
    private static async Task Press<T>(int number = 0)
        where T : Component
    {
        await Find<T>(number);
        // The button does nothing before the page has come in.
        await Clock.Delay(1);
        (await Find<T>(number)).Object.FindNamed("view.games.play")!.Get<Button>()!.Click();
    }
}
