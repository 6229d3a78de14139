/** The main canvas: waveform or spectrogram, and over it all that belongs to a place in the clip. */
import { clamp, formatTime, THEME } from '../../../shell';
import type { SampleRange } from '../../dsp';
import { fselOn } from '../clip';
import { render } from '../operations';
import { isPlaying, playPosition } from '../playback';
import { pointing } from '../pointer/pointing';
import { A, chosenPart } from '../state';
import { sampleToX, xToSample } from '../zoom';
import { fractionOfFreq } from './frequencies';
import { lanesOf } from './lanes';
import { measurePeaks } from './measure-peaks';
import { drawSpectrogram } from './spectrogram';
import { dashedLine, fill, MONO, SANS, type Surface, surfaceOf, uprightLine } from './surface';
import { drawBars } from './wave-bars';
import { drawLine } from './wave-line';

/** On the spectrogram's own colours. */
const SPEC_SELECTION = 'rgba(122,179,236,.22)';
/**
 * Translucent, so that the spectrogram stays readable inside the box.
 */
const BOX_FILL = 'rgba(227,197,140,.16)';
const GRIP = 'rgba(11,14,18,.6)';
const BUBBLE = 'rgba(11,14,18,.88)';

/**
 * The order of the calls is the order of the layers. The spectrogram fills the whole canvas, so
 * its selection has to come after it, while the waveform is drawn over its selection.
 */
export function drawMainCanvas(): void {
  const surface = surfaceOf('wave');
  if (!surface) return;
  fill(surface, THEME.panel);
  if (!A.ch || A.len === 0) {
    drawInvitation(surface);
    return;
  }
  const { context, width, height, k } = surface;
  if (A.view === 'spec') {
    drawSpectrogram(surface, A.ch);
    if (A.sel) drawSpectrogramSelection(surface, A.sel, A.ch.length);
  } else if (A.sel) {
    fillRange(surface, A.sel, THEME.sel);
  }
  // Covers whatever the layers before have painted beyond the clip's end, in both views.
  const end = sampleToX(A.len) * k;
  if (end < width) {
    context.fillStyle = THEME.deep;
    context.fillRect(end, 0, width - end, height);
  }
  if (A.view === 'wave') {
    drawLaneLines(surface, A.ch.length);
    // A.spp counts samples per CSS pixel, this counts them per backing pixel: 1.5 at a k of 2
    // gives 0.75. Bars need at least one sample per column, so below that a line is drawn.
    const samplesPerColumn = A.spp / k;
    if (samplesPerColumn < 1) {
      drawLine(surface, A.ch, A.viewStart, samplesPerColumn);
    } else {
      measurePeaks(A.ch, render);
      drawBars(surface, A.ch, A.viewStart, samplesPerColumn);
    }
  }
  drawMarkers(surface);
  const part = chosenPart();
  if (part) drawHandles(surface, part);
  else drawCursor(surface);
  drawBubbles(surface);
  if (isPlaying()) drawPlayhead(surface, sampleToX(playPosition()) * k);
}

function drawInvitation({ context, width, height, k }: Surface): void {
  context.fillStyle = THEME.faint;
  context.font = `${13 * k}px ${SANS}`;
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  context.fillText('Drop a file here', width / 2, height / 2);
  // The context keeps its settings between drawings, and drawBubble relies on text that begins at
  // its x.
  context.textAlign = 'start';
}

function fillRange({ context, height, k }: Surface, { a, b }: SampleRange, colour: string): void {
  const from = sampleToX(a) * k;
  context.fillStyle = colour;
  // A selection narrower than a backing pixel still shows as one.
  context.fillRect(from, 0, Math.max(1, sampleToX(b) * k - from), height);
}

/**
 * With a band of frequencies chosen, the selection is a box in each channel's lane; otherwise it
 * is a wash over the full height.
 */
function drawSpectrogramSelection(surface: Surface, sel: SampleRange, channels: number): void {
  if (!fselOn() || !A.fsel) {
    fillRange(surface, sel, SPEC_SELECTION);
    return;
  }
  const { context, k } = surface;
  const from = sampleToX(sel.a) * k;
  const size = Math.max(1, sampleToX(sel.b) * k - from);
  // Fractions run downwards from the highest frequency, so the band's upper limit gives the
  // smaller one and low - high is positive.
  const high = fractionOfFreq(A.fsel.hi, A.sr);
  const low = fractionOfFreq(A.fsel.lo, A.sr);
  context.fillStyle = BOX_FILL;
  context.strokeStyle = THEME.brass;
  context.lineWidth = 1.5 * k;
  context.setLineDash([5 * k, 4 * k]);
  for (const { top, height } of lanesOf(surface, channels)) {
    context.fillRect(from, top + high * height, size, (low - high) * height);
    context.strokeRect(from, top + high * height, size, (low - high) * height);
  }
  context.setLineDash([]);
}

