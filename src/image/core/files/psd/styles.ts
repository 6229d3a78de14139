/** Shadow, glow, outline and inner shadow, as Photoshop files and our layers have them. */
import type { LayerEffectShadow, LayerEffectsInfo } from 'ag-psd';
import type { DesignLayer, StyleOptions } from '../../types';
import { hexFromPsd, opacityOf, rgbaFromPsd, rgbForPsd } from './colours';

/**
 * In degrees, for shadows that don't name an angle.
 */
const USUAL_ANGLE = 120;

const pixels = (value: number) => ({ units: 'Pixels' as const, value });

/** The first one that is on. */
const shownOf = <T extends { enabled?: boolean }>(effects: readonly T[] | undefined) =>
  effects?.find(({ enabled }) => enabled !== false);

/** The angle says where the light comes from. */
function shadowFrom({ angle = USUAL_ANGLE, distance, size, color, opacity }: LayerEffectShadow): StyleOptions {
  // The shadow falls away from the light, and y grows downwards here. An angle of 120 with a
  // distance of 10 gives x = 5 and y = 8.66, to the lower right.
  const way = (angle * Math.PI) / 180;
  const length = distance?.value ?? 0;
  return {
    on: true,
    c: rgbaFromPsd(color, opacity),
    b: size?.value ?? 0,
    x: -Math.cos(way) * length,
    y: Math.sin(way) * length,
  };
}

export function stylesFromPsd(effects: LayerEffectsInfo | undefined): DesignLayer['fx'] {
  if (!effects || effects.disabled) return undefined;
  const shadow = shownOf(effects.dropShadow);
  // The glow is a single object where the others are lists, so it is wrapped to pass the same
  // check.
  const glow = shownOf(effects.outerGlow && [effects.outerGlow]);
  const stroke = shownOf(effects.stroke);
  const inner = shownOf(effects.innerShadow);
  const fx: DesignLayer['fx'] = {
    ...(shadow && { shadow: shadowFrom(shadow) }),
    ...(glow && { glow: { on: true, c: rgbaFromPsd(glow.color, glow.opacity), b: glow.size?.value ?? 0 } }),
    ...(stroke && { stroke: { on: true, c: hexFromPsd(stroke.color), w: stroke.size?.value ?? 0 } }),
    ...(inner && { inner: shadowFrom(inner) }),
  };
  // Undefined rather than an empty object, so that `open.ts` leaves `fx` off the layer altogether.
  return Object.keys(fx).length > 0 ? fx : undefined;
}

/**
 * Turns `shadowFrom` around: x = 5 and y = 8.66 give an angle of 120 and a distance of 10 again.
 * The angle is rounded to whole degrees, so offsets may come back slightly changed.
 */
function shadowTo({ c, b = 0, x = 0, y = 1 }: StyleOptions): LayerEffectShadow {
  return {
    enabled: true,
    present: true,
    showInDialog: true,
    color: rgbForPsd(c),
    opacity: opacityOf(c),
    angle: Math.round((Math.atan2(y, -x) * 180) / Math.PI),
    distance: pixels(Math.hypot(x, y)),
    size: pixels(b),
    blendMode: 'multiply',
    useGlobalLight: false,
  };
}

/**
 * Writes only styles that are on; the settings of one that is switched off don't reach the file.
 */
export function stylesToPsd({ fx }: Pick<DesignLayer, 'fx'>): LayerEffectsInfo {
  const { shadow, glow, stroke, inner } = fx ?? {};
  const shown = { enabled: true, present: true, showInDialog: true };
  return {
    ...(shadow?.on && { dropShadow: [shadowTo(shadow)] }),
    ...(glow?.on && {
      outerGlow: {
        ...shown,
        color: rgbForPsd(glow.c),
        opacity: opacityOf(glow.c),
        size: pixels(glow.b ?? 0),
        blendMode: 'screen',
      },
    }),
    ...(stroke?.on && {
      stroke: [
        {
          ...shown,
          color: rgbForPsd(stroke.c),
          size: pixels(stroke.w ?? 1),
          position: 'outside',
          fillType: 'color',
          opacity: 1,
          blendMode: 'normal',
        },
      ],
    }),
    ...(inner?.on && { innerShadow: [shadowTo(inner)] }),
  };
}
