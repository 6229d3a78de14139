/** Turns a loop into a song by repeating its first bars. */
import { html } from 'lit-html';
import { byId, type Choice, fieldRow, openDialog, optionsHtml, showToast } from '../../../shell';
import { ksSyncUi } from '../operations';
import { ksStop } from '../playback';
import { ksPushUndo, ksSave, ksUndo } from '../song';
import { KS, SONG_BARS, STEPS_PER_BAR, songSteps } from '../state';
import { copiesLater } from '../view/notes';

/** Repeats the first bars in every part until the song has so many. */
export function repeatBars(first: number, bars: number): void {
  // `first` counts bars and everything below works in steps: 2 bars cut the notes at step 32.
  const steps = first * STEPS_PER_BAR;
  // This has to come before the loop, because `songSteps()` reads `KS.bars` to work out how many
  // copies are needed.
  KS.bars = bars;
  for (const part of KS.parts) {
    // Only the start decides, so a note that begins before the cut and rings past it is kept.
    const repeated = part.notes.filter(({ s }) => s < steps);
    // From 2 bars to 16 this is 256 / 32 = 8 rounds, the first of them at offset 0.
    const times = Math.ceil(songSteps() / steps);
    part.notes = Array.from({ length: times }, (_, i) => copiesLater(repeated, i * steps)).flat();
  }
  // The selection holds note objects, and those past the cut are no longer in any part.
  KS.sel.clear();
}

/**
 * How many bars hold notes. One that rings on for up to half of the next bar, as a last chord does, doesn't make that
 * one more.
 */
export function barsWithNotes(): number {
  // A note at step 56 of length 16 gives max(3 + 1, ceil(4.5 - 0.5)) = 4 bars. The first term
  // makes a short note count the bar it starts in: at step 64 with length 1, the second alone
  // would give 4, not 5.
  const bars = KS.parts.flatMap(({ notes }) =>
    notes.map(({ s, l }) =>
      Math.max(Math.floor(s / STEPS_PER_BAR) + 1, Math.ceil((s + l) / STEPS_PER_BAR - 0.5)),
    ),
  );
  // Starting from 0 gives a song without notes 0 bars.
  return bars.reduce((most, one) => Math.max(most, one), 0);
}

const inBars = (counts: readonly number[]): Choice[] =>
  counts.map((count) => [count, count === 1 ? '1 bar' : `${count} bars`]);

export function ksLongerDialog(): void {
  const first = SONG_BARS.filter((count) => count <= Math.max(8, KS.bars));
  // The shortest choice that covers all notes; if none does, the song's present length.
  const filled = first.find((count) => count >= barsWithNotes()) ?? KS.bars;
  const lengths = SONG_BARS.filter((count) => count >= Math.max(8, KS.bars));
  // Suggests at least double: 4 bars suggest 16, 16 suggest 32. At 64 nothing longer is on offer,
  // so it stays 64.
  const longer = lengths.find((count) => count >= Math.max(16, 2 * KS.bars)) ?? KS.bars;
  const repeat = (close: () => void) => {
    const chosenIn = (id: string) => Number(byId<HTMLSelectElement>(id).value);
    const bars = chosenIn('ksLongTo');
    ksStop();
    // The undo step must be taken before `repeatBars` replaces the notes and the length.
    ksPushUndo();
    repeatBars(chosenIn('ksLongFrom'), bars);
    ksSyncUi();
    ksSave();
    close();
    showToast(`The song is now ${bars} bars long.`, '', { label: 'Undo', fn: ksUndo });
  };
  openDialog({
    title: 'Make the song longer',
    width: 460,
    body: html`<p class="muted">Copies the first bars over and over until the song is as long as you want, for every part. Great for turning a loop into a full song you can then change.</p>
      <div class="cols">
        ${fieldRow('Repeat the first', html`<select id="ksLongFrom">${optionsHtml(inBars(first), filled)}</select>`, 'ksLongFrom')}
        ${fieldRow('Until the song is', html`<select id="ksLongTo">${optionsHtml(inBars(lengths), longer)}</select>`, 'ksLongTo')}
      </div>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      { label: 'Repeat', cls: 'primary', onClick: repeat },
    ],
  });
}
