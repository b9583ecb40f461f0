using System.Data.Common;
using System.Text;
using Microsoft.Data.Sqlite;
using SQLitePCL;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>One request on its way through its handler, with its sender and its transaction.</summary>
internal sealed class Call(ServiceState state, Request request, SqliteConnection connection) : IDisposable
{
    private readonly List<Action> afterwards = [];
    private SqliteTransaction? transaction;
    private bool isWriting;
    private int changesBefore;
    private long? asker;

    public Request Request => request;

    public ServiceSettings Settings => state.Settings;

    public Notices Notices => state.Notices;

    public Stock Stock => state.Stock;

    /// <summary>The day up to which all rewards for goals have been paid.</summary>
    public long PaidUntil
    {
        get => state.PaidUntil;
        set => state.PaidUntil = value;
    }

    public long Now => state.Now;

    /// <summary>When the service was started.</summary>
    public long StartedAt => state.StartedAt;

    /// <summary>A time of the database, in UTC.</summary>
    public static DateTime Date(long seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds).UtcDateTime;

    /// <summary>The signed-in user.</summary>
    public long UserId { get; private set; }

    /// <summary>The user who sent the request, even if it needs no signing in; 0 if there is none.</summary>
    public long Asker => UserId > 0 ? UserId : asker ??= Sessions.FindByToken(this) ?? 0;

    /// <summary>
    /// The database. Its first use begins a transaction, which is saved if the handler succeeds. Only one request at a time can change
    /// anything, so a handler first does everything that takes long.
    /// </summary>
    public DbConnection Data
    {
        get
        {
            if (transaction is null)
            {
                // At a server, a request that only reads doesn't wait for one that writes.
                if (!request.OnlyReads)
                {
                    state.Writing.Enter();
                    isWriting = true;
                }
                transaction = connection.BeginTransaction(deferred: request.OnlyReads);
                changesBefore = raw.sqlite3_total_changes(connection.Handle);
            }
            return connection;
        }
    }

    /// <summary>The database as it is at the moment, for a look before the transaction.</summary>
    public DbConnection DataBefore => connection;

    /// <summary>Whether another program is changing the database, so that a change would have to wait.</summary>
    public bool IsLocked
    {
        get
        {
            raw.sqlite3_busy_timeout(connection.Handle, 0);
            return raw.sqlite3_exec(connection.Handle, "BEGIN IMMEDIATE; ROLLBACK") == Database.Busy;
        }
    }

    /// <summary>Does something after the changes are saved, such as telling other users of them.</summary>
    public void Afterwards(Action step) => afterwards.Add(step);

    /// <summary>Sends an event to a user's apps after the changes are saved.</summary>
    public void Tell(long userId, EventMessageEnumDTO what)
    {
        foreach (var (device, one) in Events.Add(this, userId, NameOf(what)))
            Afterwards(() => state.Events.Send(device, one));
    }

    /// <summary>Deletes events that a user's apps have not received yet, because they are no longer true.</summary>
    public void Forget(long userId, params EventMessageEnumDTO[] what) => Events.Forget(this, userId, what.Select(NameOf));

    public Presence Presence => state.Presence;

    public Absences Absences => state.Absences;

    public Updates Updates => state.Updates;

    public Passwords Passwords => state.Passwords;

    public Usage Usage => state.Usage;

    /// <inheritdoc cref="ServiceState.MustEmptyLog"/>
    public bool MustEmptyLog
    {
        get => state.MustEmptyLog;
        set => state.MustEmptyLog = value;
    }

    /// <summary>
    /// After the changes are saved, empties the log of the last changes, which still contains what was erased. If other requests read it for longer,
    /// that is left to the next clean-up.
    /// </summary>
    /// <param name="patience">How many milliseconds it waits for other requests. No change can be made meanwhile.</param>
    public void EmptyLog(int patience)
    {
        MustEmptyLog = true;
        Afterwards(() =>
        {
            raw.sqlite3_busy_timeout(connection.Handle, patience);
            MustEmptyLog = raw.sqlite3_wal_checkpoint_v2(
                connection.Handle, null, raw.SQLITE_CHECKPOINT_TRUNCATE, out _, out _) != raw.SQLITE_OK;
        });
    }

