/** Dubs, speakers, cameras that filmed the same, and recording the screen. */
import type { Page } from '@playwright/test';
import { expect, media, probe, test } from './kit';
import { serveModel, speakerModels, toneVoice, toneVoiceFile, translationModel } from './kit/models';

/**
 * `start` is the place on the timeline, while `in` and `out` bound the part used of the source;
 * all three are in seconds.
 */
interface Item {
  id: number;
  start: number;
  in: number;
  out: number;
  volume: number;
  lane: number;
  dub?: string;
  voice?: boolean;
}
declare const __velmoran: {
  VX: {
    v1: Item[];
    ovl: Item[];
    audio: Item[];
    texts: { text: string; start: number; dur: number }[];
    markers: number[];
    chapters: Record<string, string>;
    tracks: Record<string, boolean>;
    time: number;
    mc: { cuts: { t: number; a: number }[] } | null;
    media: Map<number, { name: string; duration: number; hasAudio: boolean }>;
  };
  vSetSel(refs: object[]): void;
  vSeek(time: number): void;
};

test('a video speaks another language, also without the service, and one after the other', async ({
  editor,
  page,
}) => {
  editor.expectError(/429|404/);
  // Each file name gets its repository's path in front, so that the translation model and the
  // voices can be served from one table.
  const translation = Object.entries(translationModel()).map(
    ([name, file]) => [`opus-mt-en-de/resolve/main/${name}`, file] as const,
  );
  await serveModel(page, 'https://huggingface.co/', {
    ...Object.fromEntries(translation),
    ...toneVoiceFile('de_DE-thorsten-medium'),
    ...toneVoice(),
  });
  const words = ['hello', 'brave', 'world.'].map((w, i) => ({ w, s: 0.5 + i * 0.4, e: 0.8 + i * 0.4 }));
  await page.route('**/api/ai/transcribe', (route) =>
    route.fulfill({ json: { text: 'hello', segs: [{ s: 0, e: 3, t: '', w: words }] } }),
  );
  // Read by the handler at each request, so that the same route first answers with a translation
  // and, once this is true, refuses with 429.
  let used = false;
  await page.route('**/api/ai/text', (route) =>
    used
      ? route.fulfill({ status: 429, json: { error: 'budget' } })
      : route.fulfill({ json: { text: '{"lines": ["1. Hola mundo"]}' } }),
  );
  await editor.openClip(
    media(
      'talk.mp4',
      '-f lavfi -i color=teal:s=320x180:r=10:d=3 -f lavfi -i sine=300:duration=3 -c:v libx264 -c:a aac',
    ),
  );
  const dub = async (language: string) => {
    // Clicked from within the page, which works even while the button is not in view.
    await page.evaluate(() => document.getElementById('vDubB')!.click());
    await page.getByLabel('Dub into', { exact: true }).selectOption(language);
    await page.getByRole('button', { name: 'Dub my video' }).click();
  };
  await dub('es');
  await expect(editor.toast()).toHaveText('Dubbed into Spanish. Press play to hear it.');
  const state = () =>
    page.evaluate(() => {
      const { v1, audio, texts, tracks } = __velmoran.VX;
      return { volume: v1[0]!.volume, dubs: audio.map(({ dub, lane }) => [dub, lane]), texts, tracks };
    });
  // The original is silenced through its volume, and the dub lies on the first sound lane.
  expect(await state()).toMatchObject({ volume: 0, dubs: [['es', 0]], texts: [{ text: 'Hola mundo' }] });
  // The three words run from 0.5 to 1.6 s, and the translated line must begin where the first of
  // them does.
  expect((await state()).texts[0]!.start).toBeCloseTo(0.5, 2);

  used = true;
  await dub('de');
  await expect(editor.toast()).toHaveText('Dubbed into German. Press play to hear it.');
  // The second dub goes to a lane of its own and leaves the Spanish one in place; `am0` is now set
  // for lane 0, where that one lies.
  expect(await state()).toMatchObject({
    dubs: [
      ['es', 0],
      ['de', 1],
    ],
    tracks: { am0: true },
  });
  // A single undo must take back the whole German dub, sound and text together.
  await page.locator('#vUndo').click();
  expect(await state()).toMatchObject({ dubs: [['es', 0]], texts: [{ text: 'Hola mundo' }] });
});

