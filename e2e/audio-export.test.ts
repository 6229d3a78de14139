/*
 * Exports clips from the audio editor and examines the saved files with tools outside it, so that
 * a file counts as good only when something else can read it. Most tests open a generated tone,
 * choose a format in the export dialog and then compare the decoded samples, the probed streams or
 * the entries of an archive with the source. The others check what surrounds an export: which
 * edits it contains, whether the clip counts as saved afterwards, and which dialog a tool leads
 * to. A tone must have finished opening before the dialog is used, which the shared opening step
 * takes care of.
 */
import type { Page } from '@playwright/test';
import type { A as Clip } from '../src/audio/editor';
import { decode, type Editor, expect, media, probe, provideAacEncoder, test, zipNames, zipRead } from './kit';

/**
 * Takes its type from the editor's own object, so a renamed field fails at type checking. The
 * import is for types only and loads none of the editor's code here.
 */
declare const __velmoran: {
  A: typeof Clip;
  updateUI(): void;
  applyFx(id: string, values: Record<string, number>): Promise<boolean>;
};

/**
 * The length is part of the name, so tones of different lengths are different files and the toast
 * tells which was opened. The sine source of ffmpeg has an amplitude of 1/8, which volume=4 raises
 * to 1/2, well below full scale.
 */
const tone = (seconds: number) =>
  media(`tone ${seconds}.wav`, `-f lavfi -i sine=440:duration=${seconds}:sample_rate=44100 -af volume=4 -ac 2`);

/**
 * Returns only after the toast, since an export started earlier would meet an empty or a previous
 * clip.
 */
async function openTone(editor: Editor, page: Page, seconds: number): Promise<void> {
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), tone(seconds));
  await expect(editor.toast()).toHaveText(`Opened tone ${seconds}.wav`);
}

/**
 * The level over a whole stretch, which a lossy encoder hardly changes, unlike single samples. An
 * empty stretch gives NaN, which fails the comparisons below.
 */
const rms = (x: Float32Array) => Math.sqrt(x.reduce((sum, sample) => sum + sample * sample, 0) / x.length);

test('every format opens elsewhere, with its length, rate, level and tags', async ({ editor, page }) => {
  // Comes before the page is opened. The next test leaves it out and expects the AAC formats to be
  // disabled.
  await provideAacEncoder(page);
  await openTone(editor, page, 5);
  // The source goes through the same decoder as the exports, so both levels are measured alike.
  const wanted = rms(decode(tone(5))[0]!);
  // Maps the value of each option to the codec that the probe must report. The two ringtone
  // formats can be held to the same length, as five seconds are below their limit of 40.
  const formats = {
    'mp3-192': 'mp3',
    'mp3-128': 'mp3',
    'mp3-320': 'mp3',
    'm4a-256': 'aac',
    'flac-16': 'flac',
    'flac-24': 'flac',
    'wav-16': 'pcm_s16le',
    'wav-24': 'pcm_s24le',
    'wav-32': 'pcm_f32le',
    m4r: 'aac',
    'mp3-ring': 'mp3',
  };
  for (const [format, codec] of Object.entries(formats)) {
    await page.locator('#bExport').click();
    await page.locator('#exFmt').selectOption(format);
    await page.getByText('More options').click();
    await page.locator('#exTitle').fill('Mañana');
    await page.locator('#exArtist').fill('Ünal');
    const file = await editor.saved(() => page.locator('#exGo').click());
    const { format: whole, streams } = probe(file);
    // The format is part of the compared array only so that a failure tells which round it was.
    // The rate is a string because the probe reports it so.
    expect([format, streams[0]?.codec_name, streams[0]?.sample_rate, streams[0]?.channels]).toEqual([
      format,
      codec,
      '44100',
      2,
    ]);
    const sound = decode(file)[0]!;
    // MP3 and AAC end with a full frame.
    const rest = { mp3: 0.06, aac: 1024 / 44_100 }[codec] ?? 0;
    // Formats without an entry in the table get a tolerance of 0, so FLAC and WAV must have
    // exactly 220,500 samples. AAC may add up to one frame of 1024 samples, about 23 ms.
    expect(Math.abs(sound.length / 44_100 - 5), format).toBeLessThanOrEqual(rest);
    // The MP3 encoder takes half a decibel away, so that peaks don't clip.
    expect(Math.abs(20 * Math.log10(rms(sound) / wanted)), format).toBeLessThan(0.6);
    // The names are put in lower case first, because containers differ in how they write them;
    // FLAC often has capitals.
    if (codec === 'mp3' || codec === 'flac') {
      const tags = Object.fromEntries(
        Object.entries(whole.tags ?? {}).map(([name, value]) => [name.toLowerCase(), value]),
      );
      expect(tags, format).toMatchObject({ title: 'Mañana', artist: 'Ünal' });
    }
  }
  expect(await page.evaluate(() => __velmoran.A.dirty)).toBe(false);

  // The title is this sound's own: the next one doesn't get it unseen.
  const tags = async () => {
    await page.locator('#bExport').click();
    const values = [await page.locator('#exTitle').inputValue(), await page.locator('#exArtist').inputValue()];
    // Closes the dialog without an export, so reading the fields changes nothing.
    await page.keyboard.press('Escape');
    return values;
  };
  expect(await tags()).toEqual(['Mañana', 'Ünal']);
  await editor.pick(() => page.locator('#bOpen').click(), tone(1));
  await expect(editor.toast()).toHaveText('Opened tone 1.wav');
  // The title is emptied for the new sound, while the artist is kept.
  expect(await tags()).toEqual(['', 'Ünal']);
});

