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
/// A record that client and backend send each other. It becomes a JSON object, with the properties in the same order and
/// with small first letters. Properties that only the backend fills in can't be changed after the record was made.
/// </summary>
public abstract class TransferRecord
{
    private static readonly JsonSerializerOptions Readable = new(RecordJson.Default.Options) { WriteIndented = true };
    private static readonly ConcurrentDictionary<Type, PropertyInfo[]> MembersByType = new();

    private PropertyInfo[] Members => MembersByType.GetOrAdd(GetType(), type => type.GetProperties());

    /// <summary>Writes the record for logs. Passwords and tokens are hidden.</summary>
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

    /// <summary>The record as JSON, on several lines.</summary>
    public string ToJson() => JsonSerializer.Serialize(this, GetType(), Readable);

    /// <summary>Two records are equal if all their values are, with lists compared element by element.</summary>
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

    /// <summary>Finds invalid values. It is only a check: invalid records can still be sent and read.</summary>
    public IReadOnlyList<ValidationResult> Validate()
    {
        var faults = new List<ValidationResult>();
        Validator.TryValidateObject(this, new ValidationContext(this), faults, validateAllProperties: true);
        return faults;
    }

    /// <summary>For constructors: throws if a required value is missing. A record that is read from JSON may lack it.</summary>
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

/// <summary>Marks passwords, tokens and other secrets, which must never be logged.</summary>
[AttributeUsage(AttributeTargets.Property)]
internal sealed class SecretAttribute : Attribute;
