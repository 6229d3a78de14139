/** The effects, the files and the editor of sound. */
import { type EffectValues, encodeAs, FX } from '../../audio/dsp';
import { A, mayReplaceClip, setAudio } from '../../audio/editor';
import { arrive, waitMs } from '../../shell';
import { channelsOf, decodeSound } from '../files';
import { signalStats, TONE_RATE, testTone } from '../material';
import { errorText, type TestAnswer } from '../timed-test';

/** They fetch models of many megabytes. */
const BY_AI = ['stems', 'vocals', 'vocal', 'ainr', 'dfn', 'enhance', 'aivoice', 'isolate'];
/**
 * After this an effect is given up. One that ends after more than SLOW_MS but within this limit is
 * still judged, and is listed as slow as well.
 */
const EFFECT_LIMIT_MS = 20_000;
const SLOW_MS = 8000;
/** Far above full scale: something has run away. */
const MOST_PEAK = 4;
/** In dB. Nothing that is done to the tones by default makes them nearly as soft. */
const SILENT_DB = -60;

/**
 * Runs the effects one by one on two tones, with the default values of their parameters. Only bad
 * samples, too high a peak, silence or an error fail the test; being slow or late is just told.
 */
export async function testEffects(signal: AbortSignal): Promise<TestAnswer> {
  const tones = [testTone(3), testTone(3, 330)];
  const problems: string[] = [];
  const slow: string[] = [];
  for (const [id, { run, params = [] }] of Object.entries(FX)) {
    if (!run || BY_AI.includes(id)) continue;
    // The loop ends here when nobody waits any more, and the answer covers only the effects run so
    // far.
    if (signal.aborted) break;
    const values: EffectValues = Object.fromEntries(params.map((param) => [param.id, param.value]));
    const began = performance.now();
    const stop = new AbortController();
    try {
      // Each effect gets fresh copies, so one that writes into its input can't spoil the tones for
      // the next.
      const work = run(
        tones.map((tone) => tone.slice()),
        TONE_RATE,
        values,
        () => {},
        { signal: stop.signal },
      );
      const result = await Promise.race([work, waitMs(EFFECT_LIMIT_MS).then(() => 'late' as const)]);
      if (result === 'late' || performance.now() - began > SLOW_MS) slow.push(id);
      // Some find nothing to change in a clean tone.
      if (result === 'late' || result === null) continue;
      const { bad, pk, db } = signalStats(result);
      if (bad > 0) problems.push(`${id} NaN`);
      if (pk > MOST_PEAK) problems.push(`${id} clips`);
      if (db < SILENT_DB) problems.push(`${id} silent`);
    } catch (error) {
      problems.push(`${id}: ${errorText(error)}`);
    } finally {
      // Tells an effect that lost the race to stop, so that it doesn't compete with the next one
      // for time. After a finished one it changes nothing.
      stop.abort();
    }
  }
  const found = problems.length > 0 ? `problems: ${problems.join(', ')}` : 'all fine';
  return { ok: problems.length === 0, msg: slow.length > 0 ? `${found}, slow: ${slow.join(', ')}` : found };
}

/**
 * Encodes two seconds of tone in each format and decodes the file again. An error in one format
 * fails the test, but the others are still tried.
 */
export async function testAudioExports(signal: AbortSignal): Promise<TestAnswer> {
  const tones = [testTone(2), testTone(2, 550)];
  const told: string[] = [];
  let ok = true;
  for (const format of ['wav-16', 'wav-24', 'flac-16', 'mp3-192', 'm4a-256'] as const) {
    try {
      const file = await encodeAs(format, tones, TONE_RATE, { title: 'Self test' }, undefined, signal);
      const sound = await decodeSound(file, TONE_RATE);
      // Lossy formats may add some padding, so the length need not be exact: 2.1 s passes, 2.2 s
      // does not.
      const isWhole = Math.abs(sound.duration - 2) <= 0.15;
      const isHeard = signalStats(channelsOf(sound)).db > SILENT_DB;
      ok &&= isWhole && isHeard;
      // A wrong length is told first, even when the sound is silent too.
      told.push(`${format}:${!isWhole ? `length ${sound.duration.toFixed(2)}` : isHeard ? 'ok' : 'SILENT'}`);
    } catch (error) {
      ok = false;
      told.push(`${format}:FAILED ${errorText(error)}`);
    }
  }
  return { ok, msg: told.join(' ') };
}

export async function testAudioEditor(signal: AbortSignal): Promise<TestAnswer> {
  await arrive('audio');
  // What is open there is kept first. When it can't be, the editor asks, and the test ends here.
  const isFree = await mayReplaceClip('The self-test opens a tone in the editor.');
  // The wait above may outlast the test. The check must stand before setAudio, or a test that is
  // over would still replace the clip.
  signal.throwIfAborted();
  if (!isFree) throw new Error('the open clip could not be kept, so it stays');
  setAudio([testTone(4), testTone(4, 330)], TONE_RATE, 'Self test');
  // Samples per channel divided by the rate, so a wrong rate shows up as a wrong length.
  const seconds = A.len / A.sr;
  if (!A.ch || Math.abs(seconds - 4) > 0.05) throw new Error('audio did not load');
  return `${seconds.toFixed(2)} s loaded`;
}
