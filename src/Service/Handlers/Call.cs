using System.Data.Common;
using System.Text;
using Microsoft.Data.Sqlite;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>One request on its way through its handler, and who sent it.</summary>
internal sealed class Call(ServiceState state, Request request, SqliteConnection connection) : IDisposable
{
    private readonly List<Action> afterwards = [];
    private SqliteTransaction? transaction;
    private long? asker;

    public Request Request => request;

    public ServiceSettings Settings => state.Settings;

    public Notices Notices => state.Notices;

    public Stock Stock => state.Stock;

    /// <summary>The day up to which everybody has been paid for goals.</summary>
    public long PaidUntil
    {
        get => state.PaidUntil;
        set => state.PaidUntil = value;
    }

    public long Now => state.Now;

    /// <summary>A time of the database, in UTC.</summary>
    public static DateTime Date(long seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds).UtcDateTime;

    /// <summary>The signed-in user.</summary>
    public long UserId { get; private set; }

    /// <summary>Who asks where nobody has to be signed in; 0 if that can't be told.</summary>
    public long Asker => UserId > 0 ? UserId : asker ??= Sessions.FindByToken(this) ?? 0;

    /// <summary>
    /// The database. From its first use on it is one transaction, which holds if the handler succeeds. Only one at a time can change
    /// anything, so a handler first does whatever takes long.
    /// </summary>
    public DbConnection Data
    {
        get
        {
            if (transaction is null)
            {
                if (!OnlyReads)
                    state.Writing.Enter();
                transaction = connection.BeginTransaction(deferred: OnlyReads);
            }
            return connection;
        }
    }

    /// <summary>Whoever only reads needs to wait for nobody. Of the GETs, those for tokens and codes do more.</summary>
    private bool OnlyReads => request.Method == HttpMethod.Get && !request.Target.StartsWith("/auth/", StringComparison.Ordinal);

    /// <summary>The database as it is at the moment, for a look before the transaction.</summary>
    public DbConnection DataBefore => connection;

    /// <summary>Does something once all changes are made, such as telling others of them.</summary>
    public void Afterwards(Action step) => afterwards.Add(step);

    /// <summary>Tells a user's apps of an event, once it is true.</summary>
    public void Tell(long userId, EventMessageEnumDTO what)
    {
        foreach (var (device, one) in Events.Add(this, userId, NameOf(what)))
            Afterwards(() => state.Events.Send(device, one));
    }

    /// <summary>Keeps events from a user's apps that have missed them, because they are no longer true.</summary>
    public void Forget(long userId, params EventMessageEnumDTO[] what) => Events.Forget(this, userId, what.Select(NameOf));

    public Presence Presence => state.Presence;

    public Absences Absences => state.Absences;

    public Passwords Passwords => state.Passwords;

    public Usage Usage => state.Usage;

    /// <summary>Refuses what comes too often from one network address.</summary>
    public void Count(Limit limit, int amount = 1)
    {
        if (!Usage.TryTake(new Use(limit, request.Sender, amount)))
            throw new Refusal("TOO_MUCH", "Too much of this has come from this network. Try again in a few minutes.");
    }

    /// <summary>Whether an app of the user has called lately, or listens.</summary>
    public bool IsOnline(long userId) => Presence.IsOnline(userId) || Devices.Of(this, userId).Any(state.Events.IsListening);

    /// <summary>Finds out who sent the request, and refuses it if that is nobody who may.</summary>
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
        state.Presence.Saw(UserId);
        if (access == Access.Owner && owner is { } other && other != UserId)
            throw Refusal.NotAllowed;
    }

    /// <summary>What follows a word such as "Bearer" in the header "Authorization".</summary>
    public string? Authorization(string scheme) =>
        request.Authorization?.Split(' ', 2) is [var given, var value] && given.Equals(scheme, StringComparison.OrdinalIgnoreCase)
            ? value.Trim()
            : null;

    /// <summary>The name and password sent in place of a token.</summary>
    public string? Basic => Authorization("Basic") is { } text ? Encoding.UTF8.GetString(Convert.FromBase64String(text)) : null;

    private static string NameOf(EventMessageEnumDTO what) => $"{what}".ToLowerInvariant();

    /// <summary>Makes all changes hold, whatever follows, and lets others write. Any more are another transaction.</summary>
    public void Complete()
    {
        try
        {
            transaction?.Commit();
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
            // The request itself has been carried out.
            Log.Exception(error);
        }
    }

    /// <summary>Takes back what doesn't hold yet.</summary>
    private void EndTransaction()
    {
        try
        {
            transaction?.Dispose();
            transaction = null;
        }
        finally
        {
            if (state.Writing.IsHeldByCurrentThread)
                state.Writing.Exit();
        }
    }
}