    /// <summary>Refuses the request if too many of its kind come from one network address.</summary>
    public void Count(Limit limit, int amount = 1) => Count(new Use(limit, request.Sender, amount));

    /// <summary>Refuses the request if the user sends too many of its kind. Within an app there is no limit.</summary>
    public void CountForUser(Limit limit) => Count(new Use(limit, request.Sender is null ? null : $"{UserId}"));

    /// <summary>Refuses the request if the user, or all users at the network address together, begin too many games.</summary>
    public void CountGame()
    {
        CountForUser(Limit.Games);
        if (!Usage.TryTake(new Use(Limit.FirstGames, $"{UserId}")))
            Count(Limit.GamesOfNetwork);
    }

    /// <summary>Whether an app of the user has called lately, or is connected for events.</summary>
    public bool IsOnline(long userId) => Presence.IsOnline(userId) || Devices.Of(this, userId).Any(state.Events.IsListening);

    /// <summary>Finds the sender of the request, and refuses it if the sender has no right to it.</summary>
    public void Admit(Access access, long? owner)
    {
        if (access == Access.Everybody)
            return;
        if (access == Access.GameServer)
        {
            if (!Sessions.IsGameServer(this))
                throw Refusal.Unauthorized;
            return;
        }
        if (access == Access.UserOrGameServer && Sessions.IsGameServer(this))
            return;
        UserId = Sessions.FindUser(this) ?? throw Refusal.Unauthorized;
        state.Presence.Saw(UserId, Token);
        request.Admitted(UserId);
        if (access == Access.Owner && owner is { } other && other != UserId)
            throw Refusal.NotAllowed;
    }

    /// <summary>What follows a word such as "Bearer" in the header "Authorization".</summary>
    private string? Authorization(string scheme) =>
        request.Authorization?.Split(' ', 2) is [var given, var value] && given.Equals(scheme, StringComparison.OrdinalIgnoreCase)
            ? value.Trim()
            : null;

    /// <summary>The sender's access token; null if there is none.</summary>
    public string? Token => Authorization("Bearer");

    /// <summary>The name and password sent in place of a token.</summary>
    public string? Basic => Authorization("Basic") is { } text ? Encoding.UTF8.GetString(Convert.FromBase64String(text)) : null;

    private static string NameOf(EventMessageEnumDTO what) => $"{what}".ToLowerInvariant();

    /// <summary>Saves all changes, and lets other requests write. Further changes are another transaction.</summary>
    public void Complete()
    {
        try
        {
            transaction?.Commit();
            // Without changes, it succeeds even if nothing can be written.
            if (isWriting && raw.sqlite3_total_changes(connection.Handle) != changesBefore)
                state.Condition.NoteSaved();
            afterwards.ForEach(Try);
        }
        finally
        {
            afterwards.Clear();
            EndTransaction();
        }
    }

    public void Dispose()
    {
        EndTransaction();
        connection.Dispose();
    }

    private static void Try(Action step)
    {
        try
        {
            step();
        }
        catch (Exception error)
        {
            // The changes are saved, so the request has succeeded all the same.
            Log.Exception(error);
        }
    }

    private void Count(Use use)
    {
        if (!Usage.TryTake(use))
            throw Refusal.TooMuch;
    }

    /// <summary>Undoes the changes that are not saved.</summary>
    private void EndTransaction()
    {
        try
        {
            transaction?.Dispose();
            transaction = null;
        }
        finally
        {
            if (isWriting)
                state.Writing.Exit();
            isWriting = false;
        }
    }
}
