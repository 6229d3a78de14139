/** An hour of 1080p with a phone's uneven frames: what the page needs to export it, and whether picture and sound stay together. */
import { execFileSync } from 'node:child_process';
import { media } from '../e2e/kit/media';
import { watchMemory } from './kit/memory';
import { inEditor } from './kit/page';
import type { Bench } from './run';

declare const __velmoran: { VX: { v1: object[] } };

const MINUTES = 60;
const RATE = 30;
/** In each part there is a flash with a beep at this second. */
const PART = 10;
const FLASH = 5;

function phoneVideo(): string {
  const flash = `drawbox=t=fill:color=white:enable='between(t,${FLASH},${FLASH}.3)'`;
  // Every seventh frame is missing, as phones leave some out.
  const picture = `testsrc2=s=1920x1080:r=${RATE}:d=${PART},eq=brightness=-0.4,${flash},select='mod(n,7)-3'`;
  const sound = `sine=880:d=${PART}:r=48000,volume=volume=0:enable='not(between(t,${FLASH},${FLASH}.3))'`;
  const coded = '-fps_mode vfr -pix_fmt yuv420p -c:v libx264 -preset veryfast -g 60 -c:a aac';
  const part = media('part.mp4', `-f lavfi -i ${picture} -f lavfi -i ${sound} ${coded}`);
  return media('phone.mp4', `-stream_loop ${(60 * MINUTES) / PART - 1} -i ${part} -c copy`);
}

/** By how many seconds the flash comes after the beep in the part that begins then. */
function apart(file: string, start: number): number {
  const read = (args: string) =>
    execFileSync('ffmpeg', [
      '-v',
      'error',
      '-ss',
      String(start),
      '-t',
      String(PART),
      '-i',
      file,
      ...args.split(' '),
      '-',
    ]);
  const light = read(`-vf scale=1:1:flags=area,format=gray -fps_mode cfr -r ${RATE} -f rawvideo`);
  const sound = read('-ac 1 -ar 8000 -f u8');
  return (
    light.findIndex((level) => level > 200) / RATE -
    sound.findIndex((level) => Math.abs(level - 128) > 12) / 8000
  );
}

const run = () =>
  inEditor(async (page) => {
    const source = phoneVideo();
    await page.goto('/#video');
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.click('#vAdd')]);
    await chooser.setFiles(source);
    await page.waitForFunction(() => __velmoran.VX.v1.length > 0, null, { timeout: 120_000 });
    const began = performance.now();
    const saved = page.waitForEvent('download', { timeout: 0 });
    const most = await watchMemory(
      page,
      page.evaluate(`__velmoran.vExportRun({ name: 'hour', res: '1080', fps: ${RATE} })`),
    );
    const minutes = (performance.now() - began) / 60_000;
    const file = await (await saved).path();
    console.log(`  ${MINUTES} minutes took ${minutes.toFixed(1)}, and the page ${most.toFixed(0)} MB at most`);
    const parts = (60 * MINUTES) / PART;
    for (const part of [0, 0.25, 0.5, 0.75, 1]) {
      const start = Math.round(part * (parts - 1)) * PART;
      const [own, given] = [apart(file, start), apart(source, start)].map((late) => (1000 * late).toFixed(0));
      console.log(
        `  ${(start / 60).toFixed(1)} min: flash ${own} ms after its beep, in the source ${given} ms`,
      );
    }
  });

export default { name: 'Export of an hour at 1080p', run } satisfies Bench;
