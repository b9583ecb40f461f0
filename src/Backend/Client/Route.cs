using System.Runtime.CompilerServices;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>How a request proves who sends it. An existing access token is sent with every request, whatever is set here.</summary>
[Flags]
public enum Authorization
{
    None = 0,

    /// <summary>With name and password, as long as there is no token.</summary>
    Basic = 1,

    /// <summary>With an access token. If there is none, the client requests one first.</summary>
    Bearer = 2,
}

/// <summary>An operation without the types of its parameters and its result.</summary>
/// <param name="Api">The class that holds the operation.</param>
/// <param name="Name">The operation's name in its class.</param>
/// <param name="Method">The HTTP method.</param>
/// <param name="Path">The path below the base path, with a name in braces for each argument.</param>
/// <param name="Authorization">How the request proves who sent it while there is no token.</param>
public sealed record Route(string Api, string Name, HttpMethod Method, string Path, Authorization Authorization)
{
    /// <summary>Whether the operation may be sent without its record.</summary>
    public bool BodyIsOptional { get; init; }

    /// <summary>The body that is sent if there is no record.</summary>
    public string EmptyBody { get; init; } = "";

    /// <summary>Whether a successful answer may be empty.</summary>
    public bool ResultIsOptional { get; init; }

    /// <summary>Whether it is sent so often that the log leaves it out.</summary>
    public bool IsRoutine { get; init; }

    /// <summary>The content type that the client accepts.</summary>
    public string? Accept { get; init; } = "application/json";
}

/// <summary>Makes the routes of one class. Each is named after the field that holds it.</summary>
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
