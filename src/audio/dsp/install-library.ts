import { publish } from '../../shell';
import { deEss } from './clean-up';
import { dsp } from './dsp';
import { encodeAs } from './encode/encode-as';
import { encodeMp3 } from './encode/mp3/mp3';
import { encodeWav } from './encode/wav';
import { deHum } from './hum';
import { aiDenoise, dfnDenoise, dfnLoad } from './models/denoise';
import { aiVocals, separateStems, voxLoad } from './models/separate';
import { detectPitch } from './music/pitch';
import { removeSilence } from './silence';
import { captionsFromWords } from './speech';

export function installSoundLibrary(): void {
  publish('__velmoran', { captionsFromWords, detectPitch, dsp, encodeMp3, encodeWav, removeSilence });
  publish('__velmoranAudio', {
    aiDenoise,
    aiVocals,
    deEss,
    deHum,
    dfnDenoise,
    dfnLoad,
    encodeAs,
    separateStems,
    voxLoad,
  });
}
