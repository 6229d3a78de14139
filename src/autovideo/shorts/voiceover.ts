/** Speaks a short, and gives each row the time that its words need. */
import { encodeWav } from '../../audio/dsp';
import { fmtPercent, orCancelled } from '../../shell';
import { normalizeTo, ttsProgress, withoutSilence } from '../../video/core';
import type { ShortsFormat } from './format';
import type { ShortsList } from './list';
import { outside } from './outside';
import { voiceScript } from './voice-script';

/**
 * `du` holds the seconds of each row, and `rv` those from the row's start to its answer, or 0
 * where the format has no timed answer.
 */
export interface VoiceoverResult {
  du: number[];
  rv: number[];
  file: File;
}

export type Report = (fraction: number, text: string) => void;

const hundredths = (seconds: number) => Number(seconds.toFixed(2));

interface Spoken {
  a: number;
  b: number;
}

/** Before an answer that nothing counts down to. */
const PAUSE = 0.25;

/** Seconds of each row and until its answer, for words that take so long. */
export function voiceTiming(
  { dur, answerAfter, countdown = PAUSE }: Pick<ShortsFormat, 'dur' | 'answerAfter' | 'countdown'>,
  spoken: readonly Spoken[],
  cta: number,
): { du: number[]; rv: number[] } {
  const usual = answerAfter?.(dur) ?? 0;
  const rows = spoken.map(({ a, b }) => {
    // No separate answer: the row keeps its usual length unless the words need more. Words of 3
    // seconds need 3.6.
    if (usual === 0) return { du: Math.max(dur, 0.25 + a + 0.35), rv: 0 };
    // The answer waits for the question and the countdown. With 3 seconds of question and the
    // default pause that is 3.45, and an answer of 1 second then makes the row 4.95, unless the
    // usual times are longer.
    const rv = hundredths(Math.max(usual, 0.2 + a + countdown));
    return { du: hundredths(Math.max(dur, rv + b + 0.5)), rv };
  });
  // The closing words extend the last row, so there must be at least one row when there are any.
  if (cta > 0) rows.at(-1)!.du += cta + 0.4;
  return { du: rows.map(({ du }) => du), rv: rows.map(({ rv }) => rv) };
}

const LOUDNESS = -16;
const USUAL_RATE = 24_000;
const MOST_SHOWN = 50;
const NOTHING = new Float32Array(0);

export async function renderVoiceover(
  format: ShortsFormat,
  list: ShortsList,
  voice: string,
  speed: number,
  report: Report,
  signal: AbortSignal,
): Promise<VoiceoverResult> {
  const { lines, cta } = voiceScript(format, list);
  await loadVoice(voice, report, signal);
  // Row `i` has its question at `2 * i` and its answer right behind; the closing words come last.
  // The lookups below rely on this order.
  const texts = [...lines.flatMap(({ a, b = '' }) => [a, b]), cta];
  const said: Float32Array[] = [];
  let rate = USUAL_RATE;
  for (const [i, text] of texts.entries()) {
    if (!text) {
      // An empty piece keeps the place of a missing text, so later positions don't shift.
      said.push(NOTHING);
      continue;
    }
    // Speaking moves the progress from 0.4 towards 0.9.
    report(0.4 + (0.5 * i) / texts.length, `Speaking: “${text.slice(0, MOST_SHOWN)}”`);
    const { audio, sampling_rate } = await orCancelled(outside.speak(text, voice, speed), signal);
    rate = sampling_rate;
    // Lengths decide the timing of rows, so silence around the words would stretch them.
    said.push(withoutSilence(audio, rate));
  }
  const secondsOf = (i: number) => said[i]!.length / rate;
  const ending = secondsOf(said.length - 1);
  const rows = lines.map((_, i) => ({ a: secondsOf(2 * i), b: secondsOf(2 * i + 1) }));
  const { du, rv } = voiceTiming(format, rows, ending);
  const total = du.reduce((sum, seconds) => sum + seconds, 0);
  // Half a second more than the rows, filled with zeros and thus silent.
  const pcm = new Float32Array(Math.round((total + 0.5) * rate));
  const lay = (i: number, at: number) => {
    const from = Math.max(0, Math.round(at * rate));
    // Cut to the space that is left, because `set` throws when samples reach past the end.
    pcm.set(said[i]!.subarray(0, Math.max(0, pcm.length - from)), from);
  };
  let start = 0;
  for (const [i, seconds] of du.entries()) {
    // Both offsets lie within the margins that `voiceTiming` adds around the words.
    lay(2 * i, start + 0.18);
    lay(2 * i + 1, start + rv[i]! + 0.1);
    start += seconds;
  }
  // Placed from the end: with 13 seconds in total and 2 of closing words, they start at 10.7.
  lay(said.length - 1, total - ending - 0.3);
  const wav = encodeWav(normalizeTo([pcm], LOUDNESS), rate, 16);
  return { du, rv, file: new File([wav], 'Voiceover.wav', { type: 'audio/wav' }) };
}

async function loadVoice(voice: string, report: Report, signal: AbortSignal): Promise<void> {
  report(0.04, 'Loading the voice…');
  const tell = (fraction: number) => {
    const percent = fraction < 1 ? ` ${fmtPercent(fraction)}` : '';
    // Loading fills 0.05 to 0.4, where speaking takes over.
    report(0.05 + 0.35 * fraction, `Getting the voice ready…${percent}`);
  };
  ttsProgress.report = tell;
  try {
    await orCancelled(outside.loadVoice(voice), signal);
  } finally {
    // A later loader may have put its own reporter here, which has to stay.
    if (ttsProgress.report === tell) ttsProgress.report = null;
  }
}
