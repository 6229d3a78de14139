/** What the video editor does by itself: pauses, scenes, captions, voices. */
import { execFileSync } from 'node:child_process';
import type { Page } from '@playwright/test';
import { expect, media, read, test } from './kit';

interface Clip {
  in: number;
  out: number;
  rev?: boolean;
}
interface Hook {
  VX: {
    v1: Clip[];
    texts: object[];
    /**
     * `start` is the place on the timeline; `in` and `out` are seconds within the recording
     * itself.
     */
    audio: { start: number; in: number; out: number; lane: number }[];
    time: number;
  };
  vRefresh(): void;
  /**
   * Gives named series with one value for each moment, both ends included.
   */
  sampleVideo(media: object, from: number, to: number, rate: number): Promise<Record<string, number[]>>;
}

const main = 'globalThis.__velmoran';
/**
 * The expression is pasted into source text, so it sees the page's globals but no variables of the
 * test. Its value is sent back, which is why calls made only for their effect end in `, 0`.
 */
const inEditor = <R>(page: Page, look: string) => page.evaluate(`((hook) => ${look})(${main})`) as Promise<R>;

const colour = (name: string, seconds: number) => `-f lavfi -i color=${name}:s=320x180:r=25:d=${seconds}`;
/** Three shots; a voice that is silent from 1 s to 3 s. */
const SHOTS = `${colour('darkred', 1.48)} ${colour('teal', 1.52)} ${colour('khaki', 2)}
 -f lavfi -i aevalsrc=if(between(t\\,1\\,3)\\,0.0005\\,0.4)*sin(2500*t):d=5:s=44100
 -filter_complex [0][1][2]concat=n=3[v] -map [v] -map 3 -c:v libx264 -g 250 -c:a aac`.replaceAll('\n', '');

test('pauses go, and the talk that is left follows on', async ({ editor, page }) => {
  await editor.openClip(media('shots.mp4', SHOTS));
  await inEditor(page, 'hook.vRemovePauses()');
  await expect(page.locator('#rpInfo')).toHaveText(/^1 pause found · the video gets 0:01\.[78] shorter$/);
  await page.selectOption('#rpMin', '1.5');
  await page.selectOption('#rpPad', '0.25');
  // A quarter of a second stays on each side of the silence, so the cut runs from 1.25 s to 2.75 s
  // and takes 1.5 s. The 2 s pause still passes the minimum of 1.5 s.
  await expect(page.locator('#rpInfo')).toHaveText(/^1 pause found · the video gets 0:01\.[45] shorter$/);
  await page.click('#rpGo');
  await expect(editor.toast()).toHaveText(/^Removed 1 pause · 0:01\.[45] shorter$/);
  const clips = await inEditor<Clip[]>(page, 'hook.VX.v1');
  expect(clips).toHaveLength(2);
  expect(clips[0]!.out).toBeCloseTo(1.25, 1);
  expect(clips[1]!.in).toBeCloseTo(2.75, 1);
  // The button in the message undoes the removal, and the two pieces are one clip again.
  await page.click('#toastAct');
  expect(await inEditor(page, 'hook.VX.v1.length')).toBe(1);
});

test('a clip is split at the very frames where its shots begin, also when it plays backwards', async ({
  editor,
  page,
}) => {
  await editor.openClip(media('shots.mp4', SHOTS));
  // `before` is an expression run just ahead of the split, to prepare the clip; '0' changes
  // nothing.
  const split = async (before: string) => {
    await inEditor(page, `(${before}, hook.vSplitScenes())`);
    await expect(editor.toast()).toHaveText('Split into 3 scenes');
    return (await inEditor<Clip[]>(page, 'hook.VX.v1')).map((clip) =>
      [clip.in, clip.out].map((t) => Math.round(t * 25)),
    );
  };
  expect(await split('0')).toEqual([
    [0, 37],
    [37, 75],
    [75, 125],
  ]);
  // The first split is undone, so that there is one whole clip again to turn round.
  await page.click('#toastAct');
  // Played backwards, the last shot comes first on the timeline, but `in` and `out` still count
  // forwards in the source.
  expect(await split('(hook.VX.v1[0].rev = true)')).toEqual([
    [75, 125],
    [37, 75],
    [0, 37],
  ]);
});

