namespace Tavorin.Zorvik.Service;

/// <param name="Folder">The folder of the database and of the operator's files.</param>
public sealed record ServiceSettings(string Folder)
{
    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// <summary>How long an access token is good.</summary>
    public TimeSpan AccessTokenLife { get; init; } = TimeSpan.FromHours(1);

    /// <summary>The work to check one password. It takes the service a tenth of a second, and a thief of the database for each guess, too.</summary>
    public int PasswordRounds { get; init; } = 210_000;

    /// <summary>They decide how many requests run at a time.</summary>
    public int Processors { get; init; } = Environment.ProcessorCount;

    /// <summary>The account of game servers, "name:password". Without it, none can sign in.</summary>
    public string? GameServer { get; init; }

    /// <summary>The password with which the backend signs tokens for game servers.</summary>
    public string? GameServerPassword => GameServer?.Split(':', 2) is [_, var password] ? password : null;

    /// <summary>The folder with the operator's art, and with the items for it in items.json.</summary>
    public string? Content { get; init; }

    /// <summary>The features that all apps switch on, unless the notices say otherwise.</summary>
    public IReadOnlyList<string> Flags { get; init; } = [];

    /// <summary>Whether friends in a private room can see each other. That takes much more of the game server's line than their voices.</summary>
    public bool Cameras { get; init; }

    /// <summary>
    /// Scheme, host and port of the server in the links that users share. Without it, a link has the address by which the sender's app
    /// reaches the server.
    /// </summary>
    public string? Address { get; init; }

    /// <summary>
    /// Whether this is an app's own backend. All that it keeps belongs to the user of the device, who may come back after years. So it forgets
    /// nobody, and ends no session for its age.
    /// </summary>
    public bool IsWithinApp { get; init; }

    /// <summary>Sends a letter, and throws if it can't. It is called on any thread. Without it, users need not confirm their addresses.</summary>
    public Action<Letter>? Mail { get; init; }
}

public enum LetterKind
{
    ConfirmAddress,
    ResetPassword,
}

/// <summary>A letter with a code. With the code, the user proves to have received it.</summary>
public sealed record Letter(LetterKind Kind, string Address, long UserId, Guid Code)
{
    /// <summary>
    /// Whether no account has this address. Such a letter is written like any other and then thrown away, so that the request takes as
    /// long and fails as often.
    /// </summary>
    public bool IsForNobody => UserId == 0;
}
