using System.Globalization;
using System.Web;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>
/// A request that the backend answers. Client and service use the same one: it writes the client's arguments into the path,
/// and reads them from there for the service. Its type parameters are those of its arguments and, last, that of its result.
/// </summary>
public abstract class Operation(Route route, Type result, params Type[] parameters)
{
    private readonly string[] segments = route.Path.Split('/');

    public Route Route => route;

    /// <summary>The type of the result: a record, a list of records, or <see cref="Nothing"/>.</summary>
    public Type Result => result;

    /// <summary>The type of the record in the body; null if there is none. It is the last parameter, if the path has no place for that.</summary>
    public Type? Body => parameters.Length > segments.Count(IsPlace) ? parameters[^1] : null;

    /// <summary>The operation's name, such as "AuthApi->AuthLogin".</summary>
    public override string ToString() => $"{route.Api}->{route.Name}";

    /// <summary>The path with the arguments in it.</summary>
    public string PathWith(IEnumerable<object?> arguments)
    {
        using var next = arguments.GetEnumerator();
        return string.Join('/', segments.Select(segment => IsPlace(segment) && next.MoveNext() ? Write(next.Current) : segment));
    }

    /// <summary>The arguments in a path; null if it is the path of another operation.</summary>
    public IReadOnlyList<object>? ArgumentsIn(string path)
    {
        var arguments = new List<object>();
        var given = path.Split('/', segments.Length + 1);
        if (given.Length != segments.Length)
            return null;
        foreach (var (segment, text) in segments.Zip(given))
        {
            if (!IsPlace(segment))
            {
                if (segment != text)
                    return null;
            }
            else if (Read(Uri.UnescapeDataString(text), parameters[arguments.Count]) is { } argument)
                arguments.Add(argument);
            else
                return null;
        }
        return arguments;
    }

    /// <summary>The name of the first required parameter without an argument; null if there is none.</summary>
    internal string? MissingIn(IReadOnlyList<object?> arguments)
    {
        var needed = segments.Where(IsPlace).Select(place => place[1..^1]);
        if (Body is { } body && !route.BodyIsOptional)
            needed = needed.Append(char.ToLowerInvariant(body.Name[0]) + body.Name[1..]);
        return needed.Where((_, index) => arguments[index] is null).FirstOrDefault();
    }

    private static bool IsPlace(string segment) => segment.StartsWith('{');

    private static string Write(object? argument) => Uri.EscapeDataString(Convert.ToString(argument, CultureInfo.InvariantCulture) ?? "");

    private static object? Read(string text, Type type) =>
        type == typeof(string) ? text
        : type.IsEnum ? Enum.IsDefined(type, text) ? Enum.Parse(type, text) : null
        : long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) ? number : null;
}

/// <summary>An operation that needs no arguments.</summary>
public sealed class Operation<TResult>(Route route) : Operation(route, typeof(TResult)), IRequest<TResult>
{
    Operation IRequest<TResult>.Operation => this;

    IReadOnlyList<object?> IRequest<TResult>.Arguments => [];

    public static implicit operator Operation<TResult>(Route route) => new(route);
}

public sealed class Operation<T, TResult>(Route route) : Operation(route, typeof(TResult), typeof(T))
{
    public IRequest<TResult> With(T argument) => new Request<TResult>(this, [argument]);

    public static implicit operator Operation<T, TResult>(Route route) => new(route);
}

public sealed class Operation<T1, T2, TResult>(Route route) : Operation(route, typeof(TResult), typeof(T1), typeof(T2))
{
    public IRequest<TResult> With(T1 first, T2 second) => new Request<TResult>(this, [first, second]);

    public static implicit operator Operation<T1, T2, TResult>(Route route) => new(route);
}

public sealed class Operation<T1, T2, T3, TResult>(Route route) : Operation(route, typeof(TResult), typeof(T1), typeof(T2), typeof(T3))
{
    public IRequest<TResult> With(T1 first, T2 second, T3 third) => new Request<TResult>(this, [first, second, third]);

    public static implicit operator Operation<T1, T2, T3, TResult>(Route route) => new(route);
}

/// <summary>An operation with its arguments: all that <see cref="ApiClient"/> needs to send it.</summary>
public interface IRequest<TResult>
{
    Operation Operation { get; }

    IReadOnlyList<object?> Arguments { get; }

    /// <summary>The query behind the path, with its "?"; empty if there is none.</summary>
    string Query => "";
}

internal sealed record Request<TResult>(Operation Operation, IReadOnlyList<object?> Arguments, string Query = "") : IRequest<TResult>;

/// <summary>
/// A number that a newer app adds to a request. It stands in the query, which older servers ignore, and older apps send the request without it.
/// </summary>
public sealed class AddedNumber(string name)
{
    public IRequest<TResult> AddTo<TResult>(IRequest<TResult> request, long value) =>
        new Request<TResult>(request.Operation, request.Arguments, string.Create(CultureInfo.InvariantCulture, $"?{name}={value}"));

    /// <summary>Reads the number from a query; null if there is none.</summary>
    public long? In(string query) =>
        long.TryParse(HttpUtility.ParseQueryString(query)[name], NumberStyles.None, CultureInfo.InvariantCulture, out var value) ? value : null;
}

/// <summary>Stands for the result of an operation that returns nothing.</summary>
public readonly record struct Nothing;
