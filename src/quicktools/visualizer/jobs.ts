/** What the threads do that draw the pictures of a video. */
import { transfer } from '../../shell';
import { drawVisualizerFrame, type Moment, type Scene, type Surface } from './draw';

interface Stage {
  scene: Scene;
  W: number;
  H: number;
  /** How the pixels are to be marked; none when the canvas can be handed over as it is. */
  colours: VideoColorSpaceInit | null;
}

let stage: (Stage & { surface: Surface; pixels: Uint8Array<ArrayBuffer> }) | null = null;
let words: ImageBitmap | null = null;

export const frameJobs = {
  begin(given: Stage): void {
    const { W, H } = given;
    const surface = new OffscreenCanvas(W, H).getContext('2d', { alpha: false })!;
    stage = { ...given, surface, pixels: new Uint8Array(4 * W * H) };
  },
  /** The words come along when they have changed. */
  async draw(moment: Omit<Moment, 'words'> & Partial<Moment>): Promise<VideoFrame> {
    const { H, W, colours, pixels, scene, surface } = stage!;
    if (moment.words) {
      words?.close();
      words = moment.words;
    }
    drawVisualizerFrame(surface, scene, { ...moment, words: words! });
    const shown = new VideoFrame(surface.canvas, { timestamp: 0 });
    if (!colours) return transfer(shown, [shown]);
    // In the order in which the canvas has them, they are copied eight times as fast.
    const order = shown.format?.startsWith('BGR') ? 'BGR' : 'RGB';
    await shown.copyTo(pixels, { format: `${order}A` });
    shown.close();
    const looks = { format: `${order}X`, codedWidth: W, codedHeight: H, colorSpace: colours } as const;
    const copy = new VideoFrame(pixels, { ...looks, timestamp: 0 });
    return transfer(copy, [copy]);
  },
};
