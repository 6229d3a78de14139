/** What an encoder makes of the colours of a canvas. Only one that has encoded a picture tells. */

interface Colouring {
  /**
   * Canvases hold every value from 0 to 255, videos leave some out at both ends. Some encoders turn one into the other;
   * others keep the canvas's range and say so in the file, which many players overlook: black gets grey there.
   */
  marksFullRange: boolean;
  /** It counts colours in another way than it says in the file: green turns bluish. */
  isWrong: boolean;
}

const answers = new Map<string, Promise<Colouring>>();

export function colouringOf(config: VideoEncoderConfig): Promise<Colouring> {
  const key = [config.codec, config.width, config.height].join();
  const answer = answers.get(key) ?? encodeOne(config);
  answers.set(key, answer);
  return answer;
}

/** The two ways of counting lie far apart here. */
const GREEN = [48, 195, 51] as const;
/** What encoding may change of it. */
const SAME = 10;

async function encodeOne(config: VideoEncoderConfig): Promise<Colouring> {
  let encoded: { chunk: EncodedVideoChunk; about: VideoDecoderConfig } | undefined;
  const encoder = new VideoEncoder({
    output: (chunk, about) => {
      if (about?.decoderConfig) encoded ??= { chunk, about: about.decoderConfig };
    },
    error() {},
  });
  const canvas = new OffscreenCanvas(config.width, config.height);
  const surface = canvas.getContext('2d', { alpha: false })!;
  surface.fillStyle = `rgb(${GREEN})`;
  surface.fillRect(0, 0, canvas.width, canvas.height);
  const picture = new VideoFrame(canvas, { timestamp: 0 });
  try {
    encoder.configure(config);
    encoder.encode(picture, { keyFrame: true });
    await encoder.flush();
  } catch {
    // The export itself will say what is the matter.
  } finally {
    picture.close();
    if (encoder.state !== 'closed') encoder.close();
  }
  if (!encoded) return { marksFullRange: false, isWrong: false };
  const seen = await decodeOne(encoded.chunk, encoded.about);
  return {
    marksFullRange: encoded.about.colorSpace?.fullRange === true,
    isWrong: seen?.some((value, i) => Math.abs(value - GREEN[i]!) > SAME) ?? false,
  };
}

/** The colour that others would see; none when this browser can't decode what it encodes. */
async function decodeOne(chunk: EncodedVideoChunk, about: VideoDecoderConfig): Promise<number[] | null> {
  let seen: number[] | null = null;
  const surface = new OffscreenCanvas(1, 1).getContext('2d', { alpha: false })!;
  const decoder = new VideoDecoder({
    output: (frame) => {
      surface.drawImage(frame, 0, 0);
      frame.close();
      seen = [...surface.getImageData(0, 0, 1, 1).data.subarray(0, 3)];
    },
    error() {},
  });
  try {
    decoder.configure(about);
    decoder.decode(chunk);
    await decoder.flush();
  } catch {
    // Nothing is known, then.
  } finally {
    if (decoder.state !== 'closed') decoder.close();
  }
  return seen;
}
