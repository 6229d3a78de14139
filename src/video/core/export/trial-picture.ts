/**
 * Canvases hold every value from 0 to 255, videos leave some out at both ends. Some encoders turn one into the other;
 * others keep the canvas's range and say so in the file, which many players overlook: black gets grey there.
 */

const answers = new Map<string, Promise<boolean>>();

/** Whether an encoder of this kind keeps the range of a canvas. Only one that has encoded a picture tells. */
export function marksFullRange(config: VideoEncoderConfig): Promise<boolean> {
  const key = [config.codec, config.width, config.height].join();
  const answer = answers.get(key) ?? encodeOne(config);
  answers.set(key, answer);
  return answer;
}

async function encodeOne(config: VideoEncoderConfig): Promise<boolean> {
  let range: boolean | null | undefined;
  const encoder = new VideoEncoder({
    output: (_chunk, about) => {
      range ??= about?.decoderConfig?.colorSpace?.fullRange;
    },
    error() {},
  });
  const canvas = new OffscreenCanvas(config.width, config.height);
  canvas.getContext('2d', { alpha: false });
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
  return range === true;
}
