/** The voices that one can take on. */

/** What is left out or 0 changes nothing. */
export interface VoiceSettings {
  /** Semitones. */
  st?: number;
  /** Corners of filters in Hz. */
  hp?: number;
  lp?: number;
  band?: readonly [low: number, high: number];
  /** More bass, in dB. */
  low?: number;
  /** Distortion, up to 1. */
  drive?: number;
  /** Multiplies the voice by a tone of so many Hz; `ringMix` is the share of what comes of it. */
  ring?: number;
  ringMix?: number;
  /** Seconds: so short an echo makes the voice metallic. */
  comb?: number;
  chorus?: 1;
  /** In place of the chorus. */
  wobble?: 1;
  /** Level and length in seconds of the reverb. */
  verb?: number;
  verbS?: number;
  /** Seconds. */
  echo?: number;
  /** Level of the hiss. */
  noise?: number;
  crackle?: 1;
}

interface Voice {
  label: string;
  settings: VoiceSettings;
}

export const VOICE_PRESETS = {
  deep: { label: 'Deep voice', settings: { st: -5 } },
  chip: { label: 'Chipmunk', settings: { st: 8 } },
  robot: { label: 'Robot', settings: { ring: 55, comb: 0.006, st: -1 } },
  monster: { label: 'Monster', settings: { st: -9, drive: 0.5, verb: 0.35, low: 4 } },
  alien: { label: 'Alien', settings: { st: 3, ring: 260, ringMix: 0.45, chorus: 1 } },
  radio: { label: 'Radio', settings: { band: [380, 3200], drive: 0.35, noise: 0.012 } },
  phone: { label: 'Telephone', settings: { band: [320, 3400], drive: 0.12 } },
  mega: { label: 'Megaphone', settings: { band: [650, 4200], drive: 0.85 } },
  cave: { label: 'Cave', settings: { verb: 0.6, verbS: 3.2, echo: 0.28 } },
  hall: { label: 'Cathedral', settings: { verb: 0.75, verbS: 6 } },
  under: { label: 'Underwater', settings: { lp: 520, wobble: 1, verb: 0.2 } },
  ghost: { label: 'Ghost', settings: { st: 2, verb: 0.65, verbS: 4.5, chorus: 1, hp: 300 } },
  old: { label: 'Old record', settings: { band: [220, 5200], drive: 0.15, noise: 0.006, crackle: 1 } },
  helium: { label: 'Helium', settings: { st: 12 } },
} satisfies Record<string, Voice>;

export type VoiceKey = keyof typeof VOICE_PRESETS;
