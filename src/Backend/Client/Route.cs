using System.Runtime.CompilerServices;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>How a request says who sends it. Once there is an access token, that goes along with every request.</summary>
[Flags]
public enum Authorization
{
    None = 0,

    /// <summary>By name and password, until there is a token.</summary>
    Basic = 1,

    /// <summary>By an access token, for which it is worth asking first.</summary>
    Bearer = 2,
}

/// <summary>What an operation is, apart from the types of its parameters and its result.</summary>
/// <param name="Api">The class that has it.</param>
/// <param name="Name">The name it has there.</param>
/// <param name="Method">The HTTP method.</param>
/// <param name="Path">Below the base path, with a name in braces in the place of each argument.</param>
/// <param name="Authorization">How it is sent while there is no token.</param>
public sealed record Route(string Api, string Name, HttpMethod Method, string Path, Authorization Authorization)
{
    /// <summary>Whether it may be sent without its record.</summary>
    public bool BodyIsOptional { get; init; }

    /// <summary>What is sent in place of a record.</summary>
    public string EmptyBody { get; init; } = "";

    /// <summary>Whether a good answer may be empty.</summary>
    public bool ResultIsOptional { get; init; }

    /// <summary>Whether it is sent so often that the log would hold little else.</summary>
    public bool IsRoutine { get; init; }

    /// <summary>The kind of answer that is asked for.</summary>
    public string? Accept { get; init; } = "application/json";
}

/// <summary>Writes the rows of one class of operations. Each is named after the field that holds it.</summary>
internal sealed class Routes(string api)
{
    private const Authorization Usual = Authorization.Basic | Authorization.Bearer;

    public Route Get(string path, Authorization authorization = Usual, [CallerMemberName] string name = "") =>
        new(api, name, HttpMethod.Get, path, authorization);

    public Route Post(string path, Authorization authorization = Usual, [CallerMemberName] string name = "") =>
        new(api, name, HttpMethod.Post, path, authorization);

    public Route Put(string path, Authorization authorization = Usual, [CallerMemberName] string name = "") =>
        new(api, name, HttpMethod.Put, path, authorization);

    public Route Delete(string path, Authorization authorization = Usual, [CallerMemberName] string name = "") =>
        new(api, name, HttpMethod.Delete, path, authorization);
}
