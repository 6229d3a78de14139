import { publish } from '../../shell';
import { encodeWav } from './encode/wav';
import { removeSilence } from './kernels/silence';
import { aiDenoise, dfnDenoise, dfnLoad } from './models/denoise';
import { aiVocals, separateStems, voxLoad } from './models/separate';
import { detectPitch } from './music/pitch';
import { deEss } from './process/ess-and-gate';
import { deHum } from './process/hum-removal';
import { dsp } from './process/spectral';
import { captionsFromWords, pcm16k, transcribe } from './speech';
import { encodeAs, encodeMp3 } from './ui/exporting';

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
  publish('__velmoranAI', { pcm16k, transcribe });
}
