/** Brings the view in line with the mix. */
import { render } from 'lit-html';
import { byId, counted, formatTime, keepFocus, listen, queryAll } from '../../shell';
import { meterPosition } from '../editor';
import { drawMixLane, drawMixRuler } from './lane-drawing';
import { isLaneDragged } from './lane-pointer';
import { mixView } from './mix-view';
import { drawMix, mixFrame, renderMixRows } from './operations';
import { isMixPlaying, isMixRecording, mixPosition } from './playback';
import { recordedDb } from './recording';
import { MX, mixLength, mixRate } from './state';
import { fitWhenSeen, followPlayhead, measureTimeline, mixSampleToX } from './timeline';

const OUT_OF_SIGHT = -9999;
/** From here on, the microphone's sound is cut off at its peaks. */
const CLIPPING = meterPosition(-0.1);

let frame = 0;

export function isMixShown(): boolean {
  return !byId('view-mix').hidden;
}

/** "6 tracks · 2:14.500" */
function mixFacts(): string {
  const count = MX.tracks.length;
  if (count === 0) return '';
  return `${counted(count, 'track')} · ${formatTime(mixLength() / mixRate())}`;
}

/** Every control, but nothing that is drawn. */
export function updateMixButtons(): void {
  keepFocus(byId('view-mix'), (section) => render(mixView(), section));
  byId('mMeta').textContent = mixFacts();
}

/** These lie over the lanes and the ruler, so that playing draws nothing anew. */
function placeLine(id: string, sample: number | null): void {
  const x = sample === null ? -1 : mixSampleToX(sample);
  byId(id).style.transform = `translateX(${x < 0 ? OUT_OF_SIGHT : x.toFixed(1)}px)`;
}

/** The share of the microphone's level that is left on the next frame. */
const FALL = 0.96;

let shownLevel = 0;

function showLevel(): void {
  const level = meterPosition(recordedDb());
  shownLevel = Math.max(level, shownLevel * FALL);
  const bar = byId('mLevel');
  bar.style.transform = `scaleX(${shownLevel.toFixed(3)})`;
  if (level > CLIPPING) bar.classList.add('clipped');
}

function showPosition(): void {
  const position = mixPosition();
  placeLine('mCursor', MX.cursor);
  for (const id of ['mPlayhead', 'mHeadMark']) placeLine(id, isMixPlaying() ? position : null);
  byId('mTc').textContent = formatTime(position / mixRate());
  if (isMixRecording()) showLevel();
  // What plays would be read out all the time.
  if (isMixPlaying()) return;
  const ruler = byId('mRuler');
  ruler.ariaValueMax = String(mixLength() / mixRate());
  ruler.ariaValueNow = String(position / mixRate());
  ruler.ariaValueText = formatTime(position / mixRate());
}

function drawFrame(): void {
  frame = 0;
  if (!isMixShown()) return;
  fitWhenSeen();
  queryAll<HTMLCanvasElement>('.mlane', byId('mRows')).forEach((lane, index) => {
    const track = MX.tracks[index];
    if (track) drawMixLane(lane, track);
  });
  drawMixRuler(byId<HTMLCanvasElement>('mRuler'));
  showPosition();
  byId('mMeta').textContent = mixFacts();
}

export function installMixRefresh(): void {
  drawMix.provide(() => {
    if (frame === 0) frame = requestAnimationFrame(drawFrame);
  });
  renderMixRows.provide(() => {
    updateMixButtons();
    drawMix();
  });
  mixFrame.provide(() => {
    if (!isMixShown()) return;
    if (!isLaneDragged() && followPlayhead(mixPosition())) drawMix();
    else showPosition();
  });
  updateMixButtons();
  new ResizeObserver(() => {
    measureTimeline();
    drawMix();
  }).observe(byId('mRuler'));
  // A canvas keeps the stand-in for a typeface that had not arrived yet.
  listen(document.fonts, 'loadingdone', drawMix);
}
