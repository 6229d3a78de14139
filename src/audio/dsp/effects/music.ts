/** "Music": songs taken apart, and singing put in tune. */
import { formatTime, operation } from '../../../shell';
import { sendToMixer } from '../forward';
import {
  isolateVocals,
  type Quality,
  STEM_LABELS,
  type StemId,
  separateVocals,
  toMono,
} from '../models/separate';
import type { CleanMode } from '../models/vocal-clean-up';
import type { GapMode } from '../models/vocal-gaps';
import { autoTune } from '../singing/auto-tune';
import type { Channels } from '../types';
import { choice } from './params';
import type { EffectDef, EffectRun, EffectValues } from './types';

/** Shows the sung notes of the open clip, to be dragged to where they belong. */
export const openPitchEditor = operation<() => void>('openPitchEditor');

/** As many channels as the song had, two at most. */
const like = async (song: Channels, made: Channels) => (song.length === 1 ? toMono(made) : made);

/** Four tracks in the mixer, or one of the stems in place of the song. */
const runStemsEffect: EffectRun = async (channels, sr, values, progress, job = {}) => {
  // Separation runs before the result setting is read, so every choice costs the same work.
  // Passing `job.signal` lets Cancel stop it, and a failure rejects the whole run before anything
  // reaches the mixer.
  const parts = await separateVocals(channels, sr, 'best', progress, true, job.signal);
  const result = String(values['result']);
  // A preview has to return sound to play, so with 'mixer' chosen it skips this branch and the
  // mixer stays untouched.
  if (result === 'mixer' && !values['preview']) {
    const name = job.name ?? 'Untitled';
    await sendToMixer(
      Object.entries(STEM_LABELS).map(([id, label]) => ({
        ch: parts[id as StemId]!,
        sr,
        name: `${name} – ${label}`,
        voice: id === 'vocals',
        credits: job.credits,
      })),
    );
    // Set only once `sendToMixer` has finished, so a failure there never reports success. The null
    // after it means that no sound takes the song's place.
    job.msg = 'Stems added to the mixer as four tracks';
    return null;
  }
  // The instrumental is no entry of the four stems, so it is answered before `result` is treated
  // as a `StemId`.
  if (result === 'inst') {
    job.msg = 'Kept the instrumental';
    return like(channels, parts.inst);
  }
  // Only a preview still holds 'mixer' here, and it gets the vocals as a sample of the four
  // tracks.
  const id = result === 'mixer' ? 'vocals' : (result as StemId);
  job.msg = `Kept the ${STEM_LABELS[id].toLowerCase()}`;
  return like(channels, parts[id]!);
};

/**
 * Shared by `runVocal` and the `shown` of two settings below, so the leftover and gap choices
 * appear exactly when the run reads them.
 */
const onlyVocals = (values: EffectValues) => values['keep'] === 'vocals';

/**
 * Takes one of two paths: the song without its voice, or the voice alone with optional cleaning
 * and gap handling. The sound is returned, while the message and kept ranges travel back through
 * `job`.
 */
const runVocal: EffectRun = async (channels, sr, values, progress, job = {}) => {
  const quality = (values['quality'] ?? 'best') as Quality;
  // Anything but 'vocals' ends up here, a missing setting included, which agrees with the default
  // 'inst'.
  if (!onlyVocals(values)) {
    const { inst, note } = await separateVocals(channels, sr, quality, progress, false, job.signal);
    // Dropping an empty note before joining avoids a stray full stop and space at the end of the
    // message.
    job.msg = ['Vocals removed', note].filter(Boolean).join('. ');
    return like(channels, inst);
  }
  const clean = (values['clean'] ?? 'strong') as CleanMode | 'off';
  const gaps = (values['gaps'] ?? 'keep') as GapMode;
  const { vocals, removed, kept, note } = await isolateVocals(
    channels,
    sr,
    { quality, clean, gaps },
    progress,
    job.signal,
  );
  // The voice can come back shorter than the song, so the ranges that `isolateVocals` reports are
  // handed on with it.
  job.kept = kept;
  const told = ['Vocals isolated'];
  if (clean !== 'off') told.push('leftover music cleaned out');
  if (removed > 0) {
    // `removed` counts samples, so dividing by the rate gives seconds: 88200 samples at 44100 Hz
    // are 2 seconds.
    const length = formatTime(removed / sr, 1);
    told.push(`${length} of music-only parts ${gaps === 'remove' ? 'cut out' : 'shortened'}`);
  }
  // The steps are joined by commas into one sentence and the note follows as its own, as in
  // 'Vocals isolated, leftover music cleaned out. ' and then the note.
  job.msg = [told.join(', '), note].filter(Boolean).join('. ');
  return vocals;
};

export const music = {
  tune: autoTune,
  tuneed: {
    label: 'Pitch editor',
    desc: 'See every sung note and drag it to the right pitch',
    group: 'Music',
    // This entry has no `run`: opening the editor is all it does.
    open: () => openPitchEditor(),
  },
  stems: {
    label: 'Split into stems',
    desc: 'Separate vocals, drums, bass and other instruments with AI',
    group: 'Music',
    heavy: true,
    params: [
      choice('result', 'Result', 'mixer', [
        ['mixer', 'All four as tracks in the mixer'],
        ['vocals', 'Keep the vocals'],
        ['inst', 'Keep the instrumental'],
        ['drums', 'Keep the drums'],
        ['bass', 'Keep the bass'],
        ['other', 'Keep the other instruments'],
      ]),
    ],
    run: runStemsEffect,
  },
  vocal: {
    label: 'Vocal remover',
    desc: 'Remove the vocals, or keep only the voice with the leftover music cleaned out',
    group: 'Music',
    heavy: true,
    params: [
      choice('keep', 'Keep', 'inst', [
        ['inst', 'Instrumental (remove vocals)'],
        ['vocals', 'Vocals only'],
      ]),
      choice('quality', 'Quality', 'best', [
        ['best', 'Best (two AI models, slower)'],
        ['fast', 'Fast (one AI model)'],
      ]),
      {
        ...choice('clean', 'Leftover music in the vocals', 'strong', [
          ['strong', 'Remove as much as possible'],
          ['normal', 'Remove, keep the voice softer-edged'],
          ['off', 'Leave as the AI made it'],
        ]),
        shown: onlyVocals,
      },
      {
        ...choice('gaps', 'Parts with only music', 'keep', [
          ['keep', 'Keep them silent (same length as the song)'],
          ['shorten', 'Shorten them to a short pause'],
          ['remove', 'Cut them out, the voice sings straight through'],
        ]),
        shown: onlyVocals,
      },
    ],
    run: runVocal,
  },
} satisfies Record<string, EffectDef>;
