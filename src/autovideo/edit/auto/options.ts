/** What Auto edit does to a video, as it was chosen last. */
import * as v from 'valibot';
import { readSetting, writeSetting } from '../../../shell';

const SETTING = 'velmoran.autoedit';

const on = v.fallback(v.boolean(), true);

const Options = v.object({
  /** Cuts out pauses and silences. */
  pauses: on,
  /** Captions word by word, in full lines, or none. */
  caps: v.fallback(v.picklist(['words', 'lines', '']), 'words'),
  shape: v.fallback(v.picklist(['9:16', '1:1', '16:9', 'keep']), '9:16'),
  /** A piece of the library, or "none". */
  music: v.fallback(v.string(), 'lofi'),
  broll: on,
  brand: on,
  /** As loud as social apps want it. */
  lufs: on,
});

export type AutoEditOptions = v.InferOutput<typeof Options>;

export const autoEditOptions = (): AutoEditOptions => readSetting(SETTING, Options, v.parse(Options, {}));

export function keepAutoEditOptions(options: AutoEditOptions): void {
  writeSetting(SETTING, options);
}

/** Loudness, for the export. */
export const SOCIAL_LUFS = -14;
