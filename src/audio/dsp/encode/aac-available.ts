/** Whether this browser can write AAC: asked by whoever offers formats, long before the encoders are loaded. */
export const AAC_CODEC = 'mp4a.40.2';

let available: Promise<boolean> | null = null;

/** Whether M4A files can be made here. Asked once. */
export function aacEncoderAvailable(): Promise<boolean> {
  available ??= (async () => {
    if (typeof AudioEncoder === 'undefined' || typeof AudioData === 'undefined') return false;
    const config = { codec: AAC_CODEC, sampleRate: 44_100, numberOfChannels: 2, bitrate: 192_000 };
    return (await AudioEncoder.isConfigSupported(config)).supported === true;
  })().catch(() => false);
  return available;
}
