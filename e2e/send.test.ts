/*
 * Sends sounds, pictures and films from one editor to another and checks what arrives. A test
 * makes something, hands it over through the send dialog or by calling stSend in the page, and
 * reads the receiving project through the page's globals. The rule behind many of these tests is
 * that a copy stays linked to the work it came from: sending that work again replaces the copy,
 * while other or unlinked work is added beside it. Reloads in between show that links are stored.
 * Their order matters: a reload before the store has been written would lose what the test relies
 * on.
 */
import type { Page } from '@playwright/test';
import type { A as Clip } from '../src/audio/editor';
import type { MX as Mix } from '../src/audio/mix';
import type { IM as Design, imStartDoc } from '../src/image/core';
import type { SG, sgSet } from '../src/music';
import type { stSend } from '../src/quicktools/send/send';
import type { ST_DEST } from '../src/quicktools/send/tables';
import type { Store } from '../src/shell';
import type { VX as Video, vNewProject, vSplit } from '../src/video/core';
import { expect, media, test, wav } from './kit';

declare const __velmoran: {
  A: typeof Clip;
  SG: typeof SG;
  sgSet: typeof sgSet;
  VX: typeof Video;
  Store: typeof Store;
  vNewProject: typeof vNewProject;
  vSplit: typeof vSplit;
  vDeleteSel(): void;
};
declare const __studio: { ST_DEST: typeof ST_DEST; stSend: typeof stSend };
declare const __velmoranImage: { IM: typeof Design; imStartDoc: typeof imStartDoc };

/**
 * Two silent seconds. It starts with its own input, so a sound input can be put before it, and one
 * test replaces d=2 to get six seconds.
 */
const FILM = '-f lavfi -i testsrc2=s=320x180:d=2:r=25 -pix_fmt yuv420p -c:v libx264';

/** The sound that the video plays: its name, and how much of it. */
const heard = (page: Page) =>
  page.evaluate(() => {
    const { audio, media } = __velmoran.VX;
    // Rounds to tenths of a second, since a beat's length is seldom even: 4.068 s becomes 4.1.
    return audio.map((item) => [media.get(item.mediaId)!.name, Math.round((item.out - item.in) * 10) / 10]);
  });

/** Completes when the next visit could go on with the audio editor's clip. */
async function clipKept(page: Page): Promise<void> {
  // A reload before this record exists would leave nothing to resume.
  await expect
    .poll(() => page.evaluate(async () => (await __velmoran.Store.get('meta')) !== undefined))
    .toBe(true);
}

test('a beat in a video is changed in the beat maker it came from, and the video follows', async ({
  editor,
  page,
}) => {
  await editor.open('beats');
  await page.locator('#bmPreset').selectOption('Disco');
  // Two bars are 8 beats, and 8 × 60 / 118 is 4.07 s, which is where the 4.1 below comes from.
  await page.locator('#bmBars').selectOption('2 bars');
  await page.locator('#view-beats .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to Video' }).click();
  await expect(editor.toast()).toHaveText('Added to your video.');
  await page.getByRole('button', { name: 'Go there' }).click();
  // What was said to be there is kept already.
  await editor.reload();
  await expect(page.locator('.vmedia .stfrom')).toHaveText('from Beat maker');
  expect(await heard(page)).toEqual([['Beat 118 BPM', 4.1]]);

  // The next day: another beat is open.
  await editor.open('beats');
  await page.locator('#bmClear').click();
  await page.getByRole('button', { name: 'Kick step 1', exact: true }).click();
  // The open beat now differs in steps and in length, so it can be told apart if it were sent by
  // mistake.
  await page.locator('#bmBars').selectOption('1 bar');
  await editor.open('video');
  await page.getByRole('button', { name: 'Edit in Beat maker' }).click();
  await expect(page.locator('.stret')).toContainText('Editing Beat 118 BPM for your video');
  // Step 5 was not set in the beat that was open a moment ago, so its accent shows that the
  // video's own beat has been brought back.
  await expect(page.getByRole('button', { name: 'Kick step 5 accent' })).toBeVisible();
  // At 60 BPM a beat lasts a second, so the two bars become 8 s. The one bar that was open before
  // would give 4 s.
  await page.locator('#bmBpm').fill('60');
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toHaveText('Updated in your video.');
  await page.getByRole('button', { name: 'Go there' }).click();
  expect(await heard(page)).toEqual([['Beat 60 BPM', 8]]);

  // The undo has to bring back both the sound on the timeline and its entry in the media list, and
  // the redo has to do the same the other way.
  await page.locator('#vUndo').click();
  expect(await heard(page)).toEqual([['Beat 118 BPM', 4.1]]);
  await expect(page.locator('.vmedia .nm')).toHaveText(['Beat 118 BPM']);
  await page.locator('#vRedo').click();
  await expect(page.locator('.vmedia .nm')).toHaveText(['Beat 60 BPM']);
  await editor.reload();
  await expect(page.locator('.vmedia .stfrom')).toHaveText('from Beat maker');
  expect(await heard(page)).toEqual([['Beat 60 BPM', 8]]);

  // A silent one takes the place of nothing.
  await page.getByRole('button', { name: 'Edit in Beat maker' }).click();
  await expect(page.locator('.stret')).toBeVisible();
  const hits = page.locator('.bmcell[aria-pressed=true]');
  // The locator finds just the steps that are on, so after a step goes off the first match is
  // another one. The loop ends when none is left.
  while ((await hits.count()) > 0) await hits.first().click();
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toHaveText('Add some steps to your beat first.');
  // The refusal must leave the last good beat in the video instead of removing it or putting
  // silence there.
  expect(await heard(page)).toEqual([['Beat 60 BPM', 8]]);
});