test('cuts between dark scenes of the same colours are found', async ({ editor, page }) => {
  const scene = '-f lavfi -i testsrc2=s=320x180:r=25:d=2';
  // Squeezes brightness into a narrow dark band, 235 becoming about 42, and takes out all colour.
  // As the second and third scenes are the same pattern mirrored, only the arrangement of the
  // picture tells them apart.
  const night = 'lutyuv=y=16+(val-16)*0.12:u=128:v=128';
  const film = media(
    'night.mp4',
    `${scene} ${scene} ${scene} -filter_complex [1]hflip[b];[2]vflip[c];[0][b][c]concat=n=3,${night} -pix_fmt yuv420p -c:v libx264 -g 250`,
  );
  await editor.openClip(film);
  await inEditor(page, 'hook.vSplitScenes()');
  await expect(editor.toast()).toHaveText('Split into 3 scenes');
  expect((await inEditor<Clip[]>(page, 'hook.VX.v1')).map((clip) => Math.round(25 * clip.in))).toEqual([
    0, 50, 100,
  ]);
});

test('a cut from red to a green of the same brightness is found, and a slow fade to blue is none', async ({
  editor,
  page,
}) => {
  const plain = (seconds: number) => `-f lavfi -i color=gray:s=320x180:r=25:d=${seconds}`;
  // Brightness is 110 in all three parts, so only u and v differ and a search by brightness alone
  // would find nothing.
  const toned = (i: number, u: number, v: number) => `[${i}]format=yuv420p,lutyuv=y=110:u=${u}:v=${v}[c${i}]`;
  // The fade begins 1 s into the green and lasts 3 s, from 3 s to 6 s of the whole film. Its u
  // goes from 80 to 200 over 75 frames, less than 2 a frame, whereas red turns to green at once at
  // frame 50.
  const joined = '[c1][c2]xfade=duration=3:offset=1[f];[c0][f]concat=n=2';
  const film = media(
    'toned.mp4',
    `${plain(2)} ${plain(4)} ${plain(5)} -filter_complex ${toned(0, 90, 200)};${toned(1, 80, 70)};${toned(2, 200, 100)};${joined} -c:v libx264`,
  );
  await editor.openClip(film);
  await inEditor(page, 'hook.vSplitScenes()');
  await expect(editor.toast()).toHaveText('Split into 2 scenes');
  expect((await inEditor<Clip[]>(page, 'hook.VX.v1')).map((clip) => Math.round(25 * clip.in))).toEqual([0, 50]);
});

test('a player that is sent to each moment sees the same as the decoder', async ({ editor, page }) => {
  const moving = media(
    'moving.mp4',
    '-f lavfi -i testsrc=s=320x180:r=25:d=3 -pix_fmt yuv420p -c:v libx264 -g 25',
  );
  await editor.openClip(moving);
  const [decoded, played] = await page.evaluate(async () => {
    const { VX, sampleVideo } = (
      globalThis as unknown as { __velmoran: Hook & { VX: { media: Map<number, object> } } }
    ).__velmoran;
    const [record] = VX.media.values();
    const first = await sampleVideo(record!, 0.5, 2.5, 4);
    // With the decoder gone, the second call has to get its pictures in the other way. The order
    // matters, since the page does not get the decoder back.
    globalThis.VideoDecoder = undefined as never;
    return [first, await sampleVideo(record!, 0.5, 2.5, 4)];
  });
  // Two seconds at 4 a second make 8 steps and so 9 moments.
  expect(decoded!['t']).toHaveLength(9);
  // Where a few pixels lie says little: places count by how much of the picture is there.
  const weighed = ({ motX, skinX, ...series }: Record<string, number[]>) => ({
    ...series,
    motX: motX!.map((x, i) => x * series['motM']![i]!),
    skinX: skinX!.map((x, i) => x * series['skinM']![i]!),
  });
  const seen: Record<string, number[]> = weighed(played!);
  // Goes through the decoder's series, so the player must have each of them with a value at each
  // moment, no more than 0.05 away.
  for (const [name, values] of Object.entries(weighed(decoded!))) {
    for (const [i, value] of values.entries()) expect(seen[name]![i], name).toBeCloseTo(value, 1);
  }
});

