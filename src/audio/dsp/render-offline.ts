/** Sound through a graph of the browser's audio nodes, as fast as it goes. */
import { yieldToEventLoop } from '../../shell';
import { resample } from './process/speed';
import type { Channels } from './types';
import { SampleCopier } from './work/copy-samples';

/** Connects nodes behind the source and answers the last one. */
export type BuildGraph = (context: OfflineAudioContext, source: AudioBufferSourceNode) => AudioNode;

/**
 * The channels after the graph, `outLength` samples at `rate`. Channels of another `sourceRate` are brought to
 * `rate` first, since the browser's own way to play them dulls the treble and folds it back.
 */
export async function renderOffline(
  ch: Channels,
  rate: number,
  outLength: number,
  build: BuildGraph,
  sourceRate = rate,
): Promise<Channels> {
  const given = await resample(ch, sourceRate, rate);
  const context = new OfflineAudioContext(given.length, Math.max(1, outLength), rate);
  const buffer = context.createBuffer(given.length, Math.max(1, given[0]?.length ?? 0), rate);
  const copier = new SampleCopier();
  for (const [i, channel] of given.entries()) await copier.copy(buffer.getChannelData(i), 0, channel);
  // Some nodes take long to make; several sounds at a time must not add up to one long stop.
  await yieldToEventLoop();
  const source = new AudioBufferSourceNode(context, { buffer });
  build(context, source).connect(context.destination);
  source.start(0);
  const rendered = await context.startRendering();
  return Array.from({ length: given.length }, (_, i) => rendered.getChannelData(i));
}
