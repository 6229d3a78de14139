/** A soft electric piano, to hear chords by. */
import { getAudioContext, masterOutput, midiToHz } from '../../audio/dsp';

export interface ChordPlayer {
  /** At a time of the audio clock, for so many seconds. */
  note(pitch: number, time: number, seconds: number, velocity?: number): void;
  /** Silences all that sounds or is to come. */
  stop(): void;
}

export function chordPlayer(): ChordPlayer {
  const context = getAudioContext();
  const master = new GainNode(context, { gain: 0.22 });
  master.connect(new DynamicsCompressorNode(context)).connect(masterOutput());
  const sounding = new Set<OscillatorNode>();

  return {
    note(pitch, time, seconds, velocity = 0.8) {
      const frequency = midiToHz(pitch);
      const envelope = new GainNode(context, { gain: 0 });
      const { gain } = envelope;
      gain.setValueAtTime(0, time);
      gain.linearRampToValueAtTime(0.5 * velocity, time + 0.012);
      gain.exponentialRampToValueAtTime(0.22 * velocity, time + 0.5);
      gain.setTargetAtTime(0, time + seconds, 0.12);
      envelope.connect(new BiquadFilterNode(context, { frequency: 2400 })).connect(master);
      const body = new OscillatorNode(context, { frequency });
      // Barely off, which makes it shimmer.
      const shine = new OscillatorNode(context, { type: 'triangle', frequency: 2.001 * frequency });
      body.connect(envelope);
      shine.connect(new GainNode(context, { gain: 0.18 })).connect(envelope);
      for (const oscillator of [body, shine]) {
        sounding.add(oscillator);
        oscillator.onended = () => sounding.delete(oscillator);
        oscillator.start(time);
        oscillator.stop(time + seconds + 0.8);
      }
    },
    stop() {
      for (const oscillator of sounding) oscillator.stop();
      sounding.clear();
    },
  };
}
