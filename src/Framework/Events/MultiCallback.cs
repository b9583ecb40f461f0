namespace Tavorin.Nimbrel.Events;

/// <summary>
/// Joins several callbacks into one: hand one from <see cref="GetCallback"/> to each participant, then call
/// <see cref="Start"/>. A participant that calls back once too often completes it once more.
/// </summary>
public sealed class MultiCallback
{
    // <see cref="Start"/> is counted as well, so that early participants can't complete the join alone.
    private int callbackCount = 1;

    public event Action? OnComplete;

    public Action GetCallback()
    {
        callbackCount++;
        return CheckComplete;
    }

    public void Start() => CheckComplete();

    public void CheckComplete()
    {
        if (--callbackCount <= 0)
            OnComplete?.Invoke();
    }
}
