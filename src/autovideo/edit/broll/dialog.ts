/** B-roll for the open video. */
import { html } from 'lit-html';
import { whereSpeechGoes } from '../../../audio/dsp';
import { stockFailureText } from '../../../library';
import {
  type Choice,
  clamp,
  counted,
  failureCode,
  isCancel,
  openDialog,
  selectRow,
  showToast,
  withProgress,
} from '../../../shell';
import { UNDO_ACTION, vDuration, vPause } from '../../../video/core';
import { listeningModel, mainTrackHasSound, spokenWords } from '../../listening';
import { copyOfOpen, dropCopy, putInPlace } from '../copy';
import { vAutoBroll } from './add';

/**
 * Asks how many clips are wanted, listens to the speech and has matching clips laid over it. All
 * the work is done on a copy of the open video, which takes its place only once clips have been
 * added. The number of overlays before and after tells how many there are, also when the run
 * breaks off halfway.
 */
const AMOUNTS: readonly Choice[] = [
  ['few', 'A few'],
  ['some', 'Some'],
  ['lots', 'Lots'],
];
/** Seconds of the video for each clip. */
const SECONDS_EACH: Record<string, number> = { few: 15, some: 9, lots: 5 };
const MOST = 16;

/**
 * No failure means that the searches went through but nothing suitable turned up.
 */
function whyNone(failure: unknown): string {
  if (!failure) return 'No matching clips found.';
  if (failureCode(failure) === 'download') return "Couldn't download the clips. Check your connection.";
  return stockFailureText(failure);
}

async function run(amount: string): Promise<void> {
  const copy = copyOfOpen();
  let failure: unknown;
  let heard = false;
  const before = copy.ovl.length;
  try {
    await withProgress('Adding B-roll', async ({ set: report }, signal) => {
      report(0.02, 'Listening…');
      // Listening fills the bar from 0.02 to 0.42, so half of it shows as 0.22. The clips go on
      // from 0.45; `p1` is their share of the bar, not its end.
      const tell = (fraction: number, text: string) => report(0.02 + 0.4 * fraction, text || 'Listening…');
      const words = await spokenWords(copy, tell, signal);
      heard = words.length > 0;
      // At 120 seconds 'some' gives 13 clips, while 'lots' would give 24 and is held at 16. Very
      // short videos still get one.
      const max = clamp(Math.round(vDuration(copy) / SECONDS_EACH[amount]!), 1, MOST);
      // Called for each moment that fails while the search goes on, so the last failure is the one
      // explained.
      const onFailure = (error: unknown) => {
        failure = error;
      };
      if (heard) await vAutoBroll(words, { max, p0: 0.45, p1: 0.55, onFailure }, { report, signal }, copy);
    });
  } catch (error) {
    // What it has added until then is kept.
    if (copy.ovl.length > before) putInPlace(copy);
    else dropCopy(copy);
    if (isCancel(error)) return;
    console.error('[b-roll]', error);
    showToast("Couldn't add B-roll. Check your connection.", 'warn');
    return;
  }
  // Overlays that the video had before, B-roll of an earlier run included, don't count.
  const added = copy.ovl.length - before;
  if (added > 0) {
    putInPlace(copy);
    showToast(`Added ${counted(added, 'B-roll clip')}`, '', UNDO_ACTION);
    return;
  }
  if (!heard) showToast('No speech was found.', 'warn');
  else showToast(whyNone(failure));
}

export function vBrollDialog(): void {
  if (!mainTrackHasSound()) {
    showToast('Add a video where someone talks first.');
    return;
  }
  vPause();
  // Lives as long as this dialog: the select writes it and the button reads it.
  let amount = 'some';
  openDialog({
    title: 'Auto B-roll',
    sub: "Velmoran listens to what's said and covers some moments with matching stock clips, like a coffee shot when you say “coffee”.",
    width: 440,
    body: () =>
      html`${selectRow('brN', 'How many', AMOUNTS, amount, (value) => {
        amount = value;
      })}<p class="note">${whereSpeechGoes(listeningModel())}</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Add B-roll',
        cls: 'primary',
        onClick(close) {
          close();
          void run(amount);
        },
      },
    ],
  });
}
