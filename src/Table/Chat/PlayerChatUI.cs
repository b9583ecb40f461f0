using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Chat;

/// <summary>The chat of one seat. It shows what the player says, and on the local player's seat it has the buttons to say something.</summary>
public sealed class PlayerChatUI(RadialMenu menu, FloatingChatBubbleControl bubbles) : Component
{
    private const float CooldownSeconds = 5;
    private const float EmotePictureSize = 32;

    private readonly List<RoundImageButton> emoteButtons = [];
    private readonly List<RoundImageButton> phraseButton = [];
    private readonly UiItem phraseList = new() { UiAnimation = UiAnimation.Fade(0.15f) };
    private IChat? chat;
    private IEmoteLoader emoteLoader = null!;
    private IPhraseLoader phraseLoader = null!;
    private string userHash = "";

    /// <summary>Joins a chat, which ends with this seat.</summary>
    /// <param name="userHash">The user whose messages the seat shows.</param>
    /// <param name="newChat">The chat to join.</param>
    /// <param name="newEmoteLoader">Finds the pictures of emotes.</param>
    /// <param name="newPhraseLoader">Finds the texts of phrases.</param>
    /// <param name="chatData">The emotes and phrases to choose from; null for the seats of others.</param>
    public async Task SetData(
        string userHash, IChat newChat, IEmoteLoader newEmoteLoader, IPhraseLoader newPhraseLoader, ChatData? chatData)
    {
        chat?.Dispose();
        (this.userHash, chat, emoteLoader, phraseLoader) = (userHash, newChat, newEmoteLoader, newPhraseLoader);
        chat.OnEmoteReceived += (sender, id) => ShowFloatingEmote(sender, id).Forget();
        chat.OnPhraseReceived += (sender, id) => ShowFloatingPhrase(sender, id).Forget();
        if (chatData is null)
            return;

        await CreatePhraseButtons(chatData.PhraseIds);
        await CreateEmoteButtons(chatData.EmoteIds);
    }

    protected override void Created()
    {
        var list = Panel(Theme.Plate.Fade(0.96f), radius: 20, padding: 6, spacing: 2, Shadow.High).At(Align.LowerLeft, 72, 60);
        list.Add(phraseList).SetInstantVisibility(false);
        menu.OnHide += () => phraseList.SetVisibility(false);
        Object.With(list);
    }

    protected override void Destroyed() => chat?.Dispose();

    private async Task CreateEmoteButtons(IEnumerable<string> ids)
    {
        foreach (var id in ids)
        {
            if (await emoteLoader.LoadEmotePreview(id, Lifetime) is not { } preview)
                continue;
            var picture = new SceneObject(id) { Size = new(EmotePictureSize) };
            picture.Add(new Sprite { Artwork = preview });
            var button = RoundImageButton.Make(picture, () => SendEmote(id));
            emoteButtons.Add(button);
            menu.AddButton(button);
        }
    }

    private async Task CreatePhraseButtons(IEnumerable<string> ids)
    {
        var open = RoundImageButton.Make(Icon(Icons.Chat, size: 26), TogglePhrases);
        phraseButton.Add(open);
        menu.AddButton(open, position: 0);
        foreach (var id in ids)
        {
            if (await phraseLoader.LoadPhrase(id, Lifetime) is not { } text)
                continue;
            var button = Button(text, ButtonStyle.Quiet with { Text = Theme.Text });
            button.Clicked += () => SendPhrase(id);
            phraseList.Object.With(button.GrowWidth());
        }
    }

    private void TogglePhrases()
    {
        phraseList.ToggleVisibility();
        if (phraseList.Visible)
            ClosePhrasesWithEscape().Forget();
    }

    /// <summary>The first Escape closes the phrases, and the next one the ring.</summary>
    private async Task ClosePhrasesWithEscape()
    {
        await AsyncFlow.Together()
            .Add(BackHandler.SelectBack)
            .Add(ct => AsyncUtil.WaitUntil(ct, () => !phraseList.Visible))
            .AwaitAny(Lifetime);
        phraseList.SetVisibility(false);
    }

    private void SendEmote(string id)
    {
        if (Rest(emoteButtons))
        {
            chat!.SendEmote(id);
            ZORAnalytics.UseEmote(id);
        }
        menu.Hide(Lifetime).Forget();
    }

    private void SendPhrase(string id)
    {
        if (Rest(phraseButton))
        {
            chat!.SendPhrase(id);
            ZORAnalytics.UsePhrase(id);
        }
        menu.Hide(Lifetime).Forget();
    }

    private async Task ShowFloatingEmote(string sender, string id)
    {
        if (sender == userHash && await emoteLoader.LoadEmote(id, Lifetime) is { } picture)
            bubbles.Display(picture);
    }

    private async Task ShowFloatingPhrase(string sender, string id)
    {
        if (sender == userHash && await phraseLoader.LoadPhrase(id, Lifetime) is { } text)
            bubbles.Display(text);
    }

    /// <summary>
    /// Disables all the buttons for a while after one was used, so that a player can't flood the table. False if they are disabled already.
    /// </summary>
    private static bool Rest(List<RoundImageButton> buttons)
    {
        if (buttons.Exists(button => button.IsResting))
            return false;
        buttons.ForEach(button => button.Cooldown(CooldownSeconds));
        return true;
    }
}
