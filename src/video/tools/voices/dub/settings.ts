/** How the last dub was wanted. */
import * as v from 'valibot';
import { readSetting } from '../../../../shell';
import { TRANSLATE_LANGS } from '../../captions';
import { DUB_VOICES } from './voices';

export const DUB_SETTING = 'velmoran.dub';

const DubSettings = v.object({
  from: v.fallback(v.picklist(TRANSLATE_LANGS.map(([code]) => code)), 'en'),
  to: v.fallback(v.picklist(Object.keys(DUB_VOICES)), 'es'),
  voice: v.fallback(v.string(), ''),
  /** What becomes of the voices that are in the video. */
  orig: v.fallback(v.picklist(['mute', 'quiet']), 'mute'),
  caps: v.fallback(v.boolean(), true),
});
export type DubSettings = v.InferOutput<typeof DubSettings>;

/** With a voice that speaks the language. */
export function lastDub(): DubSettings {
  const standard: DubSettings = { from: 'en', to: 'es', voice: '', orig: 'mute', caps: true };
  return withVoice(readSetting(DUB_SETTING, DubSettings, standard));
}

export function withVoice(settings: DubSettings): DubSettings {
  const voices = DUB_VOICES[settings.to] ?? [];
  const isOffered = voices.some(([voice]) => voice === settings.voice);
  return isOffered ? settings : { ...settings, voice: voices[0]?.[0] ?? '' };
}
