/*
 * Ties a callback's registration with an event to the life of its object; the event ignores a
 * second registration, so Activated and AlwaysListen may both register.
 */
namespace Tavorin.Nimbrel.Collections;

/// <summary>Answers a <see cref="GameEvent"/> while its object is active.</summary>
public sealed class GameEventListener(GameEvent gameEvent, Action response) : Component
{
    /// <summary>Keeps listening while the object is inactive.</summary>
    public bool AlwaysListen
    {
        get;
        set
        {
            // Switching it off while the object is active changes nothing until Deactivated.
            field = value;
            if (value)
                gameEvent.RegisterListener(this);
            else if (!IsActive)
                gameEvent.UnregisterListener(this);
        }
    }

    public void OnEventRaised() => response();

    protected override void Activated() => gameEvent.RegisterListener(this);

    protected override void Deactivated()
    {
        if (!AlwaysListen)
            gameEvent.UnregisterListener(this);
    }

    /// <summary>
    /// With AlwaysListen, Deactivated leaves the registration in place, so it has to end here.
    /// </summary>
    protected override void Destroyed() => gameEvent.UnregisterListener(this);
}
