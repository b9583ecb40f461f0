namespace Tavorin.Nimbrel.Variables;

/// <summary>A value that many elements share, such as a theme colour. Every start of the app begins with the first value again.</summary>
public sealed class BaseVariable<T>(T defaultValue)
{
    public T CurrentValue { get; set; } = defaultValue;
}
