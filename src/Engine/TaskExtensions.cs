namespace Tavorin.Nimbrel.Engine;

public static class TaskExtensions
{
    /// <summary>Lets started work go on by itself. Its failure is logged, its cancellation is not.</summary>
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
