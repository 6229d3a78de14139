/** Speech to words by the site's own service, which gets the sound in pieces. */
import * as v from 'valibot';
import { askAi, cancelled, Failure, fmtPercent } from '../../../shell';
import { encodeWav } from '../encode/wav';
import type { TimedWord } from '../types';
import { LANG_CODES, spreadWords, wholeWords } from './words';

export const SPEECH_RATE = 16_000;
/** 100 s. */
export const TRANSCRIBE_CHUNK = 1_600_000;
/** Where a piece may end, and how finely the quietest place is looked for. */
const CUT_WITHIN = 160_000;
const CUT_STEP = 320;
const PROMPT_LENGTH = 200;

export type SpeechProgress = (fraction: number, text: string) => void;

const Seconds = v.pipe(v.number(), v.finite());
const TranscribeReply = v.object({
  text: v.optional(v.string(), ''),
  segs: v.optional(
    v.array(
      v.object({
        s: Seconds,
        e: Seconds,
        t: v.optional(v.string(), ''),
        w: v.optional(v.nullable(v.array(v.object({ s: Seconds, e: Seconds, w: v.string() }))), null),
      }),
    ),
    [],
  ),
});

/** Why the service gave no words; the code is its own text. */
export class CloudFailure extends Failure {
  constructor(
    code: string,
    readonly status: number,
  ) {
    super(code);
  }

  /** Today's free share is used up. */
  get budget(): boolean {
    return this.code === 'budget';
  }
}

function isSilent(samples: Float32Array): boolean {
  for (let i = 0; i < samples.length; i += 37) if (Math.abs(samples[i]!) >= 0.001) return false;
  return true;
}

/** The end of the piece that begins at `start`: in the quietest moment of its last seconds. */
function endOfPiece(samples: Float32Array, start: number): number {
  const end = start + TRANSCRIBE_CHUNK;
  if (end >= samples.length) return samples.length;
  let quietest = end;
  let least = Number.POSITIVE_INFINITY;
  for (let from = end - CUT_WITHIN; from < end; from += CUT_STEP) {
    let energy = 0;
    for (let i = from; i < from + CUT_STEP; i++) energy += samples[i]! * samples[i]!;
    if (energy >= least) continue;
    least = energy;
    quietest = from + CUT_STEP / 2;
  }
  return quietest;
}

/** Where the pieces of a long sound begin and end. Silent ones are left out: in them, models hear words of their own. */
export function piecesOf(samples: Float32Array): readonly (readonly [start: number, end: number])[] {
  const pieces: [number, number][] = [];
  for (let start = 0, end = 0; start < samples.length; start = end) {
    end = endOfPiece(samples, start);
    if (!isSilent(samples.subarray(start, end))) pieces.push([start, end]);
  }
  return pieces;
}

export function bytesToBase64(bytes: Uint8Array): string {
  let text = '';
  // In pieces, since a function takes only so many arguments.
  for (let i = 0; i < bytes.length; i += 32_768) text += String.fromCharCode(...bytes.subarray(i, i + 32_768));
  return btoa(text);
}

const codeOf = (lang: string) => LANG_CODES[lang] ?? (/^[a-z]{2}$/.test(lang) ? lang : '');

async function ask(piece: Float32Array, prompt: string, lang: string, signal?: AbortSignal) {
  const wav = new Uint8Array(await encodeWav([piece], SPEECH_RATE, 16).arrayBuffer());
  const response = await askAi('transcribe', { prompt, audio: bytesToBase64(wav), lang: codeOf(lang) }, signal);
  const body: unknown = await response.json().catch(() => ({}));
  if (!response.ok) {
    const told = v.safeParse(v.object({ error: v.pipe(v.string(), v.minLength(1)) }), body);
    throw new CloudFailure(told.success ? told.output.error : 'failed', response.status);
  }
  const reply = v.safeParse(TranscribeReply, body);
  if (!reply.success) throw new CloudFailure('failed', response.status);
  return reply.output;
}

/** The samples have one channel and 16,000 of them make a second. */
export async function transcribeCloud(
  samples: Float32Array,
  lang = '',
  onProg: SpeechProgress = () => {},
  signal?: AbortSignal,
): Promise<TimedWord[]> {
  const words: TimedWord[] = [];
  let prompt = '';
  for (const [start, end] of piecesOf(samples)) {
    if (signal?.aborted) throw cancelled();
    const done = start / samples.length;
    onProg(done, `Listening to the speech… ${fmtPercent(done)}`);
    const { segs, text } = await ask(samples.subarray(start, end), prompt, lang, signal);
    const offset = start / SPEECH_RATE;
    for (const { s, e, t, w } of segs) {
      if (w && w.length > 0) {
        for (const word of w)
          words.push({ w: word.w, s: offset + word.s, e: offset + Math.max(word.e, word.s + 0.05) });
      } else {
        words.push(...spreadWords(t, offset + s, offset + e));
      }
    }
    prompt = text.trim().slice(-PROMPT_LENGTH);
  }
  onProg(1, 'Done');
  return wholeWords(words);
}