test('a beat inside a compound clip is changed there, too, and is still in it the next day', async ({
  editor,
  page,
}) => {
  await editor.openClip(media('film.mp4', FILM));
  await editor.open('beats');
  await page.locator('#bmPreset').selectOption('Disco');
  await page.locator('#view-beats .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to Video' }).click();
  await expect(editor.toast()).toHaveText('Added to your video.');
  await page.getByRole('button', { name: 'Go there' }).click();
  const clip = page.locator('#vInner .vitem[data-kind="v1"]');
  await clip.click();
  // Selects the film and the beat together; the menu then counts them as 2 items.
  await page.keyboard.press('Control+a');
  await clip.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Make compound clip from 2 items' }).click();
  await expect(editor.toast()).toContainText('Compound clip 1 made.');
  // The beat has left the outer timeline and lies inside the compound clip, so the update below
  // has to look for it there.
  expect(await heard(page)).toEqual([]);

  await page.getByRole('button', { name: 'Edit in Beat maker' }).click();
  await page.locator('#bmBpm').fill('60');
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toHaveText('Updated in your video.');
  await editor.open('video');
  await editor.reload();
  await expect(clip).toContainText('Compound clip 1');
  await clip.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Open compound clip' }).click();
  // The number of bars was left as the preset has it. 16 s at 60 BPM are 16 beats, which is 8.1 s
  // at the original 118.
  expect(await heard(page)).toEqual([['Beat 60 BPM', 16]]);
});

test('what somebody turns to meanwhile never takes the place of the copy', async ({ editor, page }) => {
  const bar = page.locator('.stret');
  const send = async () => {
    await page.locator('#view-beats .filebar [data-stsend]').click();
    await page.getByRole('button', { name: 'Send to Video' }).click();
    await expect(editor.toast()).toHaveText('Added to your video.');
  };
  await editor.open('beats');
  await page.locator('#bmPreset').selectOption('Disco');
  await send();
  // Clearing the grid after the first copy begins another beat. Its copy has to be added, although
  // it comes from the same editor and the same page.
  await page.locator('#bmClear').click();
  await page.getByRole('button', { name: 'Kick step 1', exact: true }).click();
  await page.locator('#bmBpm').fill('60');
  await send();
  await page.getByRole('button', { name: 'Go there' }).click();
  const both = [
    ['Beat 118 BPM', 8.1],
    ['Beat 60 BPM', 16],
  ];
  // Both sounds are there at full length: 16 beats at 118 BPM make 8.1 s, and at 60 BPM 16 s.
  expect(await heard(page)).toEqual(both);

  await page.getByRole('button', { name: 'Edit in Beat maker: Beat 118 BPM' }).click();
  await expect(bar).toContainText('Beat 118 BPM');
  // Clearing the beat ends the link, and the bar that offers the update goes away. An empty or new
  // beat can then not replace the copy by accident.
  await page.locator('#bmClear').click();
  await expect(bar).toHaveCount(0);

  // Another video is open, and the one that the beat belongs to has been deleted.
  await editor.open('video');
  await page.getByRole('button', { name: 'Edit in Beat maker: Beat 118 BPM' }).click();
  await expect(bar).toContainText('Beat 118 BPM');
  await page.evaluate(async () => {
    // The id has to be read first, because vNewProject makes another project the open one. With
    // the old record deleted, the beat's link points to nothing.
    const { pid } = __velmoran.VX;
    await __velmoran.vNewProject('Holiday');
    await __velmoran.Store.del(`vproj:${pid}`);
  });
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toContainText("Couldn't send it there. Try again.");
  // The open project is not the one the beat belongs to, so it must stay empty after the failed
  // update.
  expect(await heard(page)).toEqual([]);
});

