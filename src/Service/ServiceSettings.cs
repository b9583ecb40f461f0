namespace Tavorin.Zorvik.Service;

/// <param name="Folder">Where everything is kept.</param>
public sealed record ServiceSettings(string Folder)
{
    public TimeProvider Time { get; init; } = TimeProvider.System;

    /// <summary>How long an app may go on before it has to ask for its next access token.</summary>
    public TimeSpan AccessTokenLife { get; init; } = TimeSpan.FromHours(1);

    /// <summary>How much work it takes to try on one password: a tenth of a second, for the service as for a thief of its database.</summary>
    public int PasswordRounds { get; init; } = 210_000;

    /// <summary>How game servers sign in, "name:password". Without it none can.</summary>
    public string? GameServer { get; init; }

    /// <summary>What the backend signs with for game servers.</summary>
    public string? GameServerPassword => GameServer?.Split(':', 2) is [_, var password] ? password : null;

    /// <summary>A file with more items than the program's, beside the art for them. There may be none.</summary>
    public string? HostItems { get; init; }

    /// <summary>What all apps should switch on, unless the notices say otherwise.</summary>
    public IReadOnlyList<string> Flags { get; init; } = [];

    /// <summary>
    /// Whether guests who have only looked in are erased after a month, and network addresses after 90 days. Within an app nobody's coins may
    /// go.
    /// </summary>
    public bool ForgetsGuests { get; init; }

    /// <summary>Takes letters to send, on any thread, and fails if it can't. Without it people need not confirm their addresses.</summary>
    public Action<Letter>? Mail { get; init; }
}

public enum LetterKind
{
    ConfirmAddress,
    ResetPassword,
}

/// <summary>A letter with a code, by which its reader can prove to have it.</summary>
public sealed record Letter(LetterKind Kind, string Address, long UserId, Guid Code)
{
    /// <summary>
    /// Whether there is no account of this address. Such a letter is written like any other and then thrown away, so that this takes as
    /// long and fails as often.
    /// </summary>
    public bool IsForNobody => UserId == 0;
}
