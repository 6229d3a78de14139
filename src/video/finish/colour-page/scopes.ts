/** The scopes: a small one over the picture, and the Colour page's own. Both follow the preview as it is drawn. */
import { html, render } from 'lit-html';
import { byId, type Close, clamp, optionsHtml, query } from '../../../shell';
import { drawVideoView, scratchCanvas, VX } from '../../core';
import { drawScope, LARGE, SCOPES, type Scope, type ScopeStyle, SMALL } from './scope-drawing';
import { COLOUR_PAGE } from './state';

declare module '../../core' {
  interface VideoProject {
    /** What the small scope over the picture shows; for this page only. */
    scopes?: Scope | null;
  }
}

const SLOT = 6;
/** Pixels across the Colour page's scope. */
const WIDTH = 720;

function draw(canvas: HTMLCanvasElement, across: number, scope: Scope, style: ScopeStyle): void {
  const preview = byId<HTMLCanvasElement>('vPrev');
  const pen = canvas.getContext('2d', { willReadFrequently: true });
  if (!pen || preview.width === 0 || preview.height === 0) return;
  const down = Math.max(8, Math.round((across * preview.height) / preview.width));
  const small = scratchCanvas(SLOT, across, down).getContext('2d', { willReadFrequently: true })!;
  small.drawImage(preview, 0, 0, across, down);
  drawScope(pen, small.getImageData(0, 0, across, down), scope, style);
}

/**
 * Draws now where it is forced, else at most once in so many milliseconds. What would come too early comes later: the
 * last picture must not be missed.
 */
function atMostEvery(milliseconds: number, run: () => void): (force?: boolean) => void {
  let ran = Number.NEGATIVE_INFINITY;
  let due: ReturnType<typeof setTimeout> | undefined;
  const now = () => {
    clearTimeout(due);
    due = undefined;
    ran = performance.now();
    run();
  };
  return (force = false) => {
    const wait = ran + milliseconds - performance.now();
    if (force || wait <= 0) now();
    else due ??= setTimeout(now, wait);
  };
}

/** Draws the small scope, if it shows. */
export const vScopes = atMostEvery(120, () => {
  const canvas = query<HTMLCanvasElement>('#vScopeCv');
  if (canvas?.checkVisibility() && VX.scopes) draw(canvas, 192, VX.scopes, SMALL);
});

/** Draws the Colour page's scope, while the page is open. */
export const drawColourScope = atMostEvery(90, () => {
  const canvas = query<HTMLCanvasElement>('#cpScope');
  if (!canvas) return;
  // As wide as ever, and as high as it has room for.
  const { clientWidth, clientHeight } = canvas;
  const height = clientWidth > 0 ? clamp(Math.round((WIDTH * clientHeight) / clientWidth), 150, 480) : 300;
  if (canvas.height !== height) canvas.height = height;
  draw(canvas, 320, COLOUR_PAGE.scope, LARGE);
});

let closePanel: Close | null = null;

function openPanel(): Close {
  const panel = document.createElement('div');
  panel.id = 'vScopes';
  const choose = (event: Event) => {
    VX.scopes = (event.target as HTMLSelectElement).value as Scope;
    vScopes(true);
  };
  render(
    html`<select id="vScopeType" aria-label="Scope" @change=${choose}>${optionsHtml(SCOPES, VX.scopes)}</select>
      <canvas id="vScopeCv" width="288" height="150" role="img" aria-label="Scope of the picture"></canvas>`,
    panel,
  );
  byId('vPrevWrap').append(panel);
  return () => panel.remove();
}

/** Always begins with the waveform. */
export function toggleScopes(): void {
  closePanel?.();
  VX.scopes = closePanel ? null : 'wave';
  closePanel = closePanel ? null : openPanel();
  drawVideoView();
  vScopes(true);
}
