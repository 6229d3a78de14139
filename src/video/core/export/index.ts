/** Finished videos. */
export { pickVideoAudioCodec, pickVideoCodec, pickWebmCodec } from './codecs';
export { type Destination, growFile } from './destination';
export { Pictures } from './pictures';
export { VideoWriter } from './writer';
