/** Gives a recording another voice. Long ones go through in windows, so that an hour fits into memory. */
import {
  FX,
  keepBelow,
  newChannels,
  type PlanarAudio,
  renderGraph,
  SampleCopier,
  toStereo,
  type WorkOptions,
} from '../../audio/dsp';
import { tailOf, voiceGraph } from './voice-graph';
import type { VoiceSettings } from './voices';

const LOUDEST = 0.98;
const LOWERED_TO = 0.97;
/** What the pitch takes of the whole work. */
const PITCH_SHARE = 0.7;

/** Two channels, longer by what echoes after the end. `limit` is for previews: only so many seconds are changed. */
export async function qtVoiceRender(
  { ch, sr }: PlanarAudio,
  voice: VoiceSettings,
  limit = Number.POSITIVE_INFINITY,
  { progress = () => {}, signal }: WorkOptions = {},
): Promise<Float32Array[]> {
  const length = Math.min(ch[0]?.length ?? 0, Math.round(limit * sr));
  const given = toStereo(ch.map((channel) => channel.subarray(0, length)));
  const { st = 0 } = voice;
  const share = st ? PITCH_SHARE : 0;
  const pitched = st
    ? await FX['pitch']!.run!(given, sr, { st }, (done) => progress(share * done), { signal })
    : given;
  const [left, right = left] = pitched!;
  const tail = tailOf(voice);
  const padded = await newChannels(2, length + Math.round(tail * sr));
  const copier = new SampleCopier();
  await copier.copy(padded[0]!, 0, left!);
  await copier.copy(padded[1]!, 0, right!);
  const out = await renderGraph(padded, sr, voiceGraph(voice, sr), {
    settle: 1 + tail,
    progress: (done) => progress(share + (1 - share) * done),
    job: { signal },
  });
  await keepBelow(out, { highest: LOUDEST, wanted: LOWERED_TO });
  return out;
}
