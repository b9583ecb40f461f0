using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Catalogue;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>How a stay at a place of the lobby ends: with another place, a game, or (neither) a new beginning.</summary>
public sealed record LandingSubFlowResult(Link.Place? Place = null, SelectGameResult? Game = null);
