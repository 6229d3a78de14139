/** A video's sound mixed through eight strips of the mixer, beside the same without. */
import { media } from '../e2e/kit/media';
import { inEditor } from './kit/page';
import type { Bench } from './run';

/**
 * Measures how much longer two minutes of sound take when eight lanes pass through strips of the
 * mixer than when the same project has no mix. One file of noise enters through the page's own
 * chooser, and its clip is copied to all lanes. Every setting is then timed in turn with the plain
 * project, and last come the browser's audio nodes alone. The printed figures are ratios, so 1.00
 * means no extra time.
 */
interface Hook {
  VX: { audio: { id: number; lane: number }[]; texts: object[]; mix?: object };
  normItem(item: object, kind: string): object;
  vMixAudio(rate: number, told: undefined, from: number, to: number, project: object): Promise<unknown>;
}
declare const __velmoran: Hook;

const SECONDS = 120;
const ROUNDS = 5;

const run = () =>
  inEditor(async (page) => {
    const music = media('music.wav', `-f lavfi -i anoisesrc=d=${SECONDS}:r=48000:a=0.1 -ac 2`);
    await page.goto('/#video');
    // The wait for the chooser has to start before the click, or its event could pass unheard.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.click('#vAdd')]);
    await chooser.setFiles(music);
    // The clip is there only some time after the file was chosen, and the lanes below are copies
    // of the first one.
    while ((await page.evaluate(() => __velmoran.VX.audio.length)) === 0) await page.waitForTimeout(50);
    const rounds = await page.evaluate(
      async ({ seconds, count }) => {
        const { VX, normItem, vMixAudio } = __velmoran;
        // Lanes 0 to 7 get the ids 100 to 107, so that no two copies share one. The lane numbers
        // return as the keys a0 to a7 of the mix.
        const lanes = Array.from({ length: 8 }, (_, lane) => ({ ...VX.audio[0], id: 100 + lane, lane }));
        const text = normItem({ id: 99, text: '', start: 0, dur: seconds }, 'text');
        const plain = { ...VX, texts: [text], audio: lanes, mix: undefined };
        const usual = { pan: 0, solo: false, role: 'mus', lo: 0, mid: 0, hi: 0, comp: 0 };
        // The given strip is spread last and so overrides the usual values. Volumes fall with the
        // lane, from 0 on the first to -7 on the eighth.
        const through = (strip: object) => ({
          ...plain,
          mix: {
            t: Object.fromEntries(
              lanes.map(({ lane }) => [`a${lane}`, { ...usual, vol: -lane, ...strip }]),
            ) as object,
            bus: { dia: 0, mus: -3, sfx: 0 },
            master: 0,
            limit: false,
          },
        });
        // Mixes 120 s as twelve stretches of 10 s, each begun when the one before is done.
        const time = async (project: object) => {
          const began = performance.now();
          // As exports do it.
          for (let at = 0; at < seconds; at += 10) await vMixAudio(48_000, undefined, at, at + 10, project);
          return performance.now() - began;
        };
        const settings = {
          'with their levels and places': { pan: 0.3 },
          'with an equalizer on each': { pan: 0.3, lo: 3, hi: 2 },
          'with a compressor on each as well': { pan: 0.3, lo: 3, hi: 2, comp: 0.5 },
        };
        /** What no mixer can do without: the browser's own filters and compressors, a track on each core. */
        const nodesAlone = async () => {
          // 480,000 samples at 48,000 a second are 10 s, the same stretch that the mixer gets at a
          // time.
          const noise = new AudioBuffer({ length: 480_000, numberOfChannels: 2, sampleRate: 48_000 });
          for (const c of [0, 1])
            noise.copyToChannel(
              noise.getChannelData(c).map(() => Math.random() / 5),
              c,
            );
          const began = performance.now();
          for (let at = 0; at < seconds; at += 10) {
            const tracks = lanes.map(() => {
              const context = new OfflineAudioContext(2, noise.length, noise.sampleRate);
              const source = new AudioBufferSourceNode(context, { buffer: noise });
              source
                .connect(new BiquadFilterNode(context, { type: 'lowshelf', frequency: 120, gain: 3 }))
                .connect(new BiquadFilterNode(context, { type: 'highshelf', frequency: 7000, gain: 2 }))
                .connect(new DynamicsCompressorNode(context, { threshold: -21, ratio: 4, knee: 8 }))
                .connect(context.destination);
              source.start();
              return context.startRendering();
            });
            // Eight contexts render side by side, and the next stretch waits for the slowest of
            // them.
            await Promise.all(tracks);
          }
          return performance.now() - began;
        };
        // This time is thrown away: what is only done on a first run would otherwise weigh on the
        // first ratio.
        await time(plain);
        const found: [name: string, ratio: number][] = [];
        const compare = async (name: string, measure: () => Promise<number>) => {
          const ratios: number[] = [];
          // Each run is divided by a plain one right after it, so that a machine that slows down
          // over time affects both.
          for (let i = 0; i < count; i++) ratios.push((await measure()) / (await time(plain)));
          // The median: of five sorted ratios, 5 >> 1 = 2 picks the third. Without the comparison,
          // sort would order numbers as text.
          found.push([name, ratios.sort((a, b) => a - b)[count >> 1]!]);
        };
        for (const [name, strip] of Object.entries(settings)) await compare(name, () => time(through(strip)));
        await compare("for the browser's equalizers and compressors alone", nodesAlone);
        return found;
      },
      { seconds: SECONDS, count: ROUNDS },
    );
    for (const [name, ratio] of rounds) console.log(`  ${ratio.toFixed(2)} times as long ${name}`);
  });

export default { name: 'Two minutes of eight tracks through the mixer', run } satisfies Bench;