test('a page script offers a place of its own, and gets what is sent there', async ({ editor, page }) => {
  await editor.open('beats');
  await page.evaluate(() => {
    // The entry is added to the running page's table, and the dialog offers it like a built-in
    // place. The text that put returns becomes the message, with a full stop added.
    __studio.ST_DEST['wall'] = {
      label: 'On the wall',
      icon: 'send',
      takes: ['audio'],
      sub: () => 'For all to hear',
      put: async (item) => `${item.kind} ${item.name} from ${item.src} hangs there`,
    };
  });
  await page.locator('#bmPreset').selectOption('Disco');
  await page.locator('#view-beats .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to On the wall' }).click();
  await expect(editor.toast()).toHaveText('audio Beat 118 BPM from beats hangs there.');
});

test('each page of a design has its own place in a video', async ({ editor, page }) => {
  /** The colour in the middle of each clip. */
  const clips = () =>
    page.evaluate(() => {
      const { v1, media } = __velmoran.VX;
      return Promise.all(
        v1.map(async ({ mediaId }) => {
          // The picture is shifted by half its size, so its middle falls on the one pixel of the
          // canvas. The first three values are kept, without the opacity, and joined: red gives
          // "255,0,0".
          const picture = await createImageBitmap(media.get(mediaId!)!.file);
          const context = new OffscreenCanvas(1, 1).getContext('2d')!;
          context.drawImage(picture, -picture.width / 2, -picture.height / 2);
          return [...context.getImageData(0, 0, 1, 1).data.slice(0, 3)].join();
        }),
      );
    });
  const paint = (colour: string) =>
    page.evaluate((bg) => {
      __velmoranImage.IM.doc!.bg = bg;
    }, colour);
  const send = () => page.evaluate(() => __studio.stSend('image', 'video', { what: 'pic' }));
  await editor.open('image');
  await page.evaluate(() => __velmoranImage.imStartDoc(300, 200, 'Card'));
  await paint('#ff0000');
  await send();
  await page.getByRole('button', { name: 'Add a page' }).click();
  await paint('#0000ff');
  // The design was sent before, but from another page. The second page therefore has to get a clip
  // of its own and leave the red one alone.
  await send();
  await editor.open('video');
  expect(await clips()).toEqual(['255,0,0', '0,0,255']);

  await editor.reload();
  // Both clips carry the design's name, so the first button is taken, which belongs to the first
  // page.
  await page.getByRole('button', { name: 'Edit in Image editor: Card' }).first().click();
  await expect(page.locator('.stret')).toContainText('Editing Card for your video');
  // The editor has to show page 0, where the clip came from, although page 2 was the last one
  // worked on. It is polled because the design may take a moment to open.
  await expect.poll(() => page.evaluate(() => __velmoranImage.IM.doc!.cur)).toBe(0);
  await paint('#00ff00');
  // A look at the other page changes nothing.
  await page.getByRole('button', { name: 'Page 2' }).click();
  // Page 2 is on display now, yet the update belongs to the clip that was opened, so the first
  // clip turns green and the second stays blue.
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toHaveText('Updated in your video.');
  expect(await clips()).toEqual(['0,255,0', '0,0,255']);
  // An ordinary send from page 2 finds that page's own clip and replaces it with the same blue, so
  // no third clip appears.
  await send();
  expect(await clips()).toEqual(['0,255,0', '0,0,255']);
});

