/** Voices of which each is a small model of its own, in many languages. They speak in the voices' thread. */
import * as v from 'valibot';
import { loadModel, MODEL_HUB, PIPER_VOICES } from '../../../models';
import { buffersOf, Failure, type JobTools, transfer } from '../../../shell';
import { phonemize } from './phonemes';

/**
 * What is needed of the JSON file beside each model; parsing fails if a field is missing, except
 * `num_speakers`, which then counts as 1.
 */
const Description = v.object({
  audio: v.object({ sample_rate: v.number() }),
  espeak: v.object({ voice: v.string() }),
  inference: v.object({ noise_scale: v.number(), length_scale: v.number(), noise_w: v.number() }),
  num_speakers: v.optional(v.number(), 1),
  phoneme_id_map: v.record(v.string(), v.array(v.number())),
});
type Description = v.InferOutput<typeof Description>;

/** "de_DE-thorsten-medium" lies under "de/de_DE/thorsten/medium/". */
export function piperAddress(voice: string): string {
  const [locale = '', name = '', quality = ''] = voice.split('-');
  const path = [locale.split('_')[0], locale, name, quality, `${voice}.onnx`];
  // Encoded part by part, so that letters such as "ã" are escaped while the slashes between the
  // parts remain.
  return MODEL_HUB + PIPER_VOICES + path.map((part) => encodeURIComponent(part!)).join('/');
}

function load(voice: string, progress: JobTools['progress']) {
  const address = piperAddress(voice);
  return loadModel(
    [address, `${address}.json`],
    async (ort, model, description) => ({
      ort,
      about: v.parse(Description, JSON.parse(new TextDecoder().decode(description))),
      session: await ort.InferenceSession.create(model!, { executionProviders: ['wasm'] }),
    }),
    progress,
  );
}

/** One at a time: they take a hundred megabytes each. */
let last: { voice: string; loading: ReturnType<typeof load> } | null = null;

/**
 * Calls for the same voice share one loading promise, even while it is still pending.
 */
async function loaded(voice: string, progress: JobTools['progress']) {
  if (last?.voice !== voice) {
    // The former session is released once its loading has ended; if that failed, there is nothing
    // to release and the error is ignored here.
    void last?.loading.then(({ session }) => session.release()).catch(() => {});
    last = { voice, loading: load(voice, progress) };
  }
  // `last` may belong to another voice by the time the waiting ends.
  const mine = last;
  try {
    return await mine.loading;
  } catch (error) {
    // Forgetting a failed loading lets the next call try again. The comparison keeps a newer voice
    // from being dropped by an older one's failure.
    if (last === mine) last = null;
    throw error;
  }
}

/** The model's numbers for these sounds, with a beginning, an end and a rest after each. Unknown ones are left out. */
export function piperIds(phonemes: string, ids: Description['phoneme_id_map']): number[] {
  const rest = ids['_'] ?? [0];
  // An unknown sound brings no rest either. If "a" is 5, "b" is 6 and 7, the rest 0, the beginning
  // 1 and the end 2, then "ab" gives 1 0 5 0 6 7 0 2.
  const sounds = ['^', ...phonemes].flatMap((sound) => (ids[sound] ? [...ids[sound], ...rest] : []));
  return [...sounds, ...(ids['$'] ?? [])];
}

export async function speakWithPiper(
  { text, voice }: { text: string; voice: string },
  { progress }: JobTools,
): Promise<{ audio: Float32Array; sampling_rate: number }> {
  const { ort, about, session } = await loaded(voice, progress);
  const { noise_scale, length_scale, noise_w } = about.inference;
  // Comes after loading because the language code for `phonemize` stands in the voice's
  // description.
  const ids = piperIds(await phonemize(text, about.espeak.voice), about.phoneme_id_map);
  // An int64 tensor takes its values as BigInt, so plain numbers are converted first.
  const whole = (values: readonly number[], shape: readonly number[]) =>
    new ort.Tensor('int64', BigInt64Array.from(values, BigInt), shape);
  const output = await session.run({
    input: whole(ids, [1, ids.length]),
    input_lengths: whole([ids.length], [1]),
    scales: new ort.Tensor('float32', [noise_scale, length_scale, noise_w], [3]),
    ...(about.num_speakers > 1 && { sid: whole([0], [1]) }),
  });
  const spoken = output[session.outputNames[0]!]?.data;
  if (!(spoken instanceof Float32Array)) throw new Failure('voice');
  // The copy has a buffer of its own, which can be handed to another thread without taking the
  // model's output along.
  const audio = Float32Array.from(spoken);
  return transfer({ audio, sampling_rate: about.audio.sample_rate }, buffersOf([audio]));
}
