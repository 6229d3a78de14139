/** "Time & pitch": faster, slower, higher, lower. */
import { dsp } from '../process/spectral';
import { changeSpeed } from '../process/speed';
import { copyChannels } from '../work/copy-samples';
import { num, presets, range, signed } from './params';
import type { EffectDef } from './types';

export const timeAndPitch = {
  speed: {
    label: 'Speed',
    desc: 'Faster or slower, pitch follows',
    group: 'Time & pitch',
    params: [range('pct', 'Speed', 125, [25, 400, 1], '%')],
    presets: presets(['pct'], { '0.5×': [50], '0.75×': [75], '1.25×': [125], '1.5×': [150], '2×': [200] }),
    // The percentage becomes a factor, 125 % giving 1.25. No length is asked for here, unlike in
    // `pitch` below.
    run: (channels, sr, values, progress, job) =>
      changeSpeed(channels, sr, num(values['pct']) / 100, undefined, { progress, signal: job?.signal }),
  },
  tempo: {
    label: 'Tempo',
    desc: 'Faster or slower, same pitch',
    group: 'Time & pitch',
    heavy: true,
    params: [signed('pct', 'Tempo change', 15, [-50, 100, 1], '%')],
    presets: presets(['pct'], {
      'Slower (−25%)': [-25],
      'Slightly slower (−10%)': [-10],
      'Slightly faster (+10%)': [10],
      'Faster (+25%)': [25],
      'Double (+100%)': [100],
    }),
    run(channels, sr, values, progress, job) {
      const change = num(values['pct']);
      // No change skips the stretching, yet still answers with a copy, so the result never shares
      // its arrays with the clip.
      if (change === 0) return copyChannels(channels);
      return dsp('stretch', channels, sr, { rate: 1 + change / 100 }, progress, job?.signal);
    },
  },
  pitch: {
    label: 'Pitch',
    desc: 'Higher or lower, same length',
    group: 'Time & pitch',
    heavy: true,
    params: [signed('st', 'Pitch change', 2, [-12, 12, 0.5], 'semitones')],
    presets: presets(['st'], {
      'Octave down': [-12],
      'Deep voice': [-4],
      'Higher voice': [4],
      Chipmunk: [8],
      'Octave up': [12],
    }),
    // Changes the length first and the speed second, so that the two changes of length cancel and
    // only the pitch remains. For +12 semitones the ratio is 2: stretching at rate 0.5 doubles the
    // length, and playing that twice as fast restores it an octave higher.
    async run(channels, sr, values, progress, job) {
      const semitones = num(values['st']);
      if (semitones === 0) return copyChannels(channels);
      const ratio = 2 ** (semitones / 12);
      // Stretching fills the first nine tenths of the progress, and the change of speed the last
      // tenth, so the bar runs through once.
      const stretched = await dsp(
        'stretch',
        channels,
        sr,
        { rate: 1 / ratio },
        (part) => progress?.(part * 0.9),
        job?.signal,
      );
      // The clip's own length is passed along, so rounding in the two steps need not decide how
      // long the result is.
      return changeSpeed(stretched, sr, ratio, channels[0]?.length, {
        progress: (part) => progress?.(0.9 + part * 0.1),
        signal: job?.signal,
      });
    },
  },
} satisfies Record<string, EffectDef>;