test('two songs of the same name both stay in the video', async ({ editor, page }) => {
  const open = (level: number) =>
    page.evaluate(async (value) => {
      // One second of a constant level. The two songs share name and length and differ in level
      // alone, so a match by name would mix them up.
      await __velmoran.sgSet([new Float32Array(44_100).fill(value)], 44_100, 'Track 01');
    }, level);
  const send = () => page.evaluate(() => __studio.stSend('song', 'video'));
  await editor.open('music');
  await open(0.1);
  await send();
  await open(0.2);
  await send();
  // The song is sent a second time without a change. It takes the place of its own copy, which is
  // why three sends leave two sounds.
  await send();
  await editor.open('video');
  expect(await heard(page)).toEqual([
    ['Track 01', 1],
    ['Track 01', 1],
  ]);
  // The sound is taken out of the video, and goes back to where it was.
  await page.getByRole('button', { name: 'Edit in Song tools' }).nth(1).click();
  await expect(page.locator('.stret')).toContainText('Track 01');
  // The level tells which of the two songs came back: 0.2 is the second one.
  expect(await page.evaluate(() => __velmoran.SG.ch![0]![9])).toBeCloseTo(0.2, 2);
  await send();
  await editor.open('video');
  // Going out of the video and back must not cut the link; otherwise a third sound would appear
  // here.
  expect(await heard(page)).toHaveLength(2);
});

test('a track that was opened in the editor is found again after a look at another mix', async ({
  editor,
  page,
}) => {
  await editor.open('mix');
  await editor.pick(() => page.click('#meAdd'), [wav('song.wav', [new Float32Array(44_100).fill(0.2)])]);
  await page.locator('.mrow [data-k=more]').click();
  await page.getByRole('menuitem', { name: 'Open this track in the editor' }).click();
  await expect(page.locator('.stret')).toContainText('for your multitrack');
  await editor.arrive('mix');
  // The linked track belongs to a mix that is now closed. The empty list shows that the track is
  // out of sight before its mix is opened again.
  await page.getByRole('button', { name: 'New mix' }).click();
  await expect(page.locator('.mrow')).toHaveCount(0);
  await page.locator('#pjBtn-mix').click();
  await page.getByRole('button', { name: /^Open Mix/ }).click();
  await expect(page.locator('.mrow')).toHaveCount(1);
  await editor.arrive('audio');
  await page.getByRole('button', { name: 'Update the multitrack' }).click();
  await expect(editor.toast()).toHaveText('Updated in the multitrack.');
  await expect(page.locator('.mrow')).toHaveCount(1);

  // Who stops linking means something new.
  await page.getByRole('button', { name: 'Stop linking' }).click();
  // The same clip, sent after its link was given up, is added as a second track instead of
  // replacing the first.
  await page.evaluate(() => __studio.stSend('audio', 'mix'));
  await expect(page.locator('.mrow')).toHaveCount(2);
});

test('only the clip that came from a track takes its place, also the next day; no preset that of another', async ({
  editor,
  page,
}) => {
  const tracks = page.locator('.mrow');
  await editor.open('mix');
  await editor.pick(() => page.click('#meAdd'), [wav('song.wav', [new Float32Array(44_100).fill(0.2)])]);
  await tracks.locator('[data-k=more]').click();
  await page.getByRole('menuitem', { name: 'Open this track in the editor' }).click();
  await expect(page.locator('.stret')).toContainText('for your multitrack');
  await clipKept(page);
  const isNoted = () =>
    page.evaluate(async () => {
      const { Store } = __velmoran;
      // Before the first save there is no list, and the lookup ends in undefined instead of an
      // error, so the poll can simply ask again.
      const list = (await Store.get('pj:mix:index')) as { id: string }[] | undefined;
      const mix = (await Store.get(`pj:mix:${list?.[0]?.id}`)) as { tracks: { clip?: object }[] } | undefined;
      return mix?.tracks[0]?.clip !== undefined;
    });
  // The reload must wait until the stored track knows its clip, or the link would exist in memory
  // alone.
  await expect.poll(isNoted).toBe(true);
  await editor.reload();
  await page.locator('#eResume').click();
  await page.locator('#view-audio .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to Multitrack' }).click();
  // The word "Updated" and the single row together show that the resumed clip still knows its
  // track after the reload.
  await expect(editor.toast()).toHaveText('Updated in the multitrack.');
  await expect(tracks).toHaveCount(1);

  await editor.arrive('beats');
  for (const [preset, count] of [
    ['Disco', 2],
    ['House', 3],
  ] as const) {
    await page.locator('#bmPreset').selectOption(preset);
    // The choice goes back to empty once the preset has been taken over. Sending earlier could
    // still send the beat from before.
    await expect(page.locator('#bmPreset')).toHaveValue('');
    await page.evaluate(() => __studio.stSend('beats', 'mix'));
    // One track was there already. Disco makes it two and House three, so a new preset does not
    // replace the copy of the one before.
    await expect(tracks).toHaveCount(count);
  }
});

