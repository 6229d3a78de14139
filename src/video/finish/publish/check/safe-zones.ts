/** Shows over the picture which parts of it an app covers with its own buttons and texts. */
import { type ContextMenuItem, query, showToast } from '../../../../shell';
import { openMenuUnder, VX, vRefresh } from '../../../core';
import { isTall, SAFE_ZONES, type SafeZone, type SafeZoneKey } from './platforms';

declare module '../../../core' {
  interface VideoProject {
    /** The app whose buttons are marked on the picture; for this page only. */
    safe?: SafeZoneKey | null;
  }
}

/**
 * One canvas and one observer serve the whole page. They are made at the first drawing that has
 * something to show, and then used again.
 */
let canvas: HTMLCanvasElement | null = null;
let watched: Element | null = null;
let resized: ResizeObserver | null = null;

function layer(area: HTMLElement): HTMLCanvasElement {
  if (!canvas) {
    canvas = document.createElement('canvas');
    canvas.id = 'vSafe';
  }
  // The area can be another element than last time, so the canvas moves into it. Being first in
  // it, it comes before the area's other children.
  if (canvas.parentElement !== area) area.prepend(canvas);
  if (watched !== area) {
    resized ??= new ResizeObserver(() => vSafeDraw());
    // Dropping the old area first keeps the observer on one element, so a replaced area no longer
    // causes drawing.
    resized.disconnect();
    resized.observe(area);
    watched = area;
  }
  return canvas;
}

export function vSafeDraw(): void {
  const zone: SafeZone | undefined = SAFE_ZONES[VX.safe ?? ('' as SafeZoneKey)];
  const area = query('#vGz');
  if (!zone || !area || !isTall()) {
    if (canvas) canvas.hidden = true;
    return;
  }
  const overlay = layer(area);
  const { clientWidth: width, clientHeight: height } = area;
  // Sharp screens get more pixels, but at most two for each CSS pixel: at a density of 3, an area
  // 360 wide gets a canvas of 720, not 1080.
  const density = Math.min(2, devicePixelRatio);
  overlay.hidden = false;
  // Setting the size also empties the canvas and resets its scale, font and dashes, so each
  // drawing sets all of them again.
  overlay.width = Math.round(width * density);
  overlay.height = Math.round(height * density);
  const surface = overlay.getContext('2d');
  if (!surface) return;
  surface.scale(density, density);
  surface.fillStyle = 'rgba(255,74,60,.22)';
  surface.strokeStyle = 'rgba(255,120,100,.75)';
  surface.setLineDash([4, 3]);
  for (const [x0, y0, x1, y1] of zone.boxes) {
    // Boxes hold fractions of the area, as left, top, right and bottom. With a width of 400, an x
    // from 0.8 to 1 gives a box at 320 that is 80 wide.
    const [x, y, w, h] = [x0 * width, y0 * height, (x1 - x0) * width, (y1 - y0) * height];
    surface.fillRect(x, y, w, h);
    // Half a pixel inwards, the line one pixel wide stays inside the filled box.
    surface.strokeRect(x + 0.5, y + 0.5, w - 1, h - 1);
  }
  surface.fillStyle = '#fff';
  surface.font = `600 11px ${getComputedStyle(area).fontFamily}`;
  surface.fillText(`${zone.name} buttons and text`, 8, 0.8 * height + 16);
}

export function showSafeZones(key: SafeZoneKey | null): void {
  VX.safe = key;
  if (key && !isTall()) showToast('Safe zones show on tall (9:16) videos.', 'warn');
  // This runs for null too, and on videos that aren't tall: the drawing then hides the canvas.
  vSafeDraw();
  // The button tells whether they show.
  vRefresh();
}

export function safeZoneMenu(button: HTMLElement): void {
  const zones = Object.entries(SAFE_ZONES) as [SafeZoneKey, SafeZone][];
  openMenuUnder(button, [
    ...zones.map(([key, { name }]): ContextMenuItem => ['eye', name, '', () => showSafeZones(key), true]),
    null,
    ['eyeoff', 'Hide', '', () => showSafeZones(null), Boolean(VX.safe)],
  ]);
}
