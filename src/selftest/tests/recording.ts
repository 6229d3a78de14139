/** A clip that is recorded on the spot, as browsers write them: a canvas that changes its colour, and a tone. */
import { waitMs } from '../../shell';
import { newCanvas } from '../material';

const SECONDS = 3;
/**
 * About 30 drawings a second, in step with the rate at which the canvas is captured.
 */
const FRAME_MS = 33;

/** A tone for the recorder; none where sound may not begin without a press. */
async function toneTrack(context: AudioContext): Promise<MediaStreamTrack | undefined> {
  // Where sound needs a press first, `resume` may stay pending for good. So the wait ends after
  // half a second, and the state decides.
  await Promise.race([context.resume(), waitMs(500)]);
  if (context.state !== 'running') return undefined;
  const tone = context.createOscillator();
  const output = context.createMediaStreamDestination();
  tone.connect(output);
  tone.start();
  return output.stream.getAudioTracks()[0];
}

/**
 * Draws for three seconds while the recorder runs. The hue turns by 120 degrees a second, so it
 * goes round once in a recording.
 */
export async function recordCanvas(): Promise<File> {
  const [canvas, drawing] = newCanvas(640, 360);
  const began = performance.now();
  const draw = () => {
    const seconds = (performance.now() - began) / 1000;
    drawing.fillStyle = `hsl(${seconds * 120} 70% 45%)`;
    drawing.fillRect(0, 0, canvas.width, canvas.height);
    drawing.fillStyle = '#fff';
    drawing.font = '40px sans-serif';
    drawing.fillText(`Test ${seconds.toFixed(1)}`, 40, 180);
  };
  draw();
  const sound = new AudioContext();
  const stream = canvas.captureStream(30);
  try {
    const tone = await toneTrack(sound);
    if (tone) stream.addTrack(tone);
    const recorder = new MediaRecorder(stream);
    const parts: Blob[] = [];
    // The handlers are in place before the recorder starts, so neither its end nor an error can be
    // missed.
    const ended = new Promise((resolve, reject) => {
      recorder.onstop = resolve;
      recorder.onerror = () => reject(new Error('the recorder broke off'));
    });
    recorder.ondataavailable = ({ data }) => parts.push(data);
    recorder.start(200);
    const started = performance.now();
    while (performance.now() - started <= SECONDS * 1000) {
      draw();
      await waitMs(FRAME_MS);
    }
    // The last piece of data comes after this call but before `onstop`. Building the file without
    // waiting for `ended` would cut off its end.
    recorder.stop();
    await ended;
    const type = recorder.mimeType || parts[0]?.type || 'video/webm';
    return new File(parts, type.includes('mp4') ? 'recorded.mp4' : 'recorded.webm', { type });
  } finally {
    // Runs after a failure too; otherwise the capture and the audio context would stay open.
    for (const track of stream.getTracks()) track.stop();
    await sound.close();
  }
}
