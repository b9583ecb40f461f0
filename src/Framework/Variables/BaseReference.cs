namespace Tavorin.Nimbrel.Variables;

/// <summary>
/// A value that an element holds: a constant of its own, or a variable that it shares with others.
/// It is read when it is used, so a change of the variable shows at the next look.
/// </summary>
public sealed class BaseReference<T>(T constant = default!)
{
    public bool UseConstant { get; set; } = true;

    public T ConstantValue { get; set; } = constant;

    public BaseVariable<T>? Variable { get; set; }

    /// <summary>Writing changes the value for all who share the variable, or the own constant when there is none.</summary>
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
