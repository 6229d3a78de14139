/** Listening to an effect before it is applied: the sound and its original in one loop, switched at once. */
import { audioBufferOf, type Channels, getAudioContext, masterOutput } from '../../dsp';
import { A } from '../state';

interface FxPreview {
  sources: readonly AudioBufferSourceNode[];
  setBypass(bypass: boolean): void;
  onStop(): void;
}

/** At most one plays in the whole program. */
let fxPreview: FxPreview | null = null;

const START_IN_SECONDS = 0.03;
/** Short enough to seem instant, long enough not to click. */
const SWITCH_SECONDS = 0.015;

function looping(ch: Channels): AudioBufferSourceNode {
  return new AudioBufferSourceNode(getAudioContext(), { buffer: audioBufferOf({ ch, sr: A.sr }), loop: true });
}

/** Plays both in a loop and lets one be heard. `onStop` runs when something else ends it. */
export function playAbPreview(
  original: Channels,
  processed: Channels,
  onStop: () => void,
  bypass: boolean,
): void {
  stopFxPreview(true);
  const context = getAudioContext();
  const at = context.currentTime + START_IN_SECONDS;
  const voices = [original, processed].map((ch, i) => {
    const source = looping(ch);
    const gain = new GainNode(context, { gain: (i === 0) === bypass ? 1 : 0 });
    source.connect(gain).connect(masterOutput());
    source.start(at);
    return { source, gain };
  });
  fxPreview = {
    sources: voices.map(({ source }) => source),
    onStop,
    setBypass(now) {
      for (const [i, { gain }] of voices.entries()) {
        gain.gain.setTargetAtTime((i === 0) === now ? 1 : 0, context.currentTime, SWITCH_SECONDS);
      }
    },
  };
}

export function setPreviewBypass(bypass: boolean): void {
  fxPreview?.setBypass(bypass);
}

/**
 * Ends the sound of an effect that is being tried out. `quietly` leaves out telling its dialog, when the next sound
 * follows at once.
 */
export function stopFxPreview(quietly = false): void {
  const preview = fxPreview;
  if (!preview) return;
  fxPreview = null;
  for (const source of preview.sources) source.stop();
  if (!quietly) preview.onStop();
}