test('captions come from a file and leave as one', async ({ editor, page }) => {
  await editor.open('video');
  const file = {
    name: 'spoken.srt',
    mimeType: 'text/plain',
    // Without Unicode, as older programs write it.
    buffer: Buffer.from(
      '1\n00:00:01,000 --> 00:00:02,500\nGrüße\n\n2\n00:00:03,000 --> 00:00:03,100\nthere\n',
      'latin1',
    ),
  };
  await page.click('#vCapB');
  // In Latin-1 the ü and ß are single bytes that are not valid UTF-8, so reading the file as UTF-8
  // alone would spoil "Grüße".
  await editor.pick(() => page.getByText('Import captions').click(), file);
  await expect(editor.toast()).toHaveText('2 captions added');
  await page.click('#vCapB');
  const saved = await editor.saved(() => page.getByText('Export captions (.vtt)').click());
  expect(saved).toMatch(/Captions\.txt$/);
  // The second caption lasted 0.1 s in the file and comes out 0.3 s long, ending at 3.300 instead
  // of 3.100. The text is now UTF-8.
  expect(read(saved, 'utf8')).toBe(
    'WEBVTT\n\n00:00:01.000 --> 00:00:02.500\nGrüße\n\n00:00:03.000 --> 00:00:03.300\nthere\n',
  );
  // A copy of the first caption with the same times but a second language.
  await inEditor(
    page,
    "(hook.VX.texts.push({ ...hook.VX.texts[0], id: 9999, text: 'Saludos', lang2: 'es' }), 0)",
  );
  await page.click('#vCapB');
  const both = await editor.saved(() => page.getByText('Export captions (.srt)').click());
  // With two languages the export is an archive with one file for each, and captions are numbered
  // from 1 in each. The test needs the `unzip` command.
  const inside = (name: string) => execFileSync('unzip', ['-p', both, name], { encoding: 'utf8' });
  expect(inside('Captions.srt')).toContain('Grüße');
  expect(inside('Captions.es.srt')).toBe('1\n00:00:01,000 --> 00:00:02,500\nSaludos\n');
  await page.click('#vCapB');
  await page.getByText('Remove all captions').click();
  expect(await inEditor(page, 'hook.VX.texts.length')).toBe(0);
});

test('a voiceover lies where it was spoken; closing the dialog lets go of the microphone', async ({
  editor,
  page,
}) => {
  await editor.openClip(media('shots.mp4', SHOTS));
  await page.evaluate(() => {
    const devices = navigator.mediaDevices;
    const ask = devices.getUserMedia.bind(devices);
    // Keeps the stream the editor was given in a global, so that the test can see whether its
    // track has ended, or end it. Each recording replaces the last one.
    devices.getUserMedia = async (wanted) =>
      ((globalThis as unknown as { given: MediaStream }).given = await ask(wanted));
  });
  const isOpen = () => page.evaluate('given.getTracks()[0].readyState');
  const record = () => page.evaluate("document.getElementById('vVoice').click()");
  await inEditor(page, '(hook.vSeek(1), 0)');

  await record();
  await expect(page.locator('#voCount')).toHaveText('●');
  // A slip costs nothing of what was said.
  await page.keyboard.press('Escape');
  // That Cancel can still be clicked shows that Escape did not close the dialog during the
  // recording.
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(isOpen).toBe('ended');
  expect(await inEditor(page, 'hook.VX.audio.length')).toBe(0);

  // Both takes begin at 1 s. The first lies in lane 0, so the second has to go to lane 1 to avoid
  // covering it.
  for (const lane of [0, 1]) {
    await inEditor(page, '(hook.vSeek(1), 0)');
    await record();
    await expect(page.locator('#voCount')).toHaveText('●');
    await editor.staysOpen();
    await page.waitForTimeout(600);
    // The second time the microphone is unplugged.
    if (lane === 0) await page.click('#voStop');
    else await page.evaluate('given.getTracks()[0].stop()');
    await expect(editor.toast()).toContainText('Voiceover added (0:0');
    // Not polled: by the time the message is there, the microphone must already be free.
    expect(await isOpen()).toBe('ended');
    const takes = await inEditor<Hook['VX']['audio']>(page, 'hook.VX.audio');
    expect(takes[lane]).toMatchObject({ start: 1, lane });
    // About 0.6 s were recorded after the dot appeared.
    expect(takes[lane]!.out).toBeGreaterThan(0.5);
    // It was recorded before the video was heard.
    expect(takes[lane]!.in).toBeGreaterThan(0.05);
    // Emptied so that the second round cannot take the first round's message for its own.
    await page.evaluate("document.getElementById('toastMsg').textContent = ''");
  }
});
