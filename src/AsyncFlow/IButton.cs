namespace QorvCommons.Async.Runtime.Flow;

/// <summary>What <see cref="AsyncUtil.SelectButton"/> needs of a button of the UI toolkit.</summary>
public interface IButton
{
    /// <summary>False once the button was destroyed.</summary>
    bool IsAlive { get; }

    /// <summary>Cancelled when the button is destroyed.</summary>
    CancellationToken Lifetime { get; }

    event Action? Clicked;
}
