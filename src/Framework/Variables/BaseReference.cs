namespace Tavorin.Nimbrel.Variables;

/// <summary>
/// A value of an element: either its own constant, or a variable that it shares with others. It is read at each
/// use, so a change of the variable counts from the next use.
/// </summary>
public sealed class BaseReference<T>(T constant = default!)
{
    public bool UseConstant { get; set; } = true;

    public T ConstantValue { get; set; } = constant;

    public BaseVariable<T>? Variable { get; set; }

    /// <summary>Setting it changes the shared variable for all its users, or the element's own constant.</summary>
    public T Value
    {
        get => Shared is { } variable ? variable.CurrentValue : ConstantValue;
        set
        {
            if (Shared is { } variable)
                variable.CurrentValue = value;
            else
                ConstantValue = value;
        }
    }

    private BaseVariable<T>? Shared => UseConstant ? null : Variable;

    public static implicit operator T(BaseReference<T> reference) => reference.Value;

    public static implicit operator BaseReference<T>(T constant) => new(constant);

    public static implicit operator BaseReference<T>(BaseVariable<T> variable) => new() { UseConstant = false, Variable = variable };

    public override string ToString() => $"[Reference: Value={Value}]";
}