function drawLaneLines(surface: Surface, channels: number): void {
  const { context, width, k } = surface;
  const line = (y: number, colour: string, thickness: number) => {
    context.fillStyle = colour;
    context.fillRect(0, Math.round(y), width, thickness);
  };
  const thin = Math.max(1, Math.round(k));
  for (const { top, centre, half } of lanesOf(surface, channels)) {
    // A sample of 1 reaches `half` away from the centre, so these lines mark amplitudes of 0.5 and
    // -0.5.
    line(centre - half / 2, THEME.grid, thin);
    line(centre + half / 2, THEME.grid, thin);
    line(centre, THEME.line, thin);
    if (top > 0) line(top, THEME.line2, thin);
  }
}

function drawMarkers(surface: Surface): void {
  const { context, width, k } = surface;
  context.fillStyle = THEME.brass;
  context.globalAlpha = 0.55;
  for (const marker of A.markers) {
    const x = sampleToX(marker) * k;
    if (x >= -1 && x <= width) dashedLine(surface, x, 4, 8);
  }
  context.globalAlpha = 1;
}

function drawHandles(surface: Surface, sel: SampleRange): void {
  const { context, width, height, k } = surface;
  for (const sample of [sel.a, sel.b]) {
    const x = sampleToX(sample) * k;
    // The handle reaches 5 CSS pixels to either side of its line, so beyond 10 nothing of it could
    // show.
    if (x < -10 * k || x > width + 10 * k) continue;
    context.fillStyle = THEME.selEdge;
    uprightLine(surface, x, 0, height);
    // At the clip's ends the handle stays whole.
    const middle = x < -k || x > width + k ? x : clamp(x, 5 * k, width - 5 * k);
    // With x at 0 the middle is at 5 * k and the handle spans 0 to 10 * k. An edge more than one
    // CSS pixel outside keeps its true place, so its handle slides out of view when scrolling.
    context.beginPath();
    context.roundRect(middle - 5 * k, height / 2 - 14 * k, 10 * k, 28 * k, 4 * k);
    context.fill();
    context.fillStyle = GRIP;
    for (const offset of [-1.5, 0.5]) context.fillRect(middle + offset * k, height / 2 - 6 * k, k, 12 * k);
  }
}

function drawCursor(surface: Surface): void {
  const { context, k } = surface;
  context.fillStyle = THEME.fg;
  context.globalAlpha = 0.85;
  dashedLine(surface, sampleToX(A.cursor) * k, 3, 6);
  context.globalAlpha = 1;
}

/** What a drag has selected, or the time under the mouse. */
function drawBubbles(surface: Surface): void {
  const { context, height, k } = surface;
  const { drag, hoverX } = pointing;
  if (drag) {
    // While a drag goes on, the time under the mouse stays hidden, even when nothing is selected
    // yet.
    if (!A.sel) return;
    const { a, b } = A.sel;
    drawBubble(surface, formatTime((b - a) / A.sr), sampleToX((a + b) / 2) * k, THEME.selEdge);
  } else if (hoverX !== null && !isPlaying()) {
    context.fillStyle = THEME.muted;
    context.globalAlpha = 0.5;
    uprightLine(surface, hoverX * k, 0, height);
    context.globalAlpha = 1;
    // Beyond the clip's end the bubble keeps showing the clip's full length, while the line still
    // follows the mouse.
    const sample = clamp(xToSample(hoverX), 0, A.len);
    drawBubble(surface, formatTime(sample / A.sr), hoverX * k, THEME.fg);
  }
}

function drawBubble({ context, width, k }: Surface, text: string, centre: number, colour: string): void {
  context.font = `500 ${11 * k}px ${MONO}`;
  // The font must be set before measuring. The 12 * k are the padding, 6 * k on each side of the
  // text.
  const size = context.measureText(text).width + 12 * k;
  // Keeps the bubble 2 CSS pixels inside the canvas. The inner maximum stops the upper limit from
  // falling below the lower one, so on a canvas too narrow for the text the bubble starts at the
  // left.
  const x = clamp(centre - size / 2, 2 * k, Math.max(2 * k, width - size - 2 * k));
  context.fillStyle = BUBBLE;
  context.beginPath();
  context.roundRect(x, 6 * k, size, 19 * k, 4 * k);
  context.fill();
  context.fillStyle = colour;
  context.textBaseline = 'middle';
  context.fillText(text, x + 6 * k, 16 * k);
}

/**
 * Comes last in drawMainCanvas and so lies over everything else. The tip of the triangle is at x +
 * 0.5 * k, the middle between its corners at x - 5 * k and x + 6 * k; filling closes the path by
 * itself.
 */
function drawPlayhead(surface: Surface, x: number): void {
  const { context, height, k } = surface;
  context.fillStyle = THEME.head;
  uprightLine(surface, x, 0, height, 1.5);
  context.beginPath();
  context.moveTo(x - 5 * k, 0);
  context.lineTo(x + 6 * k, 0);
  context.lineTo(x + 0.5 * k, 7 * k);
  context.fill();
}
