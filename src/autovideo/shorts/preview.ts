/** A short as it will play, drawn small: its rows' pictures with the texts of the real thing. */
import { clamp } from '../../shell';
import { drawTexts, emptyDocument, type VideoDocument } from '../../video/core';
import type { VideoTemplate } from '../templates/record';
import { fitShort, loadShortFonts, textsAlone } from './fit';
import type { ShortsList } from './list';
import { lookOf } from './looks';
import { drawCover, pictureSize } from './pictures';
import { fillShortsTemplate } from './template';

export interface ShortsPreview {
  /** With its texts alone. */
  document: VideoDocument;
  /** Seconds. */
  total: number;
  /** Rows. */
  n: number;
}

/** Laid out once for all its frames. */
export function shortsPreview(template: VideoTemplate, list: ShortsList): ShortsPreview {
  const { texts, slots } = fillShortsTemplate(template, list);
  return {
    document: textsAlone(emptyDocument(), fitShort(texts)),
    total: slots.reduce((sum, { dur }) => sum + dur, 0),
    n: slots.length,
  };
}

/** Texts are as wide as they will be once their fonts are there: then they have to be laid out again. */
export const previewFonts = async ({ document }: ShortsPreview): Promise<void> => loadShortFonts(document);

const HUES: Readonly<Record<string, number>> = { classic: 210, bold: 340, neon: 265, clean: 190 };
const NEXT_HUE = 23;
/** Texts stand out against it; in darker looks, clips are this dark as well. */
const VEIL = 0.18;

function drawGround(surface: CanvasRenderingContext2D, width: number, height: number, hue: number): void {
  const ground = surface.createLinearGradient(0, 0, width, height);
  ground.addColorStop(0, `hsl(${hue},45%,26%)`);
  ground.addColorStop(1, `hsl(${hue + 40},50%,12%)`);
  surface.fillStyle = ground;
  surface.fillRect(0, 0, width, height);
}

export function drawShortsFrame(
  surface: CanvasRenderingContext2D,
  width: number,
  height: number,
  { document, total, n }: ShortsPreview,
  t: number,
  pictures: readonly (CanvasImageSource | undefined)[],
  lookKey: string,
): void {
  const row = clamp(Math.floor((t * n) / total), 0, n - 1);
  const picture = pictures[row];
  if (picture) {
    drawCover(surface, picture, pictureSize(picture), width, height);
    surface.fillStyle = `rgba(0,0,0,${VEIL + 0.25 * (lookOf(lookKey).darker ?? 0)})`;
    surface.fillRect(0, 0, width, height);
  } else {
    drawGround(surface, width, height, (HUES[lookKey] ?? 210) + NEXT_HUE * row);
  }
  drawTexts(surface, width, height, t, document);
}