/** Selects a part of the audio editor's clip, in seconds, and deletes it. */
async function cutClip(page: Page, from: number, to: number): Promise<void> {
  await page.evaluate(
    ([a, b]) => {
      const { A } = __velmoran;
      // The selection is kept in samples, so seconds are multiplied by the clip's rate: 0.75 s at
      // 44 100 is 33 075. Delete then acts on whatever lies between a and b.
      A.sel = { a: a! * A.sr, b: b! * A.sr };
    },
    [from, to],
  );
  await page.keyboard.press('Delete');
}

test('what is cut off the start of a take, or out of a narration, moves nothing else', async ({
  editor,
  page,
}) => {
  const narration = wav('talk.wav', [new Float32Array(6 * 44_100).fill(0.2)]);
  await editor.open('mix');
  await editor.pick(() => page.click('#meAdd'), [narration]);
  await page.locator('.mrow [data-k=more]').click();
  await page.getByRole('menuitem', { name: 'Open this track in the editor' }).click();
  await expect(page.locator('.stret')).toContainText('for your multitrack');
  await cutClip(page, 0, 0.75);
  await page.getByRole('button', { name: 'Update the multitrack' }).click();
  await expect(editor.toast()).toHaveText(/Updated in the multitrack\.$/);
  const take = await page.evaluate(() => {
    const { tracks, sr } = (globalThis as unknown as { __velmoranAudio: { MX: typeof Mix } }).__velmoranAudio
      .MX;
    return [tracks[0]!.offset / sr, tracks[0]!.out / sr];
  });
  // The track now starts 0.75 s later and is 5.25 s long, so what is left sounds at the same
  // moment as before the cut.
  expect(take).toEqual([0.75, 5.25]);

  await editor.openClip(media('film.mp4', FILM));
  await editor.pick(() => page.locator('#vAdd').click(), [narration]);
  // The project is changed by hand below, so the new sound has to be in place first.
  await expect.poll(() => page.evaluate(() => __velmoran.VX.audio.length)).toBe(1);
  // A pause from 2 to 3 s was taken out, and the last second.
  await page.evaluate(() => {
    const { VX } = __velmoran;
    const [whole] = VX.audio;
    // Both pieces use the same sound file: the first plays 0 to 2 s, this one 3 to 5 s, starting
    // at 2 s in the video. Taking the next free number keeps its id apart from the first one's.
    const last = { ...whole!, id: VX.nextId++, start: 2, in: 3, out: 5 };
    VX.audio = [{ ...whole!, out: 2 }, last];
  });
  await page.getByRole('button', { name: 'Edit in Audio editor' }).click();
  await expect(page.locator('.stret')).toContainText('for your video');
  const pieces = () => page.evaluate(() => __velmoran.VX.audio.map((item) => [item.start, item.in, item.out]));
  await cutClip(page, 0.5, 1);
  await page.getByRole('button', { name: 'Update the video' }).click();
  // Half a second was cut inside the first piece, so that ends at 1.5. In the shortened file the
  // second piece's material lies half a second earlier, from 2.5 to 4.5, but it still starts at 2
  // s in the video.
  await expect.poll(pieces).toEqual([
    [0, 0, 1.5],
    [2, 2.5, 4.5],
  ]);
  await expect(page.locator('.overlay')).toHaveCount(0);
  // All that the first piece said.
  await cutClip(page, 0, 1.5);
  await page.getByRole('button', { name: 'Update the video' }).click();
  // The cut takes everything the first piece played, so that piece disappears. The other one's
  // material moves forward by 1.5 s, from 2.5 to 1, while its start stays at 2.
  await expect.poll(pieces).toEqual([[2, 1, 3]]);
});

