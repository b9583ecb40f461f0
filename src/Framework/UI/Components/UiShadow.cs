using System.Numerics;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>A light above the screen, at the place of its object. Lengths are in units of the canvas.</summary>
public sealed class UILight : Component
{
    /// <summary>The distance on an axis at which an object has its longest shadow.</summary>
    public float FakedHeight { get; init; } = 100;

    /// <summary>Within this distance shadows are as dark as they get.</summary>
    public float Strength { get; init; } = 20;

    /// <summary>Beyond this distance shadows are as pale as they get.</summary>
    public float AttenuationRadius { get => MathF.Max(field, Strength); init; } = 100;

    public bool CastDynamicOffsetShadows { get; init; } = true;

    public bool CastDynamicAlphaShadows { get; init; }
}

/// <summary>Makes its object the shadow of another one. The shadow moves away from the light, and pales with the distance.</summary>
public sealed class UiShadow(SceneObject objectToCastFrom) : Component, IUpdated
{
    private UILight? lightSource;

    public float MaxOffset { get; init; } = 3;

    public float AlphaMin { get; init; } = 0.1f;

    public Color ShadowColor { get; init; } = Color.Black.Fade(0.5f);

    public void SetLightSource(UILight light)
    {
        lightSource = light;
        Fall();
    }

    public void Update()
    {
        if (GameLoop.Current.SceneMoved)
            Fall();
    }

    private void Fall()
    {
        if (!lightSource.Exists() || !objectToCastFrom.Exists())
            return;
        var canvas = Object.FindAbove<Canvas>()?.Object ?? GameLoop.Current.Scene.Root;
        var light = canvas.FromWorld(lightSource.Object.WorldPosition);
        var centre = canvas.FromWorld(objectToCastFrom.ToWorld(objectToCastFrom.Area.Centre));
        var away = centre - light;
        Object.WorldPosition = canvas.ToWorld(centre + new Vector2(Offset(lightSource, away.X), Offset(lightSource, away.Y)));
        Object.Get<Graphic>()?.Color = ShadowColor.Fade(float.Lerp(ShadowColor.A, AlphaMin, Paleness(lightSource, away.Length())));
    }

    private float Offset(UILight light, float away) => MaxOffset * (light.CastDynamicOffsetShadows
        ? Math.Clamp(away / MathF.Max(1, MathF.Abs(light.FakedHeight)), -1, 1)
        : MathF.Sign(away));

    private static float Paleness(UILight light, float distance) => light.CastDynamicAlphaShadows
        ? Math.Clamp((distance - light.Strength) / MathF.Max(1, light.AttenuationRadius - light.Strength), 0, 1)
        : 0;
}
