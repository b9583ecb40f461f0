using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Catalogue;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>The end of a visit to a place of the lobby: another place or a game. With neither, the app begins anew.</summary>
public sealed record LandingSubFlowResult(Link.Place? Place = null, SelectGameResult? Game = null);
