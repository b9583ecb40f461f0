namespace Tavorin.Nimbrel.Container;

/// <summary>Marks what <see cref="DI.Inject{T}"/> fills: <c>[Inject] private readonly UserManager users = null!;</c></summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class InjectAttribute : Attribute;
