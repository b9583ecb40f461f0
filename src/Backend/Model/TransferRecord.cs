using System.Collections;
using System.Collections.Concurrent;
using System.ComponentModel.DataAnnotations;
using System.Globalization;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using System.Text.Json;

namespace Tavorin.Zorvik.Backend.Model;

/// <summary>
/// What client and backend send each other. A record is a list of properties: a JSON object has them in the same order, under
/// their names with a small first letter. One that only the backend fills in can be set while a record is made, not after.
/// </summary>
public abstract class TransferRecord
{
    private static readonly JsonSerializerOptions Readable = new(RecordJson.Default.Options) { WriteIndented = true };
    private static readonly ConcurrentDictionary<Type, PropertyInfo[]> MembersByType = new();

    private PropertyInfo[] Members => MembersByType.GetOrAdd(GetType(), type => type.GetProperties());

    /// <summary>For logs. Of a password or a token it only shows that there is one.</summary>
    public override string ToString()
    {
        var text = new StringBuilder($"class {GetType().Name} {{\n");
        foreach (var member in Members)
        {
            var value = member.GetValue(this);
            var shown = value is not null && member.IsDefined(typeof(SecretAttribute)) ? "***" : Text(value);
            text.Append($"  {member.Name}: {shown}\n");
        }
        return text.Append("}\n").ToString();
    }

    /// <summary>The record as it is sent, but on many lines.</summary>
    public string ToJson() => JsonSerializer.Serialize(this, GetType(), Readable);

    /// <summary>Records are equal when all they hold is, lists element by element.</summary>
    public override bool Equals(object? other) =>
        other is TransferRecord record && record.GetType() == GetType() && record.ToJson() == ToJson();

    public override int GetHashCode()
    {
        var hash = 41;
        foreach (var member in Members)
        {
            if (member.GetValue(this) is { } value)
                hash = unchecked((hash * 59) + (value is ICollection list ? list.Count : value.GetHashCode()));
        }
        return hash;
    }

    /// <summary>What is wrong with the values. Nothing that is sent or read is refused for it by itself.</summary>
    public IReadOnlyList<ValidationResult> Validate()
    {
        var faults = new List<ValidationResult>();
        Validator.TryValidateObject(this, new ValidationContext(this), faults, validateAllProperties: true);
        return faults;
    }

    /// <summary>For constructors: refuses to make a record without a value that it needs. One that is read from JSON may lack it.</summary>
    protected T Required<T>(T? value, [CallerArgumentExpression(nameof(value))] string name = "")
        where T : class =>
        value ?? throw new InvalidDataException($"{name} is a required property for {GetType().Name} and cannot be null");

    private static string? Text(object? value) => value switch
    {
        string text => text,
        IEnumerable list => string.Join(", ", list.Cast<object?>().Select(Text)),
        _ => Convert.ToString(value, CultureInfo.InvariantCulture),
    };
}

/// <summary>Marks what opens an account or a door, and so must never be seen in a log.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal sealed class SecretAttribute : Attribute;
