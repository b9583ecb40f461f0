namespace Tavorin.Zorvik.App.News;

/// <summary>
/// Tells which answers are still news. Whoever asks the same again and again may get the answers in another order; one to an earlier
/// question never replaces one to a later question.
/// </summary>
public sealed class AnswerOrder
{
    private int asked, shown, changed;

    /// <summary>Numbers a question that is about to be asked.</summary>
    public int Ask() => ++asked;

    /// <summary>Whether the answer to a question is to be shown, as from now on it is.</summary>
    public bool IsNews(int question)
    {
        if (question < shown)
            return false;
        shown = question;
        return true;
    }

    /// <summary>Notes that what is shown was changed here, which no answer to the questions until now need know of.</summary>
    /// <returns>The number of the change.</returns>
    public int Change() => shown = changed = ++asked;

    /// <summary>Whether there was a change after a question or another change.</summary>
    public bool HasChangedSince(int number) => number < changed;
}
