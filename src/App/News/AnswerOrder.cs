namespace Tavorin.Zorvik.App.News;

/// <summary>
/// Finds answers that come too late. If the same request is sent repeatedly, the answers may come in another order, and an
/// earlier request's answer must not replace a later one's.
/// </summary>
public sealed class AnswerOrder
{
    private int asked, shown, changed;

    /// <summary>Returns a number for a request that is about to be sent.</summary>
    public int Ask() => ++asked;

    /// <summary>Whether to use the answer to a request. If so, the answers to earlier ones are no longer used.</summary>
    public bool IsNews(int question)
    {
        if (question < shown)
            return false;
        shown = question;
        return true;
    }

    /// <summary>
    /// Called when the app has changed the data itself. The answers to
    /// earlier requests may lack this change, so they are no longer used.
    /// </summary>
    /// <returns>The number of the change.</returns>
    public int Change() => shown = changed = ++asked;

    /// <summary>Whether there was a change after a request or after another change.</summary>
    public bool HasChangedSince(int number) => number < changed;
}
