/** Brings the view's controls in line with the clip, and draws it. */
import { byId, clamp, formatTime, keepFocus, queryAll } from '../../shell';
import { drawOverview, drawRuler, drawWave, render, updateUI } from './operations';
import { isPlaying, playPosition } from './playback';
import { placeSpectralBar } from './pointer/spectral-bar';
import { isRecording } from './record';
import { A, chosenPart } from './state';

const NEED_SELECTION = ['bCut', 'bCopy', 'bDel', 'bTrim', 'bSilence', 'bZsel'];
/**
 * These need at least one sample: a clip that is open but empty leaves them disabled.
 */
const NEED_SOUND = [
  ...['bPlay', 'bStop', 'bStart', 'bEnd', 'bExport', 'bAll', 'bInsert'],
  ...['bZin', 'bZout', 'bZfit', 'bInsFile', 'bMark', 'bSpec'],
];
const TIME_FIELDS = ['fStart', 'fEnd', 'fLen'];

/** "44.1 kHz · Stereo · 0:05.000" */
export function clipFacts(rate: number, channels: number, samples: number): string {
  // Whole kilohertz go without a decimal: 48000 gives "48", 44100 gives "44.1".
  const kilohertz = (rate / 1000).toFixed(rate % 1000 === 0 ? 0 : 1);
  // One channel reads index 0, "Mono"; from three on the lookup finds nothing and the count is
  // written out.
  const layout = ['Mono', 'Stereo'][channels - 1] ?? `${channels} channels`;
  return `${kilohertz} kHz · ${layout} · ${formatTime(samples / rate)}`;
}

function enable(ids: readonly string[], enabled: boolean): void {
  for (const id of ids) byId<HTMLButtonElement | HTMLInputElement>(id).disabled = !enabled;
}

function showName(): void {
  const field = byId<HTMLInputElement>('fileName');
  field.hidden = !A.ch;
  // While the field has focus, its text stays as typed, and the width below follows that text, not
  // `A.name`.
  if (field !== document.activeElement) field.value = A.name;
  field.style.setProperty('--chars', String(clamp(field.value.length + 1, 4, 48)));
}

/**
 * An undefined `label` means that this history is empty: the button is disabled and its title
 * names no edit. With the label "Record" it reads "Undo Record (Ctrl+Z)".
 */
function showHistory(id: 'bUndo' | 'bRedo', verb: string, shortcut: string, label: string | undefined): void {
  const button = byId<HTMLButtonElement>(id);
  button.disabled = label === undefined;
  button.title = `${label === undefined ? verb : `${verb} ${label}`} (${shortcut})`;
}

/** Shows a time in a field, unless somebody is typing there. */
function showTime(id: string, text: string): void {
  const field = byId<HTMLInputElement>(id);
  if (field !== document.activeElement) field.value = text;
}

export function updateReadouts(): void {
  if (!A.ch) return;
  const time = (samples: number) => formatTime(samples / A.sr);
  // Without a selection both ends are the cursor, so the length shows as zero and the sliders
  // announce a single time.
  const { a, b } = A.sel ?? { a: A.cursor, b: A.cursor };
  if (!isRecording())
    byId('tc').textContent = time(isPlaying() ? playPosition() : (chosenPart()?.a ?? A.cursor));
  showTime('fStart', time(a));
  showTime('fEnd', time(b));
  showTime('fLen', time(b - a));
  for (const id of ['wave', 'ruler']) {
    const slider = byId(id);
    slider.ariaValueMax = String(A.len / A.sr);
    slider.ariaValueNow = String(a / A.sr);
    slider.ariaValueText = a === b ? time(a) : `${time(a)} to ${time(b)}`;
  }
}

/**
 * The id of the frame that is requested but not yet drawn; 0 when none is, as real ids are never
 * 0.
 */
let frame = 0;

function renderFrame(): void {
  // Reset before the hidden check: if the early return left the old id here, no later `render`
  // could request a frame again.
  frame = 0;
  if (byId('view-audio').hidden) return;
  drawRuler();
  drawWave();
  drawOverview();
  updateReadouts();
  placeSpectralBar();
}

export function installRefresh(): void {
  render.provide(() => {
    // However often `render` is called before the next frame, the view is drawn once, with the
    // state as it is by then.
    if (frame === 0) frame = requestAnimationFrame(renderFrame);
  });
  updateUI.provide(() => {
    const hasSound = A.ch !== null && A.len > 0;
    showName();
    keepFocus(byId('view-audio'), () => {
      byId('empty').hidden = A.ch !== null;
    });
    byId('fileMeta').textContent = A.ch ? clipFacts(A.sr, A.ch.length, A.len) : '';
    for (const button of queryAll<HTMLButtonElement>('.fx', byId('rack'))) button.disabled = !A.ch;
    enable(TIME_FIELDS, A.ch !== null);
    // `updateReadouts` returns at once without a clip, so the last clip's times would stay if they
    // weren't cleared here.
    if (!A.ch) {
      for (const id of TIME_FIELDS) byId<HTMLInputElement>(id).value = '';
      byId('tc').textContent = formatTime(0);
    }
    enable(NEED_SELECTION, A.sel !== null);
    enable(NEED_SOUND, hasSound);
    // Pasting needs an open clip and something copied, but no sound in the clip, so `hasSound`
    // isn't asked.
    enable(['bPaste'], A.ch !== null && A.clip !== null);
    showHistory('bUndo', 'Undo', 'Ctrl+Z', A.undo.at(-1)?.label);
    showHistory('bRedo', 'Redo', 'Ctrl+Shift+Z', A.redo.at(-1)?.label);
    render();
  });
}
