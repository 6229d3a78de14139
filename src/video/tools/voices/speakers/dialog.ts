/** "Find speakers": what can be done once it is known who speaks when. */
import { html } from 'lit-html';
import { counted, type DialogButton, isCancel, openDialog, showToast, withProgress } from '../../../../shell';
import { chapterKey, edit, mediaOf, type TextItem, UNDO_ACTION, VX, vPause } from '../../../core';
import { mcBySpeaker } from '../multicam/switches';
import { findSpeakers } from './detect';
import type { SpeakerTurn } from './turns';

/**
 * A seventh speaker, `spk` 6, gets the first colour again, as the index wraps round at the end of
 * this list.
 */
const SPEAKER_COLOURS = ['#ffd23f', '#5ef0ff', '#ff8fd0', '#8dff8a', '#ffad5e', '#b9a4ff'] as const;

/** Who speaks longest between two times; none when nobody does. */
export function speakerDuring(turns: readonly SpeakerTurn[], from: number, to: number): number | null {
  // Seconds of speech inside the range, added up for each speaker, so several short turns can
  // outweigh one long one.
  const times = new Map<number, number>();
  let longest: number | null = null;
  for (const { s, e, spk } of turns) {
    const shared = Math.min(e, to) - Math.max(s, from);
    // A turn that ends before the range, or only touches it, shares nothing. Kept out of the map,
    // it can't win, and the answer stays null when nobody speaks.
    if (shared <= 0) continue;
    times.set(spk, (times.get(spk) ?? 0) + shared);
  }
  for (const [spk, time] of times) {
    // Only a longer time replaces the leader, so a tie goes to whoever is heard first in the
    // range.
    if (longest === null || time > times.get(longest)!) longest = spk;
  }
  return longest;
}

/**
 * Also decides whether the dialog offers to colour captions at all.
 */
const ownCaptions = (): TextItem[] => VX.texts.filter(({ cap, lang2 }) => cap && !lang2);

function colourCaptions(turns: readonly SpeakerTurn[]): void {
  edit(() => {
    for (const caption of ownCaptions()) {
      const speaker = speakerDuring(turns, caption.start, caption.start + caption.dur);
      // A caption during which nobody speaks keeps the colour it has.
      if (speaker === null) continue;
      const colour = SPEAKER_COLOURS[speaker % SPEAKER_COLOURS.length]!;
      // A caption that has `hl` shows its speaker there, and its `color` is left alone.
      if (caption.hl) caption.hl = colour;
      else caption.color = colour;
    }
  });
  showToast('Each speaker now has their own caption colour', '', UNDO_ACTION);
}

function markSpeakers(turns: readonly SpeakerTurn[]): void {
  edit(() => {
    // Turns of the same speaker can follow one another after a pause, and only the first of them
    // counts: speakers 0, 1, 1, 2 make three changes. The first turn has none before it and is
    // kept.
    const changes = turns.filter(({ spk }, i) => spk !== turns[i - 1]?.spk);
    const chapters = changes.map(({ s, spk }) => [chapterKey(s), `Speaker ${spk + 1}`] as const);
    // The set drops a time that already has a marker. Without the comparison, numbers would be
    // sorted as text, 10 before 9.
    VX.markers = [...new Set([...VX.markers, ...changes.map(({ s }) => s)])].sort((a, b) => a - b);
    // Spread last, the speakers' names replace chapters that have the same key.
    VX.chapters = { ...VX.chapters, ...Object.fromEntries(chapters) };
  });
  showToast('Markers show where each speaker starts', '', UNDO_ACTION);
}

export async function vSpeakers(): Promise<void> {
  const hasSound = VX.v1.some((clip) => mediaOf(clip)?.kind === 'video' && mediaOf(clip)?.hasAudio);
  if (!hasSound && VX.audio.length === 0) {
    showToast('Add a video where people talk first.');
    return;
  }
  vPause();
  try {
    const turns = await withProgress('Finding who is talking', (dialog, signal) =>
      findSpeakers((fraction, text) => dialog.set(fraction, text), signal),
    );
    if (turns.length === 0) showToast('No speech was found.', 'warn');
    else offer(turns);
  } catch (error) {
    // Who cancels needs no message; any other failure gets one.
    if (!isCancel(error)) showToast("Couldn't analyse the speakers. Check your connection.", 'warn');
  }
}

function offer(turns: readonly SpeakerTurn[]): void {
  const then = (label: string, run: (turns: readonly SpeakerTurn[]) => void, cls = ''): DialogButton => ({
    label,
    cls,
    onClick(close) {
      // The dialog goes first, so that what follows doesn't run beneath it.
      close();
      run(turns);
    },
  });
  const buttons = [then('Close', () => {})];
  if (ownCaptions().length > 0) buttons.push(then('Colour captions by speaker', colourCaptions));
  // With two or more camera angles, switching them takes the place of the markers; a project
  // without `mc` counts as having none.
  buttons.push(
    (VX.mc?.angles.length ?? 0) > 1
      ? then('Switch cameras by speaker', mcBySpeaker, 'primary')
      : then('Add speaker markers', markSpeakers, 'primary'),
  );
  openDialog({
    title: `${counted(new Set(turns.map(({ spk }) => spk)).size, 'speaker')} found`,
    width: 440,
    body: html`<p class="muted">${counted(turns.length, 'turn')}. What should Velmoran do with them?</p>`,
    buttons,
  });
}
