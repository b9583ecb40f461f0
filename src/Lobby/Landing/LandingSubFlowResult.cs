namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>Where a page of the lobby leads next: a link without its tag, such as "store/42". The same link is the same place.</summary>
public sealed record LandingSubFlowResult(string FlowDestinationLink)
{
    public static LandingSubFlowResult Create(string flowDestinationLink) => new(flowDestinationLink);
}
