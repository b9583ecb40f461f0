namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>Where the user is in the lobby, as a link without its tag.</summary>
/// <param name="FlowId">The whole link, such as "store/42".</param>
/// <param name="PreviousFlowId">The one before; the same one at first.</param>
public sealed record LandingContext(string FlowId, string PreviousFlowId);
