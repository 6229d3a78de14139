/** Rendering music whose notes are put in bar by bar. */
import { yieldToEventLoop } from '../../shell';

/** The browser renders that many samples at a time, and can be held only in between. */
const BLOCK = 128;

/**
 * Renders the context; `playBar` puts in the notes of each bar, in order. They come just before the bar is due: all at once
 * would be looked at in every block. Browsers that can't be held on the way get them all beforehand, and tell no progress.
 */
export async function renderInBars(
  context: OfflineAudioContext,
  bars: number,
  barLength: number,
  playBar: (bar: number) => void,
  progress: (fraction: number) => void = () => {},
): Promise<AudioBuffer> {
  playBar(0);
  const later = Array.from({ length: bars - 1 }, (_, i) => i + 1);
  if (!('suspend' in OfflineAudioContext.prototype)) {
    for (const bar of later) {
      await yieldToEventLoop();
      playBar(bar);
    }
    return context.startRendering();
  }
  const played = later.map(async (bar) => {
    const block = Math.floor((bar * barLength * context.sampleRate) / BLOCK) - 2;
    await context.suspend((block * BLOCK) / context.sampleRate);
    try {
      playBar(bar);
      progress(bar / bars);
    } finally {
      await context.resume();
    }
  });
  const [rendered] = await Promise.all([context.startRendering(), ...played]);
  return rendered;
}