test('it is marked who speaks when', async ({ editor, page }) => {
  await serveModel(page, 'https://huggingface.co/', speakerModels());
  // A soft voice, a loud one, and the soft one again after ten seconds.
  const voices = '0.12*sin(2*PI*t*300)*(lt(t\\,3)+gt(t\\,10.5))+0.9*sin(2*PI*t*2500)*between(t\\,4\\,7)';
  // The soft voice is a 300 Hz tone from 0 to 3 s and from 10.5 s on, the loud one 2500 Hz from 4
  // to 7 s. Commas inside the expression are escaped because ffmpeg would otherwise read them as
  // the end of a filter.
  await editor.openClip(
    media(
      'two.mp4',
      `-f lavfi -i color=teal:s=320x180:r=5:d=13 -f lavfi -i aevalsrc=${voices}:d=13:s=48000 -c:v libx264 -c:a aac`,
    ),
  );
  await page.locator('#vCapB').click();
  await page.getByText('Find speakers…').click();
  await expect(page.getByRole('heading', { name: '2 speakers found' })).toBeVisible();
  await page.getByRole('button', { name: 'Add speaker markers' }).click();
  await expect(editor.toast()).toHaveText('Markers show where each speaker starts');
  const { markers, chapters } = await page.evaluate(() => __velmoran.VX);
  // The third stretch must be recognised as the first voice again instead of becoming a third
  // speaker, although its gap from the first is filled by another voice.
  expect(Object.values(chapters)).toEqual(['Speaker 1', 'Speaker 2', 'Speaker 1']);
  // The starts are those of the tones, with up to 0.15 s of error allowed either way.
  for (const [i, at] of [0, 4, 10.5].entries()) expect(Math.abs(markers[i]! - at)).toBeLessThan(0.15);
});

test('cameras are lined up by their sound, switched between, and cut into shots', async ({ editor, page }) => {
  // The second one began 1.3 s later.
  const claps = (from: number) => `0.5*sin(3000*(t+${from}))*lt(mod((t+${from})*(t+${from})*3.7\\,1)\\,0.2)`;
  // `from` shifts the sound: at its own second t, a camera hears what happened at t + `from`. The
  // time is squared in the pattern, so the gaps between claps keep changing and a wrong offset
  // does not fit throughout.
  const camera = (colour: string, from: number, seconds: number) =>
    media(
      `${colour}.mp4`,
      `-f lavfi -i color=${colour}:s=320x180:r=25:d=${seconds} -f lavfi -i aevalsrc=${claps(from)}:d=${seconds}:s=48000 -c:v libx264 -c:a aac`,
    );
  await editor.openClip(camera('red', 0, 6));
  await editor.pick(() => page.locator('#vAdd').click(), camera('blue', 1.3, 4));
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);
  // Both clips have to be selected before the menu opens, as its entry offers to line up 2 angles.
  await page.evaluate(() => __velmoran.vSetSel(__velmoran.VX.v1.map(({ id }) => ({ kind: 'v1', id }))));
  await page.locator('#vInner .vitem').first().click({ button: 'right' });
  await page.getByText('Multicam: line up 2 angles by sound').click();
  await expect(editor.toast()).toHaveText('2 angles lined up (offsets +1.30 s). Play and press 1–2 to switch.');
  const press = async (time: number, key: string) => {
    await page.evaluate((t) => __velmoran.vSeek(t), time);
    await page.keyboard.press(key);
  };
  const seen = () =>
    page.locator('#vPrev').evaluate((canvas: HTMLCanvasElement) => {
      // The cameras film plain red and plain blue, so one pixel from the middle tells which is
      // shown.
      const [red, , blue] = canvas
        .getContext('2d')!
        .getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data;
      return red! > blue! ? 'red' : 'blue';
    });
  // Pressed out of order on purpose. The switch back at 3 s makes the one at 4 s needless, as
  // camera 1 is already on, so 2 switches remain: to 2 at 2 s and to 1 at 3 s.
  await press(4, '1');
  await press(2, '2');
  await press(3, '1');
  await expect(page.locator('#vMc')).toContainText('2 switches');
  await page.evaluate(() => __velmoran.vSeek(2.5));
  await expect.poll(seen).toBe('blue');
  await page.evaluate(() => __velmoran.vSeek(1.5));
  await expect.poll(seen).toBe('red');

  const overlays = () =>
    page.evaluate(() =>
      __velmoran.VX.ovl.map(({ start, in: from, out }) => [start, from, out].map((t) => +t.toFixed(2))),
    );
  // What is exported is what was seen, and the switching goes on.
  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name: 'Video (MP4 or WebM)' }).click();
  // Opening the export and cancelling it must not end the multicam edit or lose its switches.
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await expect(page.locator('#vMc')).toContainText('2 switches');
  await page.locator('#vMc').getByRole('button', { name: 'Done' }).click();
  await expect(editor.toast()).toHaveText('Multicam edit done (3 shots)');
  // Only the shot from camera 2 becomes an overlay. It starts at 2 s, and as that camera began 1.3
  // s late, its source runs from 2 − 1.3 = 0.7 to 3 − 1.3 = 1.7.
  expect(await overlays()).toEqual([[2, 0.7, 1.7]]);
  await expect(page.locator('#vMc')).toBeHidden();
  // The first undo brings the open multicam edit back with its switches, the second takes back the
  // lining up itself.
  await page.keyboard.press('Control+z');
  await expect(page.locator('#vMc')).toContainText('2 switches');
  await page.keyboard.press('Control+z');
  await expect(page.locator('#vMc')).toBeHidden();
});

