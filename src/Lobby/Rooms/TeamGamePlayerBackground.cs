/*
 * Builds a plate-coloured bar in which seats and thin vertical lines alternate, in the order in
 * which AddPlayer receives the seats.
 */
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>Holds the seats of a team, with a line between them.</summary>
public sealed class TeamGamePlayerBackground : Component
{
    private const float LineHeight = 200;

    public static TeamGamePlayerBackground Make() => Bar(Theme.Plate, radius: 20, padding: 0, spacing: 0).Add(new TeamGamePlayerBackground());

    public void AddPlayer(SceneObject seat)
    {
        // The first seat finds no children and gets no line, so three seats end up with two.
        if (Object.Children.Count > 0)
        {
            var line = new SceneObject("divider") { Size = new(1, LineHeight) };
            line.Add(new Box { Fill = Color.White.Fade(0.12f) });
            Object.With(line);
        }
        Object.With(seat);
    }
}
