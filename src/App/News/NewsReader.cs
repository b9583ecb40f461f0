namespace Tavorin.Zorvik.App.News;

/// <summary>
/// Reads data again when the backend has reported a change: at once,
/// or half a second after the last reading. No two readings overlap.
/// </summary>
/// <param name="read">Reads the data. A failure is reported.</param>
public sealed class NewsReader(Func<Task> read)
{
    private const double Pause = 0.5;

    private bool isBusy, hasNews;

    public void Hear()
    {
        hasNews = true;
        if (!isBusy)
            Read().Forget();
    }

    private async Task Read()
    {
        isBusy = true;
        while (hasNews)
        {
            // If more changes are reported in the same frame, one reading is enough for all.
            await Clock.NextFrame();
            hasNews = false;
            await AppManager.Try(read);
            await Clock.Delay(Pause, CancellationToken.None);
        }
        isBusy = false;
    }
}
