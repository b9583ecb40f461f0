using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The button in a seat's ring that invites the player to be a friend.</summary>
public sealed class PlayerInviteUI(RadialMenu menu, string userHash, string userName, Color playerColor) : Component
{
    private static readonly IconShape Sign = new(
        "invite", "M6 8A4 4 0 1 0 14 8A4 4 0 1 0 6 8M2.5 20C3 15.8 6 13.8 10 13.8S17 15.8 17.5 20M19 8V14M16 11H22");

    private readonly RoundImageButton button = RoundImageButton.Make(Icon(Sign, Theme.Ink), () => { });

    /// <summary>Raised when the local player has confirmed the invitation.</summary>
    public event Action<PlayerInviteUI>? OnInvitePressed;

    public string UserHash => userHash;

    public bool Interactable
    {
        get => button.Button.Interactable;
        set => button.Button.Interactable = value;
    }

    /// <summary>Disables the button while an invitation is pending.</summary>
    public void SetPendingInvite(bool isPending) => Interactable = !isPending;

    protected override void Created()
    {
        button.Button.Clicked += () => Ask().Forget();
        button.SetBackgroundColor(playerColor);
        menu.AddButton(button, position: 1);
    }

    private async Task Ask()
    {
        await menu.Hide(Lifetime);
        var answer = await Dialog.ShowYesNoMessage(
            "view.maingame.invite_title".Localise(), "view.maingame.invite_body".LocaliseAndFormat(Markup.Escape(userName)), Lifetime);
        if (answer.Yes)
            OnInvitePressed?.Invoke(this);
    }
}
