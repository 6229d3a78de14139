/** Draws the clip of a track on its lane, and the ruler above. */
import { clamp, dbToGain, hexText, THEME } from '../../shell';
import { drawTicks, fill, fitCanvas, SANS, surfaceOf } from '../editor';
import { drawMix } from './operations';
import { computeTrackPeaks, type TrackPeaks } from './peaks';
import { isMixPlaying } from './playback';
import { clipEnd, clipLength, type MixTrack, MX, mixRate, trackAudible } from './state';
import { mixSampleToX } from './timeline';
import { envelopeDbToY, envelopeGainAt, type VolumePoint } from './volume-line';

/** Between the lane's edges and the clip's box. */
export const LANE_MARGIN = 5;
/**
 * In CSS pixels, as the lane's context is scaled by k.
 */
export const POINT_RADIUS = 4.5;

const LINE_COLOUR = '#ffd23f';
const CORNER = 6;
const HANDLE = { width: 3, height: 20, inset: 3 };
const LABEL_INSET = 8;
/** A label needs this much room to say anything. */
const LEAST_LABEL = 30;
const LABEL_HEIGHT = 17;
const LABEL_TOP = 4;

/** Where the volume line moves in a lane of that height: under the clip's name. */
export function volumeLineSpan(laneHeight: number): [top: number, height: number] {
  // The top is 5 + 4 + 17 + 1 = 27, so a lane 100 high leaves 68 for the line. The pointer code
  // turns heights into levels with the same span, so a change here moves both the drawing and the
  // grabbing.
  const top = LANE_MARGIN + LABEL_TOP + LABEL_HEIGHT + 1;
  return [top, laneHeight - LANE_MARGIN - top];
}

/**
 * All measures are CSS pixels. The edges aren't cut to the canvas: a clip scrolled half away has a
 * negative left, and drawWaveform and drawLabel limit it themselves.
 */
interface Box {
  /** The clip's edges, and the part of it that can be seen. */
  left: number;
  right: number;
  width: number;
  top: number;
  height: number;
}

/**
 * The colour has to be six hex digits after the #, because the opacity is appended as two more. An
 * opacity of 0.13 becomes the byte 33.
 */
const alpha = (colour: string, opacity: number) => `${colour}${hexText([Math.round(opacity * 255)])}`;

export function drawMixLane(canvas: HTMLCanvasElement, track: MixTrack): void {
  fitCanvas(canvas);
  const surface = surfaceOf(canvas);
  if (!surface) return;
  const { context, k } = surface;
  fill(surface, THEME.panel);
  const left = mixSampleToX(track.offset);
  // A very short clip stays two pixels wide, so it can still be seen when zoomed far out.
  const right = Math.max(left + 2, mixSampleToX(clipEnd(track)));
  const height = surface.height / k - 2 * LANE_MARGIN;
  const box: Box = { left, right, width: right - left, top: LANE_MARGIN, height };
  const laneWidth = surface.width / k;
  // The background is painted by now, so a clip out of sight leaves an empty lane and not its old
  // picture.
  if (right < 0 || left > laneWidth) return;

  context.save();
  context.scale(k, k);
  context.globalAlpha = trackAudible(track) ? 1 : 0.35;
  context.beginPath();
  context.roundRect(left, box.top, box.width, height, CORNER);
  context.fillStyle = alpha(track.color, 0.13);
  context.fill();
  context.strokeStyle = alpha(track.color, 0.55);
  context.stroke();
  // The inner save holds the clipping to the rounded box, the outer one the scale and the opacity.
  // The label comes after the inner restore, so the box's corners don't cut it, yet it still fades
  // with a track that isn't heard.
  context.save();
  context.clip();
  drawWaveform(context, box, track, laneWidth);
  drawFades(context, box, track);
  if (track.envShow || track.env?.length) drawVolumeLine(context, box, track);
  drawHandles(context, box, track.color);
  context.restore();
  drawLabel(context, box, track);
  context.restore();
}

function drawWaveform(context: CanvasRenderingContext2D, box: Box, track: MixTrack, laneWidth: number): void {
  const outline = computeTrackPeaks(track, drawMix);
  // The coarse outline serves once a pixel covers more samples than one of its blocks, which keeps
  // the number of blocks read per column small.
  const peaks: TrackPeaks = MX.spp > outline.coarse.BL ? outline.coarse : outline;
  const middle = box.top + box.height / 2;
  const half = box.height / 2 - 4;
  const volume = dbToGain(track.gain);
  const length = clipLength(track);
  const sr = mixRate();
  context.fillStyle = alpha(track.color, 0.9);
  const last = Math.min(laneWidth, box.right);
  for (let x = Math.max(0, Math.floor(box.left)); x < last; x++) {
    const position = clamp((x - box.left) * MX.spp, 0, length);
    // Finds the blocks under this column, at least one. With 256 samples to a block, 1000 samples
    // to a pixel and nothing trimmed, the column from 1000 to 2000 reads blocks 3 to 7.
    const from = Math.floor((track.in + position) / peaks.BL);
    const to = Math.max(from + 1, Math.ceil((track.in + Math.min(length, position + MX.spp)) / peaks.BL));
    let low = 0;
    let high = 0;
    for (let block = from; block < Math.min(to, peaks.nb); block++) {
      low = Math.min(low, peaks.mn[block]!);
      high = Math.max(high, peaks.mx[block]!);
    }
    let gain = volume;
    // Fades are in seconds and position counts from the clip's start: 24000 samples into a fade of
    // 2 s at 48000 gives 0.25. The volume line counts in the source instead, so it needs track.in
    // added.
    if (track.fin) gain *= Math.min(1, position / (track.fin * sr));
    if (track.fout) gain *= Math.min(1, (length - position) / (track.fout * sr));
    if (track.env) gain *= envelopeGainAt(track, track.in + position);
    const top = middle - Math.min(1, high * gain) * half;
    const bottom = middle - Math.max(-1, low * gain) * half;
    // At least one pixel high and touching the middle, so silence shows as a thin line.
    context.fillRect(x, Math.min(top, middle - 0.5), 1, Math.max(1, bottom - top));
  }
}

