/** Who listens to speech, as the user last chose it: some want no sound to leave their device. */
import * as v from 'valibot';
import { lacksAi, readSetting, writeSetting } from '../../../shell';
import { DEVICE_MODELS, type SpeechModel } from './transcribe';

const SETTING = 'velmoran.asr';

const SPEECH_MODELS: readonly (readonly [model: SpeechModel, label: string])[] = [
  ['cloud', 'Best (cloud)'],
  [DEVICE_MODELS.small, 'Good (on device)'],
  [DEVICE_MODELS.base, 'Fast (on device)'],
];

const isOffered = (model: SpeechModel) => model !== 'cloud' || !lacksAi('transcribe');

/** Those that can be had here. */
export const speechModels = () => SPEECH_MODELS.filter(([model]) => isOffered(model));

/** None until somebody has chosen: then no sound may be sent without a word about it. */
export function speechChoice(): SpeechModel | null {
  const chosen = readSetting(SETTING, v.nullable(v.picklist(SPEECH_MODELS.map(([model]) => model))), null);
  return chosen && !isOffered(chosen) ? DEVICE_MODELS.small : chosen;
}

/** The best one for those who haven't chosen. */
export const chosenSpeechModel = (): SpeechModel => speechChoice() ?? speechModels()[0]![0];

export const chooseSpeechModel = (model: SpeechModel) => writeSetting(SETTING, model);

export const whereSpeechGoes = (model: SpeechModel): string =>
  model === 'cloud'
    ? "The sound is sent to our servers to be written down. They don't keep it."
    : 'The speech is read on this device. No sound leaves it.';
