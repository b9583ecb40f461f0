/*
 * Init fills two avatars and a two-line label from the partners' data, and Created lays them out
 * in a row, pictures first.
 */
using Tavorin.Nimbrel.Util;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Two partners on a score sheet: their pictures side by side, and their names, each in its colour.</summary>
public sealed class ScoreboardTeamAvatars : Component
{
    private const float Size = 48;

    private readonly PlayerAvatar avatar1 = new SceneObject("first").At(Align.Left).Add(new PlayerAvatar(Size));
    private readonly PlayerAvatar avatar2 = new SceneObject("second").At(Align.Right).Add(new PlayerAvatar(Size));
    private readonly Label names = Label(TextStyle.Strong);

    public void Init(PlayerUIData player1, PlayerUIData player2)
    {
        avatar1.Init(player1);
        avatar2.Init(player2);
        names.Text = $"{InColor(player1)}\n& {InColor(player2)}";
    }

    protected override void Created()
    {
        Object.Add(new Row { Spacing = 12, Alignment = Align.Centre });
        // The box is 48 * 1.75 = 84 wide for two pictures of 48, so they overlap by 12 in the
        // middle.
        Object.With(new SceneObject("avatars") { Size = new(Size * 1.75f, Size) }.With(avatar1, avatar2), names);
    }

    /// <summary>
    /// Escaping comes first, so that characters in a name aren't read as markup; the other way
    /// round, the colour markup would be escaped too.
    /// </summary>
    private static string InColor(PlayerUIData player) => Markup.Escape(player.PlayerName).InColor(player.PlayerColor);
}
