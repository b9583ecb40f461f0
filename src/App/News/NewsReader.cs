namespace Tavorin.Zorvik.App.News;

/// <summary>
/// Reads anew what the backend says has changed: at once, or soon if that was only just done. However often the backend says so, it is read
/// twice a second at most, and never twice at a time.
/// </summary>
/// <param name="read">Its failure is reported.</param>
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
            // Others may come in the same frame.
            await Clock.NextFrame();
            hasNews = false;
            await AppManager.Try(read);
            await Clock.Delay(Pause, CancellationToken.None);
        }
        isBusy = false;
    }
}
