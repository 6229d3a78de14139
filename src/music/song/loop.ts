/** A part of a song that comes round without a seam. */
import type { Channels } from '../../audio/dsp';

/** For so long, in seconds, a part's end goes over into what comes before its start. */
const JOINT = 0.012;
/** At the very start of a song nothing comes before: there both ends are faded, so long. */
const FADE = 0.003;

/** What goes round: the sound from `lead` samples on. What lies before them leads into it at its end. */
export function closeLoop(ch: Channels, sr: number, lead: number): Channels {
  const joint = Math.round(JOINT * sr);
  const fade = Math.round(FADE * sr);
  return ch.map((sound) => {
    const loop = sound.slice(lead);
    const length = Math.min(lead, joint, loop.length);
    const end = loop.length - length;
    for (let i = 0; i < length; i++) {
      const share = (i + 0.5) / length;
      loop[end + i] = loop[end + i]! * (1 - share) + sound[lead - length + i]! * share;
    }
    for (let i = 0; length < fade && i < fade && i < loop.length; i++) {
      loop[i]! *= i / fade;
      loop[loop.length - 1 - i]! *= i / fade;
    }
    return loop;
  });
}
