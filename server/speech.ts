/**
 * The speech service. This server knows no speech model: it answers what lies in its folder. Without that, the editor
 * listens on the user's device.
 */
import * as v from 'valibot';
import { modelService, noModel } from './model-service';

const Asked = v.object({ prompt: v.string(), audio: v.string(), lang: v.string() });

export const speech = modelService({
  path: '/api/ai/transcribe',
  // 100 s of sound as text, and some room.
  limit: 6_000_000,
  schema: v.pipe(
    Asked,
    v.transform(({ prompt, lang }) => ({ prompt, lang })),
  ),
  ask: noModel,
});