test('the sound of a video that was cleaned takes the place of the old one, and of nothing that came later', async ({
  editor,
  page,
}) => {
  const addSound = async (name: string, count: number) => {
    const file = wav(name, [new Float32Array(44_100).fill(0.2)]);
    await editor.pick(() => page.locator('#vAdd').click(), [file]);
    // The choice of a file is over before the sound is in the project, so the count is polled.
    // Without this the next step could take the video's sound too early.
    await expect.poll(() => page.evaluate(() => __velmoran.VX.audio.length)).toBe(count);
  };
  const sounds = () =>
    page.evaluate(() => {
      const { v1, audio } = __velmoran.VX;
      // The film's mute state comes first, followed by start, end within the file, and volume of
      // each sound.
      return [v1[0]!.mute, ...audio.map(({ start, out, volume }) => [start, out, volume])];
    });
  const muteOld = page.getByLabel('Mute the old sounds in the video');
  const sendBack = () => page.getByRole('button', { name: 'Send to Video' }).click();
  const openDialog = async () => {
    await page.locator('#view-audio .filebar [data-stsend]').click();
    await expect(page.getByRole('button', { name: 'Send to Video' })).toBeVisible();
  };

  await editor.openClip(media('loud.mp4', `-f lavfi -i sine=300:duration=2 ${FILM} -c:a aac`));
  await addSound('song.wav', 1);
  // The copy is taken between the two sounds: the song is part of it, while the bell, added next,
  // is not.
  await page.evaluate(() => __studio.stSend('video', 'audio', { what: 'sound' }));
  await addSound('bell.wav', 2);
  await editor.arrive('audio');
  await cutClip(page, 0, 0.5);
  await openDialog();
  await expect(muteOld).toBeChecked();
  await sendBack();
  await expect(editor.toast()).toHaveText(/Added to your video\.$/);
  const bell = [0, 1, 0.8];
  // The film is muted and the song turned down to 0, since both are in the returned sound. The
  // bell keeps its 0.8. The new sound starts at 0.5, because half a second was cut from its
  // beginning.
  expect(await sounds()).toEqual([true, [0, 1, 0], bell, [0.5, 1.5, 1]]);

  // This cut lies inside the clip. The start stays at 0.5, the length falls from 1.5 to 1.25 s,
  // and the message asks the user to listen whether later parts still fit.
  await cutClip(page, 0.5, 0.75);
  await openDialog();
  // The old sounds were dealt with by the first return, so the choice is not offered for an
  // update.
  await expect(muteOld).toHaveCount(0);
  await sendBack();
  await expect(editor.toast()).toHaveText(/Updated everywhere .* listen whether it is still in time\.$/);
  expect(await sounds()).toEqual([true, [0, 1, 0], bell, [0.5, 1.25, 1]]);

  // Both cuts are taken back.
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Control+z');
  await page.keyboard.press('Escape');
  await openDialog();
  await sendBack();
  // With the lost start restored, the sound goes back to 0 and lasts 2 s again. Its place
  // therefore follows the clip's present state and not just the latest cut.
  await expect.poll(sounds).toEqual([true, [0, 1, 0], bell, [0, 2, 1]]);
});

