/**
 * The speech service. This server knows no speech model: it answers what lies in its folder. Without that, the editor
 * listens on the user's device.
 */
import * as v from 'valibot';
import { modelService } from './model-service';
import { refusal } from './service';

const SECONDS_A_CREDIT = 120;
/** Speech comes as text for bytes: 16,000 samples a second, two bytes each. */
const secondsOf = (audio: string) => (audio.length * 3) / 4 / 32_000;

const Asked = v.object({ prompt: v.string(), audio: v.string(), lang: v.string() });

export const speech = modelService({
  path: '/api/ai/transcribe',
  // 100 s of sound as text, and some room.
  limit: 6_000_000,
  schema: v.pipe(
    Asked,
    v.transform(({ prompt, lang, audio }) => ({ prompt, lang, seconds: secondsOf(audio) })),
  ),
  isThere: () => false,
  cost: ({ seconds }) => seconds / SECONDS_A_CREDIT,
  ask: () => refusal('unavailable', 503),
});
