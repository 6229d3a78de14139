/** Finds out who speaks when, with two models on this device: one tells voices apart, the other how each sounds. */
import { downloadProgress, modelHub, VOICE_PRINT_MODEL, VOICE_SEGMENTS_MODEL } from '../../../../models';
import { type JobTools, once, serveJobs } from '../../../../shell';
import { clusterVoices, type SpeakerTurn, speakerTurns, type VoicedSegment } from './turns';

const RATE = 16_000;
const CHUNK = 10 * RATE;
/** Shorter ends of the sound are left out. */
const SHORTEST_CHUNK = RATE / 2;
/** Seconds. */
const SHORTEST_SEGMENT = 0.25;
const SHORTEST_PRINT = 0.4;
const LONGEST_PRINT = 8;
/** The numbers that describe a voice. */
const PRINT = 256;
/** What of the whole is done when the voices have been told apart, and when each has been described. */
const APART = 0.4;
const DESCRIBED = 0.95;

const models = once(async ({ progress }: JobTools) => {
  const { AutoModel, AutoModelForAudioFrameClassification, AutoProcessor, PyAnnoteProcessor } =
    await modelHub('wasm');
  const options = {
    device: 'wasm',
    dtype: 'fp32',
    progress_callback: downloadProgress('voice model', (_, text) => progress(0, text)),
  } as const;
  const [segments, segmentInput, print, printInput] = await Promise.all([
    AutoModelForAudioFrameClassification.from_pretrained(VOICE_SEGMENTS_MODEL, options),
    PyAnnoteProcessor.from_pretrained(VOICE_SEGMENTS_MODEL),
    AutoModel.from_pretrained(VOICE_PRINT_MODEL, options),
    AutoProcessor.from_pretrained(VOICE_PRINT_MODEL),
  ]);
  return { segments, segmentInput: segmentInput as InstanceType<typeof PyAnnoteProcessor>, print, printInput };
});

type Models = Awaited<ReturnType<typeof models>>;

async function segmentsOf(
  samples: Float32Array,
  { segments, segmentInput }: Models,
  { progress, signal }: JobTools,
): Promise<VoicedSegment[]> {
  const found: VoicedSegment[] = [];
  for (let at = 0, chunk = 0; samples.length - at >= SHORTEST_CHUNK; at += CHUNK, chunk++) {
    signal.throwIfAborted();
    const heard = samples.slice(at, at + CHUNK);
    const { logits } = await segments(await segmentInput(heard));
    const [voices = []] = segmentInput.post_process_speaker_diarization(logits, heard.length);
    for (const { id, start, end } of voices) {
      // 0 is silence, from 4 on several speak at once.
      if (id < 1 || id > 3 || end - start <= SHORTEST_SEGMENT) continue;
      const t0 = at / RATE;
      found.push({ s: t0 + start, e: t0 + end, chunk, group: `${chunk}:${id}` });
    }
    progress(APART * Math.min(1, (at + CHUNK) / samples.length));
  }
  return found;
}

/** How a voice sounds, by its longest stretches; none when all are too short to tell. */
async function describe(
  samples: Float32Array,
  segments: readonly VoicedSegment[],
  { print, printInput }: Models,
): Promise<Float32Array | null> {
  const sum = new Float32Array(PRINT);
  let heard = 0;
  for (const { s, e } of segments.toSorted((a, b) => b.e - b.s - (a.e - a.s))) {
    const length = e - s;
    if (heard > LONGEST_PRINT || length < SHORTEST_PRINT) break;
    const from = Math.round(s * RATE);
    const stretch = samples.slice(from, Math.round(Math.min(e, s + LONGEST_PRINT) * RATE));
    const output = await print(await printInput(stretch));
    const values = (output.last_hidden_state.data as Float32Array).subarray(0, PRINT);
    const norm = Math.hypot(...values) || 1;
    for (const [i, value] of values.entries()) sum[i] = sum[i]! + (value / norm) * length;
    heard += length;
  }
  return heard > 0 ? sum : null;
}

const speakerJobs = {
  /** In one channel with 16,000 samples a second. */
  async find(samples: Float32Array, tools: JobTools): Promise<SpeakerTurn[]> {
    const loaded = await models(tools);
    const segments = await segmentsOf(samples, loaded, tools);
    const groups = new Map<string, VoicedSegment[]>();
    for (const segment of segments) groups.set(segment.group, [...(groups.get(segment.group) ?? []), segment]);
    const voices = new Map<string, { chunk: number; sum: Float32Array }>();
    let done = 0;
    for (const [group, own] of groups) {
      tools.signal.throwIfAborted();
      const sum = await describe(samples, own, loaded);
      if (sum) voices.set(group, { chunk: own[0]!.chunk, sum });
      tools.progress(APART + ((DESCRIBED - APART) * ++done) / groups.size);
    }
    return speakerTurns(segments, clusterVoices(voices));
  },
};

export type SpeakerJobs = typeof speakerJobs;

serveJobs(speakerJobs);