test('the sound of a film comes back with music from the multitrack, and is cut with the film from then on', async ({
  editor,
  page,
}) => {
  // replace changes the first d=2, the film's length, so picture and tone both last 6 s.
  const film = media('loud-film.mp4', `-f lavfi -i sine=300:duration=6 ${FILM.replace('d=2', 'd=6')} -c:a aac`);
  const openDialog = async () => {
    await page.locator('#view-mix .filebar [data-stsend]').click();
    await expect(page.getByRole('button', { name: 'Send to Video' })).toBeVisible();
  };
  /** Cuts two seconds out of the film, which then goes on at `from`. */
  const cutFilm = (from: number) =>
    page.evaluate((start) => {
      const { VX, vSplit, vDeleteSel } = __velmoran;
      for (const time of [start, start + 2]) {
        // The playhead is set and the selection emptied before each split, so that an earlier
        // selection can't change what is split.
        Object.assign(VX, { time, sel: null, msel: [] });
        vSplit();
      }
      // After splits at 1 and 3 s, the piece at index 1 is the one between them. Deleting it lets
      // the rest of the film move up to 1 s.
      VX.sel = { kind: 'v1', id: VX.v1[1]!.id };
      vDeleteSel();
    }, from);
  const sounds = () =>
    page.evaluate(() => {
      const { v1, audio } = __velmoran.VX;
      return [v1[0]!.mute, ...audio.map((item) => [item.start, item.in, item.out, item.volume])];
    });

  await editor.openClip(film);
  await page.evaluate(() => __studio.stSend('video', 'mix', { what: 'sound' }));
  await editor.arrive('mix');
  await editor.pick(() => page.click('#mAdd'), [wav('song.wav', [new Float32Array(8 * 44_100).fill(0.1)])]);
  await expect(page.locator('.mrow')).toHaveCount(2);
  const muteFilm = page.getByRole('button', { name: 'Mute', exact: true }).first();
  await muteFilm.click();
  await openDialog();
  // With the film's track muted, the mix doesn't contain the film's sound, so muting it in the
  // video would lose it. The box must be missing, and comes back once the track is heard again.
  await expect(page.locator('#stMute')).toHaveCount(0);
  await page.getByRole('button', { name: 'Close' }).click();
  await muteFilm.click();
  await openDialog();
  await expect(page.locator('#stMute')).toBeChecked();
  await page.getByRole('button', { name: 'Send to Video' }).click();
  await expect(editor.toast()).toHaveText('Added to your video.');
  // The whole mix arrives as one sound of 8 s, the length of the song, and the film's own sound is
  // muted.
  expect(await sounds()).toEqual([true, [0, 0, 8, 1]]);
  // The song is longer than the film, and fades out with that.
  expect(await page.evaluate(() => __velmoran.VX.audio[0]!.autoFade)).toBe(true);
  await cutFilm(1);
  const pieces = [true, [0, 0, 1, 1], [1, 3, 8, 1]];
  // The cut from 1 to 3 s goes through the mix as well: one piece plays 0 to 1, and the next goes
  // on at 1 with material from 3 onwards.
  expect(await sounds()).toEqual(pieces);

  await openDialog();
  await expect(page.locator('#stMute')).toHaveCount(0);
  await page.getByRole('button', { name: 'Send to Video' }).click();
  await expect(editor.toast()).toHaveText('Updated everywhere it is used in your video.');
  // The update renews the sound in both pieces and leaves their edges alone. Putting the mix back
  // as one piece would undo the cut.
  expect(await sounds()).toEqual(pieces);

  const sendClip = async () => {
    await editor.arrive('audio');
    await page.locator('#view-audio .filebar [data-stsend]').click();
    await page.getByRole('button', { name: 'Send to Video' }).click();
  };
  // What comes back another way is cut like that, too.
  await page.evaluate(() => __studio.stSend('mix', 'audio'));
  await expect(editor.toast()).toContainText('Opened in the audio editor');
  await sendClip();
  await expect(editor.toast()).toHaveText('Updated everywhere it is used in your video.');
  expect(await sounds()).toEqual(pieces);

  // The film is cut once more while its sound is in the audio editor.
  await page.evaluate(() => __studio.stSend('video', 'audio', { what: 'sound' }));
  await editor.arrive('video');
  await cutFilm(1);
  // The sound was taken when the film was 4 s long, and the second cut left 2 s. It can't be laid
  // under the film as it was, so the message says that the length has changed.
  await sendClip();
  await expect(editor.toast()).toHaveText(/Added to your video\. Its length has changed/);
});