test('a ringtone is the first 40 seconds, faded out; without an AAC encoder it is an MP3', async ({
  editor,
  page,
}) => {
  await openTone(editor, page, 90);
  await page.locator('#bExport').click();
  await expect(page.locator('#exWarn')).toBeHidden();
  await expect(page.locator('#exFmt option[value=m4r]')).toBeDisabled();
  await expect(page.locator('#exFmt option[value=m4a-256]')).toHaveText(
    'M4A (AAC) · 256 kbps (needs Chrome, Edge or Safari)',
  );
  await page.locator('#exFmt').selectOption('mp3-ring');
  await expect(page.locator('#exWarn')).toBeVisible();
  // The typed ending is in capitals and must be replaced by the format's own, not doubled. Enter
  // in the name field starts the export.
  await page.locator('#exName').fill('My ring.MP3');
  const file = await editor.saved(() => page.locator('#exName').press('Enter'));
  expect(file).toMatch(/\/My ring\.mp3$/);
  await expect(editor.toast()).toHaveText(
    'Ringtones can be up to 40 seconds, so the first 40 seconds were saved with a fade-out.',
  );
  const sound = decode(file)[0]!;
  // With 0 digits the length may differ from 40 by less than half a second, which leaves room for
  // the last MP3 frame.
  expect(sound.length / 44_100).toBeCloseTo(40, 0);
  // The level of a tenth of a second from the given time on.
  const at = (second: number) => rms(sound.subarray(second * 44_100, (second + 0.1) * 44_100));
  // At 38.5 seconds the level must be within 0.05 of that at 10 seconds, so the fade begins later;
  // at 39.8 it must be below a fifth.
  expect(at(38.5) / at(10)).toBeCloseTo(1, 1);
  expect(at(39.8)).toBeLessThan(at(10) * 0.2);
});

test('a song that an effect made too loud is saved quieter, not cut off; untouched it stays as it was', async ({
  editor,
  page,
}) => {
  // What encoding makes of a song at full scale: some of its peaks are above that.
  const song = media('loud.ogg', '-f lavfi -i anoisesrc=d=3:r=44100:a=1:s=7 -af volume=3,aformat=s16 -ac 2');
  await editor.open('audio');
  await editor.pick(() => page.locator('#bOpen').click(), song);
  await expect(editor.toast()).toHaveText('Opened loud.ogg');
  const exported = async (format: string) => {
    await page.locator('#bExport').click();
    await page.locator('#exFmt').selectOption(format);
    const file = await editor.saved(() => page.locator('#exGo').click());
    return { ch: decode(file, 2), told: () => expect(editor.toast()) };
  };
  const peak = (x: Float32Array) => x.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  // What a file with whole-number samples can hold: anything beyond full scale ends at 1 or -1.
  const held = (x: Float32Array) => x.map((sample) => Math.max(-1, Math.min(1, sample)));

  // The 32-bit format stores floating point and therefore keeps peaks above 1, which makes it the
  // reference for the two exports that follow.
  const before = (await exported('wav-32')).ch[0]!;
  expect(peak(before)).toBeGreaterThan(1.05);
  await page.evaluate(() => {
    const { A, updateUI } = __velmoran;
    // As many samples as the rate has per second: the first second is deleted, so that the sound
    // has been edited but its level hasn't.
    A.sel = { a: 0, b: A.sr };
    updateUI();
  });
  await page.keyboard.press('Delete');
  await expect(editor.toast()).toHaveText('Deleted');
  const plain = await exported('wav-24');
  // Sample 0 of this export is sample 44,100 of the reference. Peaks beyond full scale are held,
  // not scaled down, and the rest may differ by two steps of 24 bits, 2 ** -22.
  const off = held(before.subarray(44_100)).map((sample, i) => sample - plain.ch[0]![i]!);
  expect(peak(off)).toBeLessThan(2 ** -22);

  // 6 dB nearly double the samples, so now the whole sound has to be turned down.
  await page.evaluate(() => __velmoran.applyFx('amplify', { db: 6 }));
  const loud = await exported('wav-24');
  await loud.told().toHaveText(/^Saved \d+\.\d dB quieter: it was too loud for a file\.$/);
  // 0.944 is half a decibel below full scale.
  expect(peak(loud.ch[0]!)).toBeCloseTo(0.944, 3);
  // Nothing but its level has changed.
  const gain = loud.ch[0]![100]! / before[44_200]!;
  // The factor is taken from one sample, number 100 here and 44,200 in the reference, and has to
  // fit all the others. A limiter that pressed down the peaks alone would fail this.
  expect(peak(loud.ch[0]!.map((sample, i) => sample - gain * before[44_100 + i]!))).toBeLessThan(1e-4);
});

