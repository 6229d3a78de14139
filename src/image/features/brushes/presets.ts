/** Ways to paint: each brush lays other dabs, and pens paint with their pressure. */
import {
  type BrushKind,
  type BrushTip,
  brushRadius,
  dabColour,
  IM,
  type StagePoint,
  softDisc,
} from '../../core';

type Dab = (context: CanvasRenderingContext2D, radius: number, toPixels: number) => void;

interface Preset {
  readonly label: string;
  readonly opacity: number;
  /** From dab to dab, in parts of the radius. */
  readonly spacing: number;
  /** Solid up to this part of the radius; the setting when absent. */
  readonly hard?: number;
  /** How wide it is without any pressure. */
  readonly thinnest?: number;
  /** A light hand paints it paler, too. */
  readonly paler?: boolean;
  readonly blend?: GlobalCompositeOperation;
  /** How far from its place a dab may lie, in parts of the radius. */
  readonly jitter?: number;
  /** A soft disc when absent. The colour and opacity are set; all is measured in page pixels. */
  readonly dab?: Dab;
}

const SPECK = 1.2;

/** Small squares all over the disc. */
const spray: Dab = (context, radius, toPixels) => {
  const side = Math.max(SPECK, 1 / toPixels);
  context.beginPath();
  for (let left = Math.max(6, 0.6 * radius * toPixels); left > 0; left--) {
    const [angle, away] = [2 * Math.PI * Math.random(), Math.sqrt(Math.random()) * radius];
    context.rect(Math.cos(angle) * away, Math.sin(angle) * away, side, side);
  }
  context.fill();
};

/** Crumbs, denser towards the middle, some of them hardly there. */
const chalk: Dab = (context, radius, toPixels) => {
  const side = Math.max(0.12 * radius, 1 / toPixels);
  const { globalAlpha } = context;
  for (let left = Math.max(8, radius * toPixels); left > 0; left--) {
    const [angle, away] = [2 * Math.PI * Math.random(), Math.random() * radius];
    context.globalAlpha = globalAlpha * Math.random();
    context.fillRect(Math.cos(angle) * away, Math.sin(angle) * away, side, side);
  }
};

/** A flat nib. */
const nib: Dab = (context, radius) => {
  context.beginPath();
  context.ellipse(0, 0, radius, 0.22 * radius, -Math.PI / 4, 0, 2 * Math.PI);
  context.fill();
};

const ROUND = { label: 'Round', opacity: 0.9, spacing: 0.25 } satisfies Preset;

export const BRUSH_PRESETS: Readonly<Record<string, Preset>> = {
  round: ROUND,
  pencil: { label: 'Pencil', opacity: 0.85, spacing: 0.15, hard: 0.92, thinnest: 0.5, paler: true },
  marker: { label: 'Marker', opacity: 0.35, spacing: 0.12, hard: 0.85 },
  air: { label: 'Airbrush', opacity: 0.06, spacing: 0.1, hard: 0, paler: true },
  spray: { label: 'Spray', opacity: 0.9, spacing: 0.35, dab: spray },
  chalk: { label: 'Chalk', opacity: 0.5, spacing: 0.3, dab: chalk },
  water: { label: 'Watercolour', opacity: 0.12, spacing: 0.25, hard: 0.35, blend: 'multiply', jitter: 0.125 },
  callig: { label: 'Calligraphy', opacity: 0.95, spacing: 0.08, dab: nib },
};

const LEAST_PRESSURE = 0.05;

/** 0 to 1; mice and fingers press fully, and so do pens when their pressure isn't wanted. */
export function pressureOf({ event }: StagePoint): number {
  if (event.pointerType !== 'pen' || IM.brush.pressure === false) return 1;
  // Pens that can't tell say 0.
  return Math.max(LEAST_PRESSURE, event.pressure || 0.5);
}

const mix = (least: number, pressure: number) => least + (1 - least) * pressure;

/** The chosen brush; the plain round one stays what it is. */
export function presetTip(plain: BrushTip, kind: BrushKind, onMask: boolean): BrushTip {
  const { preset = 'round', hard, op } = IM.brush;
  const chosen: Preset = (Object.hasOwn(BRUSH_PRESETS, preset) && BRUSH_PRESETS[preset]) || ROUND;
  const { opacity, spacing, thinnest = 0.35, paler, blend = 'source-over', jitter = 0, dab } = chosen;
  const share = (at: StagePoint) => mix(thinnest, pressureOf(at));
  if (chosen === ROUND) {
    return {
      ...plain,
      stepAt: (at) => plain.step * share(at),
      dab(context, at) {
        context.scale(share(at), share(at));
        plain.dab(context, at);
      },
    };
  }
  const radius = brushRadius();
  const colour = dabColour(kind, onMask);
  const disc = softDisc(radius, colour, chosen.hard ?? hard);
  return {
    // What lies at the rim has a size of its own.
    radius: radius * (1 + Math.max(jitter, 0.12)) + SPECK,
    step: radius * spacing,
    stepAt: (at) => radius * spacing * share(at),
    dab(context, at) {
      const size = share(at);
      context.globalAlpha = op * opacity * (paler ? mix(0.4, pressureOf(at)) : 1);
      context.globalCompositeOperation = kind === 'erase' ? 'destination-out' : blend;
      if (dab) {
        const { a, b } = context.getTransform();
        context.fillStyle = colour;
        dab(context, radius * size, Math.hypot(a, b));
        return;
      }
      const aside = () => (Math.random() * 2 - 1) * jitter * radius * size;
      context.translate(aside(), aside());
      context.scale(size, size);
      disc(context);
    },
  };
}