test('the credits of music go wherever it is sent, once each; later clips make room for a longer film of a design', async ({
  editor,
  page,
}) => {
  const send = (from: string, to: string, options = {}) =>
    page.evaluate((given) => __studio.stSend(...given), [from, to, options] as const);
  const credits = () => page.evaluate(() => __velmoran.VX.credits);
  // Gives the end of each clip within its own material, in whole seconds. Clips that are played
  // from 0 thus show their length.
  const starts = () => page.evaluate(() => __velmoran.VX.v1.map((clip) => Math.round(clip.out)));
  const both = ['Tune by Ann (CC BY)', 'Beat by Ben (CC BY)'];

  await editor.openClip(media('loud.mp4', `-f lavfi -i sine=300:duration=2 ${FILM} -c:a aac`));
  // The lines are put straight into the project and then have to travel with the sound through
  // song, mix and audio editor.
  await page.evaluate((lines) => {
    __velmoran.VX.credits = lines;
  }, both);
  await send('video', 'song', { what: 'sound' });
  await send('song', 'mix');
  await send('mix', 'audio');
  // The sound returns to another project than the one it came from, so the credits have to arrive
  // together with it.
  await page.evaluate(() => __velmoran.vNewProject('Another'));
  await send('audio', 'video');
  expect(await credits()).toEqual(both);
  await send('audio', 'image');
  await editor.arrive('image');
  await expect(page.locator('.imsong')).toBeAttached();
  await expect(page.getByText('Write this under your video:')).toContainText(both.join(' · '));

  await page.evaluate(() => __velmoran.vNewProject('Third'));
  // The design now goes in as a film on the main track, and carries the credits of the music that
  // was added to it.
  await send('image', 'video', { what: 'video', where: 'v1' });
  expect(await credits()).toEqual(both);
  await editor.arrive('video');
  await editor.pick(() => page.locator('#vAdd').click(), media('film.mp4', FILM));
  // The design's single page lasts 3 s and the film after it 2 s.
  await expect.poll(starts).toEqual([3, 2]);
  await page.evaluate(() => {
    // Emptied on purpose: the update has to bring the credits again, not just the first send.
    __velmoran.VX.credits = [];
  });
  await page.getByRole('button', { name: 'Edit in Image editor' }).click();
  await page.getByRole('button', { name: 'Add a page' }).click();
  await page.getByRole('button', { name: 'Update the video' }).click();
  await expect(editor.toast()).toHaveText('Updated in your video.');
  // The second page doubles the design's clip to 6 s. The film that follows keeps its full 2 s, so
  // the longer clip has not eaten into it.
  expect(await starts()).toEqual([6, 2]);
  expect(await credits()).toEqual(both);
});

test('a sound of the video is known the next day, too, and parts of it by where they were when it was opened', async ({
  editor,
  page,
}) => {
  const edit = page.getByRole('button', { name: 'Edit in Audio editor' });
  // The number of entries matters as much as their values: a replaced sound changes a length, an
  // added one makes the list longer.
  const lengths = () => page.evaluate(() => __velmoran.VX.audio.map((item) => item.out - item.in));
  const send = (options = {}) => page.evaluate((given) => __studio.stSend('audio', 'video', given), options);
  const choose = (to: number) =>
    page.evaluate((end) => {
      const { A } = __velmoran;
      A.sel = { a: 0, b: end * A.sr };
    }, to);

  await editor.openClip(media('film.mp4', FILM));
  await editor.pick(
    () => page.locator('#vAdd').click(),
    [wav('talk.wav', [new Float32Array(6 * 44_100).fill(0.2)])],
  );
  await edit.click();
  const isNoted = () =>
    page.evaluate(() => {
      const { audio, media } = __velmoran.VX;
      return media.get(audio[0]!.mediaId)!.openedAs !== undefined;
    });
  // The mark on the sound in the video is what links it to the audio editor. The reload may come
  // once both this mark and the clip are kept.
  await expect.poll(isNoted).toBe(true);
  await clipKept(page);
  await editor.reload();
  await page.locator('#eResume').click();
  // 6 × 44 100 samples mean that the whole clip is back. Sending before that could send nothing or
  // something else.
  await expect.poll(() => page.evaluate(() => __velmoran.A.len)).toBe(6 * 44_100);
  await send();
  expect(await lengths()).toEqual([6]);

  await choose(2);
  await send({ part: true });
  // Removes the two seconds that were just sent. What now lies at 0 was at 2 s when the sound was
  // opened.
  await page.keyboard.press('Delete');
  // Although this selection starts at 0 like the one before, it covers 2 to 3 s of the opened
  // sound. It is therefore another part and is added as a third entry.
  await choose(1);
  await send({ part: true });
  expect(await lengths()).toEqual([6, 2, 1]);
  // This part runs from 2 to 5 s of the opened sound. It starts where the part of one second did
  // and takes its place, so the last length goes from 1 to 3.
  await choose(3);
  await send({ part: true });
  expect(await lengths()).toEqual([6, 2, 3]);

  // Who stops linking means something new.
  await editor.open('video');
  await edit.first().click();
  // The link has to be there first; otherwise the check after "Stop linking" could pass before the
  // sound was ever linked.
  await expect.poll(isNoted).toBe(true);
  await page.getByRole('button', { name: 'Stop linking' }).click();
  await expect.poll(isNoted).toBe(false);
  await send();
  // With the mark gone, the same sound counts as new and becomes a fourth entry.
  expect(await lengths()).toHaveLength(4);
});
