/*
 * Gathers the callbacks of loads that overlap, and calls them together after one delay.
 */
namespace Tavorin.Nimbrel.Views.Components;

/// <summary>Delays the opening of a screen by some seconds.</summary>
public sealed class ViewLoadDelay : Component, IViewLoader
{
    private readonly List<Action> onLoadComplete = [];
    private ScheduledCall? completion;

    public float Delay { get; set; } = 5;

    public void Load(View view, Action loadComplete)
    {
        onLoadComplete.Add(loadComplete);
        // A load during the wait joins it: with a delay of 5 seconds, one that comes after 3 waits
        // only 2.
        completion ??= After(Delay, Complete);
    }

    private void Complete()
    {
        var waiting = onLoadComplete.ToArray();
        onLoadComplete.Clear();
        completion = null;
        foreach (var loadComplete in waiting)
            loadComplete();
    }
}
