/** Following a mask through a clip, against nothing but decoding its pictures. */
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import type { Bench } from './run';

/**
 * A small picture of colour bars glides over a test pattern, and vTrack follows it with a mask
 * laid on its starting place. Each round times that and then a bare decoding of the same clip, so
 * the ratio shows what following costs beyond getting at the pictures. Taking both in the same
 * round lets a slower spell of the machine weigh on both. The first round is dropped, and the
 * middle ratio is told with the least and the most.
 */
const SECONDS = 12;
const ROUNDS = 7;

interface Clip {
  mask: object;
  kf: { mx?: object[] };
}
interface Hook {
  VX: { v1: Clip[]; media: Map<number, { file: File; demux: { video: object } }> };
  decodeVideo(file: File, video: object, from: number, to: number): AsyncIterable<VideoFrame>;
  vTrack(clip: Clip, kind: string): Promise<void>;
}

const run = () =>
  inEditor(async (page) => {
    const wall = `-f lavfi -i testsrc2=s=1920x1080:r=30:d=${SECONDS} -f lavfi -i smptebars=s=480x320:r=30:d=${SECONDS}`;
    // The bars are 480 by 320 and their corner stays within 100 to 1100 across and 100 to 500
    // down, so they never leave the picture.
    const way = '-filter_complex [0][1]overlay=x=600+500*sin(t):y=300+200*sin(2*t)';
    const film = media('way.mp4', `${wall} ${way} -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 60`);
    await page.goto('/#video');
    await page.evaluate(() => {
      document.body.insertAdjacentHTML('beforeend', '<input type="file" id="given">');
    });
    await page.locator('#given').setInputFiles(film);
    const times = await page.evaluate(
      async ([length, rounds]) => {
        const hooks = globalThis as unknown as {
          __velmoran: Hook;
          __velmoranAI: { vImport(files: File[]): Promise<void> };
        };
        await hooks.__velmoranAI.vImport([...(document.getElementById('given') as HTMLInputElement).files!]);
        const { VX, decodeVideo, vTrack } = hooks.__velmoran;
        const [clip] = VX.v1;
        const [{ file, demux }] = [...VX.media.values()] as [{ file: File; demux: { video: object } }];
        // At the start the bars' corner is at 600, 300 and their middle at 840, 460. As a part of
        // the picture, counted from its centre, that is -0.0625 across and -0.074 down; their size
        // is a quarter of the width and about 0.3 of the height.
        const place = { x: (600 + 240) / 1920 - 0.5, y: (300 + 160) / 1080 - 0.5, w: 0.25, h: 0.3 };
        clip!.mask = { type: 'rect', feather: 0, round: 0, invert: false, ...place };
        const taken = async (work: () => Promise<unknown>) => {
          const began = performance.now();
          await work();
          return performance.now() - began;
        };
        const decode = async () => {
          // A frame holds on to decoder memory until it is closed, and decoding could stall if
          // they piled up.
          for await (const frame of decodeVideo(file, demux.video, 0, length)) frame.close();
        };
        const found: [follow: number, decode: number][] = [];
        for (let round = 0; round < rounds; round++) {
          // Emptied each round, so that the check below sees only what this round has found.
          clip!.kf = {};
          // The second await starts after the first has ended, so the two never run at once.
          found.push([await taken(() => vTrack(clip!, 'v1')), await taken(decode)]);
          if (!clip!.kf.mx) throw new Error('Nothing was followed.');
        }
        return found;
      },
      [SECONDS, ROUNDS] as const,
    );
    // The first round also loads the tool.
    const ratios = times
      .slice(1)
      .map(([follow, decode]) => follow / decode)
      .sort((one, other) => one - other);
    // Six ratios remain of seven rounds, so the middle is the fourth smallest, the upper of the
    // two in the centre.
    const [least, middle, most] = [ratios[0]!, ratios[ratios.length >> 1]!, ratios.at(-1)!].map((ratio) =>
      ratio.toFixed(2),
    );
    console.log(`  ${middle} times as long as decoding (${least} to ${most})`);
  });

export default { name: 'Following a mask through a clip at 1080p', run } satisfies Bench;
