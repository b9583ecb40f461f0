namespace Tavorin.Nimbrel.Engine.Net;

/// <summary>
/// The memory that a server has for its connections. Nobody is refused while there is some left. Otherwise, the network address whose connections
/// take the most loses the largest of them, or the newest of equals.
/// </summary>
/// <param name="most">How many bytes all connections together may take.</param>
/// <param name="time">The clock.</param>
public sealed class Budget(long most, TimeProvider time)
{
    /// <summary>In bytes. The connections of a signed-in user take less, and count an eighth. Otherwise, a school would seem greedy.</summary>
    private const int LargestApp = 500_000;

    private const int SecondsBetweenWarnings = 60;

    private readonly Lock access = new();

    /// <summary>The connections of each user at each network address. Those without a signed-in user count as one user's, whose id is 0.</summary>
    private readonly Dictionary<(string Network, long User), Person> people = [];

    /// <summary>What the connections of each network address count.</summary>
    private readonly Dictionary<string, long> networks = [];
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
    public Share Open(string network, int size, Action close)
    {
        var share = new Share(this, network, Interlocked.Increment(ref lastNumber), close);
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
            var network = networks.MaxBy(one => one.Value).Key;
            var greediest = people.Where(one => one.Key.Network == network).MaxBy(one => one.Value.Weight).Value
                .Shares.Max!;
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
        var owner = (share.Network, share.User);
        if (!people.TryGetValue(owner, out var person))
            people.Add(owner, person = new Person(share.User != 0));
        var weight = networks.GetValueOrDefault(share.Network) - person.Weight;
        person.Shares.Remove(share);
        share.Size += more;
        person.Size += more;
        taken += more;
        networks[share.Network] = weight + person.Weight;
        if (share.Size > 0)
            person.Shares.Add(share);
        if (person.Shares.Count == 0)
            people.Remove(owner);
        if (networks[share.Network] == 0)
            networks.Remove(share.Network);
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

        internal Share(Budget budget, string network, long number, Action close) =>
            (this.budget, Network, Number, Close) = (budget, network, number, close);

        internal string Network { get; private set; }

        internal long User { get; private set; }

        /// <summary>A greater one is newer.</summary>
        internal long Number { get; }

        internal Action Close { get; }

        internal long Size { get; set; }

        internal bool IsCounted { get; set; } = true;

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

    /// <summary>The connections of one user at one network address.</summary>
    private sealed class Person(bool isSignedIn)
    {
        /// <summary>The largest is the last, or the newest of equals. It is looked for whenever a stranger connects to a full server.</summary>
        public SortedSet<Share> Shares { get; } =
            new(Comparer<Share>.Create((one, other) => (one.Size, one.Number).CompareTo((other.Size, other.Number))));

        public long Size { get; set; }

        /// <summary>What the connections count when the greediest are looked for.</summary>
        public long Weight => isSignedIn ? Math.Max(Size / 8, Size - LargestApp) : Size;
    }
}