test('the parts between markers are files of their own, named after them', async ({ editor, page }) => {
  await openTone(editor, page, 5);
  await page.evaluate(() => {
    // The first and the last one cut nothing off.
    __velmoran.A.markers = [0, 44_100, 132_300, __velmoran.A.len];
    // A name belongs to the marker at that position and goes to the part that begins there, the
    // third. Colon and slash can't stay in a file name, so it ends as "Verse 2 3".
    __velmoran.A.mnames = { 132300: 'Verse: 2/3' };
    __velmoran.updateUI();
  });
  await page.locator('#bExport').click();
  await page.locator('#exFmt').selectOption('wav-16');
  // Four markers, but the ones at 0 and at the end divide nothing, which leaves three parts of
  // one, two and two seconds.
  await page.getByLabel('Save each part between markers as its own file (3 files in a .zip)').check();
  await page.getByText('More options').click();
  await page.locator('#exRate').selectOption('22050');
  await page.locator('#exCh').selectOption('1');
  const archive = await editor.saved(() => page.locator('#exGo').click());
  expect(archive).toMatch(/\/tone 5\.zip$/);
  const names = ['tone 5 01.wav', 'tone 5 02.wav', 'tone 5 03 Verse 2 3.wav'];
  expect(zipNames(archive)).toEqual(names);
  // 22.05 kHz, mono and 16 bits behind a header of 44 bytes.
  expect(names.map((name) => (zipRead(archive, name).length - 44) / 2 / 22_050)).toEqual([1, 2, 2]);
});

test('an edit that was made just before Export is in the file', async ({ editor, page }) => {
  await openTone(editor, page, 5);
  await page.evaluate(() => {
    const { A, updateUI } = __velmoran;
    A.sel = { a: 0, b: 2 * A.sr };
    updateUI();
    // Both clicks happen in one call, with no pause in which the deletion could finish. Two of
    // five seconds are deleted, so the dialog must tell 0:03; an early one would still tell 0:05.
    document.getElementById('bDel')!.click();
    document.getElementById('bExport')!.click();
  });
  await expect(page.getByRole('dialog', { name: 'Export' })).toContainText('Whole clip (0:03');
});

test('a clip whose file was refused still counts as unsaved', async ({ editor, page }) => {
  // Runs before the page's own scripts, so the host is already in place when the editor looks for
  // it. Its save fails with the code that stands for a refusal.
  await page.addInitScript(() => {
    const save = async () => {
      throw Object.assign(new Error(), { code: 'declined' });
    };
    Object.assign(window, { embeddingHost: { use: async () => ({ save }) } });
  });
  await openTone(editor, page, 5);
  // An edit first, so that there is something unsaved. A refused file must not clear the flag.
  await page.getByRole('button', { name: 'Reverse' }).click();
  await expect(editor.toast()).toHaveText('Reverse applied');
  await page.locator('#bExport').click();
  await page.locator('#exGo').click();
  await expect(editor.toast()).toHaveText('Download cancelled.');
  expect(await page.evaluate(() => __velmoran.A.dirty)).toBe(true);
});

test('tools begin with a file and end in the dialog that does what they promise', async ({ editor, page }) => {
  // Goes the whole way from the address with a tool to the chosen file, and leaves it to the
  // caller to check where that ended.
  const start = async (tool: string, title: string, seconds: number) => {
    await editor.open('home', `?tool=${tool}`);
    await expect(page.getByRole('dialog', { name: title })).toBeVisible();
    await editor.pick(() => page.getByRole('button', { name: 'Choose a file' }).click(), tone(seconds));
  };
  await start('nr', 'Remove noise', 5);
  await expect(page.getByRole('dialog', { name: 'Noise reduction' })).toBeVisible();

  await start('video', 'Audio from video (MP4 to MP3)', 5);
  await expect(page.locator('#exFmt')).toHaveValue('mp3-192');

  await start('ring', 'Make a ringtone', 90);
  await expect(editor.toast()).toHaveText('Drag to choose up to 40 seconds, then press Export.');
  // The tool suggests 30 seconds, not the 40 that are allowed: 1,323,000 samples at 44.1 kHz.
  expect(await page.evaluate(() => __velmoran.A.sel)).toEqual({ a: 0, b: 30 * 44_100 });
  await page.locator('#bExport').click();
  // Without an AAC encoder, the ringtone is an MP3.
  await expect(page.locator('#exFmt')).toHaveValue(/^(m4r|mp3-ring)$/);
});