/**
 * A video's width is 0 until its size is known. With no camera element on the page the list is
 * empty and `every` gives true, so the wait ends at once.
 */
const isCameraShown = () =>
  [...document.querySelectorAll<HTMLVideoElement>('.rccam')].every(({ videoWidth }) => videoWidth > 0);

/** Starts recording. Completes when each recorder has a picture, for which a busy machine may need many seconds. */
async function startRecording(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { start } = MediaRecorder.prototype;
    const all: Blob[][] = [];
    Object.assign(window, {
      arePicturesThere: async () => {
        // Their track is only named once one has come.
        const files = await Promise.all(all.map((parts) => new Blob(parts).text()));
        // `every` is also true for an empty list, so without the check of the length this would
        // report pictures before any recorder had started.
        return files.length > 0 && files.every((file) => file.includes('vide'));
      },
    });
    // Must be replaced before the button is pressed, for only recorders started afterwards are
    // followed. The listener is added ahead of the real `start`, so that the first piece of data
    // is not missed.
    MediaRecorder.prototype.start = function (...given) {
      const parts: Blob[] = [];
      all.push(parts);
      this.addEventListener('dataavailable', ({ data }) => parts.push(data));
      start.apply(this, given);
    };
  });
  await page.getByRole('button', { name: 'Start recording' }).click();
  await expect(page.locator('#rcCount')).toHaveText(/\d:\d\d/);
  // Given as text because the function exists only on the page's window, where the code above put
  // it.
  await expect.poll(() => page.evaluate('arePicturesThere()')).toBe(true);
  // The dialog grows with the camera's first picture, and its buttons move.
  await expect.poll(() => page.evaluate(isCameraShown)).toBe(true);
}

test('screen and camera are recorded as two layers; Escape ends nothing', async ({ editor, page }) => {
  await editor.open('home', '?tool=record');
  await startRecording(page);
  await page.keyboard.press('Escape');
  // The button still being there to press is the proof that Escape neither closed the dialog nor
  // stopped the recording.
  await page.getByRole('button', { name: 'Stop and add' }).click();
  await expect(editor.toast()).toHaveText(/^Recording added \(\d:\d\d\)$/);
  const { files, layers } = await page.evaluate(() => {
    const { media, v1, ovl } = __velmoran.VX;
    const files = [...media.values()].map(({ name, hasAudio }) => [name, hasAudio]);
    return { files, layers: [v1.length, ovl.length] };
  });
  // The sound is kept with the camera's file alone, so that it is not heard twice when both layers
  // play.
  expect(files).toEqual([
    ['Screen recording 1', false],
    ['Camera recording 1', true],
  ]);
  expect(layers).toEqual([1, 1]);
});

