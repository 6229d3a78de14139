/** Plays what a tool lets one hear, one sound at a time. */
import { getAudioContext, masterOutput, type PlanarAudio, playSamples, type SoundFeed } from '../../audio/dsp';
import { stopOtherPlayers } from '../../shell';

export interface ClipPlayer {
  readonly playing: boolean;
  /** What is heard now, in seconds from the sound's beginning. */
  readonly time: number;
  /** `ended` runs once, however it ends. */
  play(sound: PlanarAudio, ended: () => void, from?: number): void;
  stop(): void;
}

export function clipPlayer(): ClipPlayer {
  let now: { feed: SoundFeed; from: number; ended: () => void } | null = null;
  const stop = () => {
    const last = now;
    now = null;
    last?.feed.stop();
    last?.ended();
  };
  return {
    stop,
    get playing() {
      return now !== null;
    },
    get time() {
      return now ? now.from + Math.max(0, getAudioContext().currentTime - now.feed.startTime) : 0;
    },
    play(sound, ended, from = 0) {
      stop();
      stopOtherPlayers('clip');
      const to = sound.ch[0]?.length ?? 0;
      const part = { from: Math.min(to - 1, Math.round(from * sound.sr)), to, loop: null };
      now = { feed: playSamples(sound, part, masterOutput(), stop), from, ended };
    },
  };
}
