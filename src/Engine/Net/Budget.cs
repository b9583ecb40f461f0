namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>
/// The memory that a server has for its connections. Nobody is refused while there is some left. Otherwise, the network whose connections take the
/// most loses some: those of the network address in it that takes the most, the largest first, or the newest of equals.
/// </summary>
/// <param name="most">How many bytes all connections together may take.</param>
/// <param name="time">The clock.</param>
public sealed class Budget(long most, TimeProvider time)
{
    /// <summary>The connections of a user who is signed in count an eighth, up to what so many take. Otherwise, a school would seem greedy.</summary>
    private const int ConnectionsOfApp = 12;

    private const int SecondsBetweenWarnings = 60;

    private readonly Lock access = new();
    private readonly Group all = new();
    private long taken;
    private long lastNumber;
    private long? lastWarning;

    public long Most => most;

    /// <summary>What all connections together take, in bytes.</summary>
    public long Taken
    {
        get
        {
            lock (access)
                return taken;
        }
    }

    /// <param name="part">Divides the memory that this process can have.</param>
    /// <param name="time">The clock.</param>
    /// <param name="most">In bytes, for connections that need more than memory.</param>
    public static Budget OfMemory(int part, TimeProvider time, long most = long.MaxValue) =>
        new(Math.Min(most, GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / part), time);

    /// <summary>Counts a connection until the result is disposed.</summary>
    /// <param name="network">The network address of the other end.</param>
    /// <param name="size">How many bytes the connection takes.</param>
    /// <param name="close">Closes the connection. It is called once at most, by any thread.</param>
    public Share Open(string network, long size, Action close)
    {
        var share = new Share(this, network, size, Interlocked.Increment(ref lastNumber), close);
        share.Add(size);
        return share;
    }

    /// <summary>Closes connections until the others have room.</summary>
    private void MakeRoom()
    {
        while (DropGreediest() is { } dropped)
            dropped.Close();
    }

    /// <summary>No longer counts the connection that has to be closed next; null if there is none.</summary>
    private Share? DropGreediest()
    {
        lock (access)
        {
            if (taken <= most)
                return null;
            Warn();
            var greediest = all.Greediest;
            Drop(greediest);
            return greediest;
        }
    }

    private void Drop(Share share)
    {
        if (share.IsCounted)
            Count(share, -share.Size);
        share.IsCounted = false;
    }

    private void Count(Share share, long more)
    {
        taken += more;
        all.Count(share, more, [NetworkAddress.Around(share.Network), share.Network, $"{share.User}"]);
    }

    private void Warn()
    {
        if (lastWarning is { } last && time.GetElapsedTime(last).TotalSeconds < SecondsBetweenWarnings)
            return;
        lastWarning = time.GetTimestamp();
        Log.Warning($"All connections together take more than {most >> 20} MB. Those of the network address that takes the most are closed.");
    }

    /// <summary>What one connection takes.</summary>
    public sealed class Share : IDisposable
    {
        private readonly Budget budget;

        internal Share(Budget budget, string network, long firstSize, long number, Action close) =>
            (this.budget, Network, FirstSize, Number, Close) = (budget, network, firstSize, number, close);

        internal string Network { get; private set; }

        /// <summary>0 if nobody is signed in.</summary>
        internal long User { get; private set; }

        /// <summary>What the connection takes for itself, in bytes.</summary>
        internal long FirstSize { get; }

        /// <summary>A greater one is newer.</summary>
        internal long Number { get; }

        internal Action Close { get; }

        internal long Size { get; set; }

        internal bool IsCounted { get; set; } = true;

        /// <summary>Whether half of the memory is taken, so that no connection should stay open for later.</summary>
        public bool IsNeededByOthers => budget.Taken > budget.Most / 2;

        /// <summary>The connection takes more bytes than before, or fewer.</summary>
        public void Add(long bytes)
        {
            lock (budget.access)
            {
                if (IsCounted)
                    budget.Count(this, bytes);
            }
            budget.MakeRoom();
        }

        /// <summary>The connection takes more bytes until the result is disposed.</summary>
        public Subscription Hold(long bytes)
        {
            Add(bytes);
            return new Subscription(() => Add(-bytes));
        }

        /// <summary>Counts the connection as another's: a proxy has one after the other for many devices.</summary>
        /// <param name="network">The network address of the device.</param>
        /// <param name="user">The user who is signed in there. If it is left out, and the network address is the same, so is the user.</param>
        public void GiveTo(string network, long user = 0)
        {
            lock (budget.access)
            {
                if (!IsCounted || (Network == network && (user == 0 || user == User)))
                    return;
                var size = Size;
                budget.Count(this, -size);
                (Network, User) = (network, user);
                budget.Count(this, size);
            }
        }

        public void Dispose()
        {
            lock (budget.access)
                budget.Drop(this);
        }
    }

    /// <summary>
    /// The connections of a network, which are in a group for each part of it. The smallest groups are those of one user at one network address, or
    /// of all there who aren't signed in.
    /// </summary>
    private sealed class Group
    {
        private readonly Dictionary<string, Group> parts = [];

        /// <summary>The largest is the last, or the newest of equals. It is looked for whenever a stranger connects to a full server.</summary>
        private readonly SortedSet<Share> shares =
            new(Comparer<Share>.Create((one, other) => (one.Size, one.Number).CompareTo((other.Size, other.Number))));
        private long size;

        /// <summary>What the connections count when the greediest are looked for.</summary>
        private long weight;

        /// <summary>The connection that has to be closed next.</summary>
        public Share Greediest => parts.Count > 0 ? parts.Values.MaxBy(part => part.weight)!.Greediest : shares.Max!;

        /// <param name="share">The connection that takes more or fewer bytes than before.</param>
        /// <param name="more">How many more.</param>
        /// <param name="names">The names of its groups within this one.</param>
        public void Count(Share share, long more, ReadOnlySpan<string> names)
        {
            if (names is [var name, .. var rest])
            {
                if (!parts.TryGetValue(name, out var part))
                    parts.Add(name, part = new Group());
                weight -= part.weight;
                part.Count(share, more, rest);
                weight += part.weight;
                if (part is { parts.Count: 0, shares.Count: 0 })
                    parts.Remove(name);
                return;
            }
            shares.Remove(share);
            share.Size += more;
            size += more;
            if (share.Size > 0)
                shares.Add(share);
            weight = share.User == 0 ? size : Math.Max(size / 8, size - (ConnectionsOfApp * share.FirstSize));
        }
    }
}