function drawFades(context: CanvasRenderingContext2D, box: Box, { fin, fout, color }: MixTrack): void {
  const bottom = box.top + box.height;
  const pixels = (seconds: number) => (seconds * mixRate()) / MX.spp;
  context.strokeStyle = alpha(color, 0.9);
  context.lineWidth = 1.2;
  context.beginPath();
  if (fin) {
    context.moveTo(box.left, bottom);
    context.lineTo(box.left + pixels(fin), box.top);
  }
  if (fout) {
    context.moveTo(box.right - pixels(fout), box.top);
    context.lineTo(box.right, bottom);
  }
  context.stroke();
}

function drawVolumeLine(context: CanvasRenderingContext2D, box: Box, track: MixTrack): void {
  // A track without points gets a flat line at 0 dB. It is only drawn, not stored, so no dot
  // appears on it.
  const points: readonly VolumePoint[] = track.env?.length ? track.env : [[track.in, 0]];
  const span = volumeLineSpan(box.height + 2 * LANE_MARGIN);
  const y = (level: number) => envelopeDbToY(level, ...span);
  // Points are kept as source positions, so they stay with the sound when the clip is trimmed:
  // with in 400 and offset 5400, the point 500 lies at 5500 on the timeline.
  const x = (position: number) => mixSampleToX(track.offset + position - track.in);
  context.save();
  // Multiplied, not set, so that a track that isn't heard stays dim: 0.35 * 0.55 is about 0.19.
  context.globalAlpha *= track.envShow ? 1 : 0.55;
  context.strokeStyle = context.fillStyle = LINE_COLOUR;
  context.lineWidth = track.envShow ? 2 : 1.2;
  context.beginPath();
  // The first and the last level run on to the clip's edges, as they do in the sound.
  context.moveTo(box.left, y(points[0]![1]));
  for (const [position, level] of points) context.lineTo(x(position), y(level));
  context.lineTo(box.right, y(points.at(-1)![1]));
  context.stroke();
  if (track.envShow && track.env) {
    for (const [position, level] of track.env) {
      context.beginPath();
      context.arc(x(position), y(level), POINT_RADIUS, 0, 2 * Math.PI);
      context.fill();
    }
  }
  context.restore();
}

function drawHandles(context: CanvasRenderingContext2D, box: Box, colour: string): void {
  const y = box.top + (box.height - HANDLE.height) / 2;
  context.fillStyle = alpha(colour, 0.7);
  context.fillRect(box.left + HANDLE.inset, y, HANDLE.width, HANDLE.height);
  context.fillRect(box.right - HANDLE.inset - HANDLE.width, y, HANDLE.width, HANDLE.height);
}

/** "Lead vocal  ·  take 2 of 3  ·  group 1  ·  fx" */
export function clipLabel({ name, takes, take, group, fx }: MixTrack): string {
  const parts = [name];
  // Takes count from 0, so take 1 reads "take 2".
  if (takes) parts.push(`take ${take + 1} of ${takes.length}`);
  if (group) parts.push(`group ${group}`);
  if (fx && Object.values(fx).some(Boolean)) parts.push('fx');
  return parts.join('  ·  ');
}

function drawLabel(context: CanvasRenderingContext2D, box: Box, track: MixTrack): void {
  // Starts at the visible edge, so the name stays in sight while the clip's beginning is scrolled
  // away: a left of -300 still gives 8.
  const x = Math.max(0, box.left) + LABEL_INSET;
  const room = box.right - x - 6;
  if (room < LEAST_LABEL) return;
  const text = clipLabel(track);
  context.font = `600 11px ${SANS}`;
  context.textBaseline = 'top';
  const width = Math.min(room, context.measureText(text).width + 10);
  context.save();
  context.beginPath();
  context.roundRect(x, box.top + LABEL_TOP, width, LABEL_HEIGHT, 4);
  context.fillStyle = 'rgba(17,22,28,.82)';
  context.fill();
  context.clip();
  context.fillStyle = track.color;
  context.fillText(text, x + 5, box.top + 7);
  // The same words in white on top make the track's colour light enough to read.
  context.fillStyle = 'rgba(255,255,255,.4)';
  context.fillText(text, x + 5, box.top + 7);
  context.restore();
}

export function drawMixRuler(canvas: HTMLCanvasElement): void {
  fitCanvas(canvas);
  const surface = surfaceOf(canvas);
  if (!surface) return;
  fill(surface, THEME.panel2);
  if (MX.tracks.length === 0) return;
  drawTicks(surface, MX.viewStart / mixRate(), MX.spp / mixRate());
  const { context, height, k } = surface;
  // Unlike the lane, the ruler isn't scaled, so each measure is multiplied by k.
  const x = mixSampleToX(MX.cursor) * k;
  // While it plays, the playhead has the stage.
  context.fillStyle = isMixPlaying() ? THEME.faint : THEME.head;
  context.beginPath();
  context.moveTo(x - 5 * k, height - 7 * k);
  context.lineTo(x + 5 * k, height - 7 * k);
  context.lineTo(x, height);
  context.fill();
}
