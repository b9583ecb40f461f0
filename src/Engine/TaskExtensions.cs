namespace Tavorin.Nimbrel.Engine;

public static class TaskExtensions
{
    /// <summary>Lets started work go on by itself: its failure goes to the log, its cancellation to nobody.</summary>
    public static async void Forget(this Task work)
    {
        try
        {
            await work;
        }
        catch (OperationCanceledException)
        {
        }
        catch (Exception error)
        {
            Log.Exception(error);
        }
    }
}
