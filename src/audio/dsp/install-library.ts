import { publish } from '../../shell';
import { deEss } from './clean-up';
import { dsp } from './dsp';
import { encodeAs } from './encode/encode-as';
import { encodeMp3 } from './encode/mp3/mp3';
import { encodeWav } from './encode/wav';
import { detectPitch } from './music/pitch';
import { removeSilence } from './silence';

export function installSoundLibrary(): void {
  publish('__velmoran', { detectPitch, dsp, encodeMp3, encodeWav, removeSilence });
  publish('__velmoranAudio', { deEss, encodeAs });
}
