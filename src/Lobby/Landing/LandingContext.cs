using Tavorin.Zorvik.App.Links;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>Where the user is in the lobby.</summary>
/// <param name="FlowId">The place, with all that its link says.</param>
/// <param name="PreviousFlowId">The one before; the same one at first.</param>
public sealed record LandingContext(Link.Place FlowId, Link.Place PreviousFlowId);