test('a camera that gave nothing doesn’t keep the screen’s recording out', async ({ editor, page }) => {
  await editor.open('home', '?tool=record');
  await page.evaluate(() => {
    const { start } = MediaRecorder.prototype;
    let count = 0;
    MediaRecorder.prototype.start = function (...given) {
      // The second recorder to start loses the handler that would take its data. `startRecording`
      // listens with `addEventListener`, which this leaves alone, so its wait for pictures still
      // completes.
      if (count++ === 1) this.ondataavailable = null;
      start.apply(this, given);
    };
  });
  await startRecording(page);
  await page.getByRole('button', { name: 'Stop and add' }).click();
  await expect(editor.toast()).toHaveText(/^“Camera recording 1” is empty\. Recording added \(\d:\d\d\)$/);
  // Both tracks are counted together: one clip in all, whichever of them it lies on.
  expect(await page.evaluate(() => __velmoran.VX.v1.length + __velmoran.VX.ovl.length)).toBe(1);
});

test('a recording that can’t be added is saved as a file', async ({ editor, page }) => {
  await editor.open('home', '?tool=record');
  await page.locator('#rcSrc').selectOption('Camera only');
  await startRecording(page);
  await page.evaluate(() => {
    const { createObjectURL } = URL;
    // Replaced only once the recording runs, so that adding it fails while recording it does not.
    URL.createObjectURL = () => {
      throw new Error('There is no room.');
    };
    // Keeps the real function within reach, so that it can be put back before saving, which may
    // need an object URL itself.
    Object.assign(window, { makeRoom: () => Object.assign(URL, { createObjectURL }) });
  });
  await page.getByRole('button', { name: 'Stop and add' }).click();
  const dialog = page.getByRole('dialog', { name: "Couldn't add the recording." });
  await expect(dialog).toBeVisible();
  await page.evaluate('makeRoom()');
  const file = await editor.saved(() => dialog.getByRole('button', { name: 'Save' }).click());
  expect(probe(file).streams.map(({ codec_type }) => codec_type)).toContain('video');
});

test('a recording ends, and is added, when the microphone is unplugged or the store is full', async ({
  editor,
  page,
}) => {
  editor.expectError(/quota|space|room/i);
  await editor.open('home', '?tool=record');
  await page.evaluate(() => {
    const devices = navigator.mediaDevices;
    // Bound to its owner, because the browser's method throws when it is called without it.
    const ask = devices.getUserMedia.bind(devices);
    // The stream is kept as the global `given`, so that the test can get at the microphone's
    // track, which the page does not expose.
    devices.getUserMedia = async (wanted) =>
      ((globalThis as unknown as { given: MediaStream }).given = await ask(wanted));
  });
  await page.locator('#rcSrc').selectOption('Camera only');
  await startRecording(page);
  // The event is sent by hand: a track's own `stop()` fires no `ended`, so it could not imitate an
  // unplugged microphone.
  await page.evaluate("given.getAudioTracks()[0].dispatchEvent(new Event('ended'))");
  await expect(editor.toast()).toHaveText(/^Recording added/);

  await page.evaluate("document.getElementById('vRec').click()");
  await startRecording(page);
  const session = await page.context().newCDPSession(page);
  // Set only while the recording runs. With one byte allowed, the next piece to be stored finds no
  // room, which must end the recording and not lose it.
  await session.send('Storage.overrideQuotaForOrigin', { origin: new URL(page.url()).origin, quotaSize: 1 });
  await expect(editor.toast()).toContainText('There was no room to record more.');
  await expect(editor.toast()).toContainText('Recording added');
  const lengths = await page.evaluate(() => [...__velmoran.VX.media.values()].map(({ duration }) => duration));
  expect(lengths).toHaveLength(2);
  // Both recordings, the unplugged one and the one that ran out of room, must keep more than half
  // a second of what came before they ended.
  expect(Math.min(...lengths)).toBeGreaterThan(0.5);
});
