/** Finished videos. */
export { pickVideoAudioCodec, pickVideoCodec, pickWebmCodec } from './codecs';
export { VideoWriter } from './writer';
