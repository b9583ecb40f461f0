/*
 * Ties each connection issue to two message types, one for the way to the game server and one for
 * the way back. A report leaves a device through Report, reaches the callback of HearReports on
 * the server, goes on through Relay, and ends in the callback of HearRelays on the other devices.
 * These callbacks get only a connection or a player id, so the issue itself has to come from Type
 * of the same entry.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The messages about one kind of slow connection: a device reports its own, and the game server tells the others in the room.</summary>
internal abstract record ConnectionIssue(ConnectionIssueType Type)
{
    public static readonly ConnectionIssue[] All =
    [
        new Messages<ZorvikClientLatencyVariationMessage, ZorvikClientLatencyVariationDetectedMessage>(
            ConnectionIssueType.LatencyVariation, id => new(id), relay => relay.ClientID),
        new Messages<ZorvikClientLatencyVariationFixedMessage, ZorvikClientLatencyVariationFixedDetectedMessage>(
            ConnectionIssueType.LatencyVariationFixed, id => new(id), relay => relay.ClientID),
        new Messages<ZorvikClientHighLatencyMessage, ZorvikClientHighLatencyDetectedMessage>(
            ConnectionIssueType.HighLatency, id => new(id), relay => relay.ClientID),
        new Messages<ZorvikClientLatencyNormalisedMessage, ZorvikClientLatencyNormalisedDetectedMessage>(
            ConnectionIssueType.LatencyNormalised, id => new(id), relay => relay.ClientID),
    ];

    public abstract void Report(MessageConnection server);

    public abstract void HearReports(MessageHub server, Action<MessageConnection> heard);

    public abstract void Relay(MatchRoomData room, MatchClient reporter);

    public abstract void HearRelays(MessageHub client, Action<uint> heard);

    /// <summary>
    /// Generic code can't call a constructor that takes an id, nor read ClientID from a plain
    /// struct, so each entry supplies both as Write and Read.
    /// </summary>
    private sealed record Messages<TReport, TRelay>(ConnectionIssueType Type, Func<uint, TRelay> Write, Func<TRelay, uint> Read)
        : ConnectionIssue(Type)
        where TReport : struct
        where TRelay : struct
    {
        /// <summary>
        /// The report names no player; the server knows the reporter by the connection that the
        /// message came in on.
        /// </summary>
        public override void Report(MessageConnection server) => server.Send(default(TReport));

        public override void HearReports(MessageHub server, Action<MessageConnection> heard) =>
            server.Register<TReport>((from, _) => heard(from));

        /// <summary>
        /// If player 2 of three reports, players 1 and 3 receive the id 2.
        /// </summary>
        public override void Relay(MatchRoomData room, MatchClient reporter) => room.Send(Write(reporter.ID), except: reporter);

        public override void HearRelays(MessageHub client, Action<uint> heard) => client.Register<TRelay>((_, relay) => heard(Read(relay)));
    }
}
