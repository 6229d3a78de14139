/** What is recorded, and where the camera's picture goes. */
import * as v from 'valibot';
import { readSetting } from '../../../../shell';

export const RECORD_SETTING = 'velmoran.rec';

const RecordSettings = v.object({
  src: v.picklist(['both', 'screen', 'cam']),
  mic: v.fallback(v.boolean(), true),
  /** The sound of the screen itself. */
  sys: v.fallback(v.boolean(), false),
  shape: v.fallback(v.picklist(['circle', 'rounded']), 'circle'),
  corner: v.fallback(v.picklist(['br', 'bl', 'tr', 'tl']), 'br'),
});
export type RecordSettings = v.InferOutput<typeof RecordSettings>;

/** Phones have no way to capture the screen. */
export const canRecordScreen = () => typeof navigator.mediaDevices?.getDisplayMedia === 'function';

/** Browsers that record the screen's own sound know whether to go on playing it meanwhile. */
export const canRecordScreenSound = () =>
  canRecordScreen() && 'suppressLocalAudioPlayback' in navigator.mediaDevices.getSupportedConstraints();

export function lastRecording(): RecordSettings {
  const src = canRecordScreen() ? 'both' : 'cam';
  const standard: RecordSettings = { src, mic: true, sys: false, shape: 'circle', corner: 'br' };
  const settings = readSetting(RECORD_SETTING, RecordSettings, standard);
  return canRecordScreen() ? settings : { ...settings, src: 'cam' };
}
