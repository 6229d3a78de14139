/** What scripts of others get from the program's objects on the window. */
import { readFileSync } from 'node:fs';
import { expect, media, test } from './kit';

type Members = Record<string, (...given: unknown[]) => unknown>;
type Hooks = Record<`__${string}`, Members>;

const film = () =>
  media(
    'film.mp4',
    '-f lavfi -i testsrc2=s=320x180:d=1:r=25 -f lavfi -i sine=440:duration=1 -pix_fmt yuv420p -c:v libx264 -c:a aac',
  );

test('scripts follow long work by functions, stop it by a test, and keep what they hand over', async ({
  editor,
  page,
}) => {
  await editor.openClip(film());
  await editor.arrive('clips');
  const found = await page.evaluate(async () => {
    const { __qt, __velmoran, __velmoranAI, __velmoranAudio, __velmoranPlus } = globalThis as unknown as Hooks;
    const { VX, CK } = __velmoran as unknown as {
      VX: { aspect: string; media: Map<number, object> };
      CK: { opts: object };
    };
    Object.assign(CK.opts, { speech: false, reframe: 'none' });
    const [clip] = VX.media.values();
    // Shared by all calls that report progress; only its first two entries are checked by value,
    // since the later ones are copied from the result itself.
    const told: unknown[] = [];
    const tell = (_: number, text: string) => told.push(text);
    // Turns a rejection into its message. Work that finishes in spite of the stop test yields its
    // own result instead, which then differs from the expected 'cancel'.
    const stopped = async (work: unknown) => (work as Promise<unknown>).catch((error: Error) => error.message);
    const stop = () => true;
    // Must run before the other work, because its two messages are expected at the front of
    // `told`.
    await __velmoranPlus!['vAutoEditRun']!({ shape: '1:1' }, tell, () => false);
    const analysis = (await __velmoranAI!['ckAnalyse']!(clip, { set: tell }, () => false)) as { dur: number };
    // 8 × 8 pixels of 4 bytes make 256. Had the buffer been transferred to a worker rather than
    // copied, the caller's array would have a length of 0 afterwards.
    const picture = new ImageData(8, 8);
    const png = (await __qt!['qtPngQuant']!(picture, 16)) as Blob;
    const hum = Float32Array.from({ length: 44_100 }, (_, i) => Math.sin((i * 2 * Math.PI * 50) / 44_100));
    const clean = await __velmoranAudio!['deHum']!([hum], 44_100, { freq: '50', harm: 1 });
    // Properties are evaluated in order, so `aspect` is read before the stopped run below asks for
    // 9:16.
    return {
      aspect: VX.aspect,
      dur: Math.round(analysis.dur),
      told,
      stopped: [
        await stopped(__velmoranPlus!['vAutoEditRun']!({ shape: '9:16' }, tell, stop)),
        await stopped(__velmoranPlus!['vAutoBroll']!([], { isCancelled: stop })),
        await stopped(__velmoranPlus!['translateList']!(['Yes'], 'en', 'de', tell, stop)),
        await stopped(__velmoranAI!['ckAnalyse']!(clip, { set: tell }, stop)),
      ],
      png: png.type,
      kept: picture.data.length,
      left: Math.abs((clean as Float32Array[])[0]!.at(-1)!) < 0.1,
    };
  });
  expect(found).toEqual({
    aspect: '1:1',
    dur: 1,
    told: ['Reframing…', 'Done', ...found.told.slice(2)],
    stopped: ['cancel', 'cancel', 'cancel', 'cancel'],
    png: 'image/png',
    kept: 256,
    left: true,
  });
});

test('scripts read project files, and choose from the library for themselves', async ({ editor, page }) => {
  await editor.openClip(film());
  const file = await editor.saved(() => page.evaluate('__velmoran.vSaveProjectFile()'));
  // Arguments to the page have to be serialisable, so the bytes travel as base64 text and are
  // rebuilt there.
  const data = readFileSync(file).toString('base64');
  const found = await page.evaluate(async (text) => {
    const { __velmoran, __velmoranVideo } = globalThis as unknown as Hooks;
    const { isProjectZip, unzip, vImportProject } = __velmoran!;
    const bytes = Uint8Array.from(atob(text), (c) => c.charCodeAt(0));
    const archive = (await unzip!(bytes)) as { get(name: string): Promise<Uint8Array | null> };
    const manifest = await archive.get('project.json');
    // The four answers match the expected list by position. A file called .zip that holds only
    // text must be refused, so the name isn't enough, and the import is fed with whatever the
    // check returns for the real project.
    const result = [
      manifest instanceof Uint8Array && JSON.parse(new TextDecoder().decode(manifest)).format,
      await archive.get('nothing'),
      await isProjectZip!(new File(['text'], 'text.zip')),
      await vImportProject!(await isProjectZip!(new File([bytes], 'film.zip'))),
    ];
    // The library opens with 'mine', yet the tabs are expected in the order of `only`, and no
    // others may appear.
    await __velmoranVideo!['vStock']!('mine', { only: ['sfx', 'mine'], title: 'Choose a sound', onPick() {} });
    return result;
  }, data);
  expect(found).toEqual(['velmoran-project', null, false, true]);
  const library = page.getByRole('dialog', { name: 'Choose a sound' });
  await expect(library.getByRole('tab')).toHaveText(['Sound effects', 'My library']);
});

test('scripts draw layers, and select and paint by places on the page', async ({ editor, page }) => {
  await editor.open('image');
  const found = await page.evaluate(async () => {
    const image = (globalThis as unknown as Hooks)['__velmoranImage']!;
    const { IM, IM_TOOLS2 } = image as unknown as {
      IM: { selMask: HTMLCanvasElement; selMode: string };
      IM_TOOLS2: Record<string, Members>;
    };
    const alpha = (canvas: HTMLCanvasElement, x: number, y: number) =>
      canvas.getContext('2d')!.getImageData(x, y, 1, 1).data[3];
    await image['imStartDoc']!(300, 200, 'Card');
    // Covers x from 50 to 150 and y from 50 to 130, so (100, 90) is its centre, (60, 60) lies
    // within it and (10, 10) outside.
    const square = Object.assign(image['imAddShape']!('rect') as object, { x: 50, y: 50, w: 100, h: 80 });
    const drawn = Object.assign(document.createElement('canvas'), { width: 300, height: 200 });
    image['imDrawLayer']!(drawn.getContext('2d'), square);
    image['imSetSel']!(image['imWand']!(60, 60, 10, true));
    // Read at once, because the rectangle drawn next changes the same mask.
    const wand = [alpha(IM.selMask, 60, 60), alpha(IM.selMask, 10, 10)];
    IM.selMode = 'rect';
    const { select } = IM_TOOLS2;
    // The drag goes from (10, 20) to (60, 70). So (12, 22) is just inside, while (65, 65) is
    // outside it but was within the wand's selection: a 0 there shows that the new selection
    // replaces the old one.
    select!['down']!(10, 20, new PointerEvent('pointerdown'));
    select!['move']!(60, 70, new PointerEvent('pointermove'));
    select!['up']!(new PointerEvent('pointerup'));
    return { drawn: alpha(drawn, 100, 90), wand, rect: [alpha(IM.selMask, 12, 22), alpha(IM.selMask, 65, 65)] };
  });
  expect(found).toEqual({ drawn: 255, wand: [255, 0], rect: [255, 0] });
});
