/** Quick tools for sound: speech as text, other voices, songs as videos. */
import { decode, expect, media, pictures, probe, read, test, withoutAi } from './kit';

/**
 * Makes a steady 220 Hz tone at 16 kHz that stands for a spoken recording. Its length varies, but
 * the name stays voice.wav, and the status line and the saved file name expected below both begin
 * with that name.
 */
const tone = (seconds: number) =>
  media('voice.wav', `-f lavfi -i sine=220:duration=${seconds}:sample_rate=16000`);

test('speech is sent only once somebody has said so, and becomes text and subtitles', async ({
  editor,
  page,
}) => {
  // Counts the requests that reach the faked service. It has to stay 0 while the file is merely
  // chosen, and the request may go out once #qtSend is pressed.
  let sent = 0;
  await page.route('**/api/ai/transcribe', (route) => {
    sent++;
    // The words last half a second and start at 1, 3 and 5 s. The segment's own text is left
    // empty, so the text expected below can be put together only from this word list.
    const words = ['Hello', 'there.', 'Bye!'].map((w, i) => ({ w, s: 1 + 2 * i, e: 1.5 + 2 * i }));
    return route.fulfill({ json: { text: '', segs: [{ s: 0, e: 6, t: '', w: words }] } });
  });
  await editor.open('home', '?tool=transcribe');
  await editor.pick(() => page.locator('.qtdrop').click(), tone(8));
  await expect(page.locator('#qtSend')).toBeVisible();
  expect(sent).toBe(0);
  await page.locator('#qtSend').click();
  await expect(page.locator('#qtStatus')).toHaveText('voice · 0:08 · 3 words');
  await page.locator('#qtTimes').check();
  // The line is marked 0:01 because the first word starts at 1 s, although the segment that holds
  // it starts at 0.
  await expect(page.locator('#qtText')).toHaveValue('[0:01] Hello there. Bye!');
  const subtitles = await editor.saved(() => page.getByText('Subtitles (.srt)').click());
  // The first cue holds "Hello" alone, as "there." follows 1.5 s after its end. It also stays
  // until 1.9 s, longer than the word itself, which ends at 1.5 s.
  expect(read(subtitles, 'utf8')).toMatch(/^1\n00:00:01,000 --> 00:00:01,900\nHello\n\n2\n/);
  await page.locator('#qtText').fill('In my words');
  // Nothing but its own button takes it away.
  await page.keyboard.press('Escape');
  await page.mouse.click(5, 5);
  expect(read(await editor.saved(() => page.getByText('Save .txt').click()), 'utf8')).toBe('In my words');

  // They have been asked once.
  const mute = media('mute.mp4', '-f lavfi -i color=teal:s=64x64:d=1');
  // No press on #qtSend comes between this choice and the message, so a second file has to be
  // handled without the question being asked again.
  await editor.pick(() => page.getByText('Another file').click(), mute);
  await expect(page.locator('#qtStatus')).toContainText('No sound could be found in this video.');
  await expect(page.getByRole('button', { name: 'Copy text', exact: true })).toBeDisabled();
});

test('where the site has no AI, tools offer and say only what is there', async ({ editor, page }) => {
  await withoutAi(page);
  await editor.open('home', '?tool=transcribe');
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Nothing leaves your device.');
  // The sentence checked before this one shows that the dialog has been filled. On its own, a
  // check that something is absent would also pass on a dialog still being built.
  await expect(dialog).not.toContainText('Most accurate');
  await page.keyboard.press('Escape');

  await editor.open('home', '?tool=sky');
  const photo = media('photo.png', '-f lavfi -i color=teal:s=400x300 -frames:v 1');
  await editor.pick(() => page.getByRole('button', { name: 'Choose a photo' }).click(), photo);
  await expect(dialog).toContainText("The AI isn't set up on this site.");
  await expect(dialog.getByRole('button', { name: 'Sunset' })).toBeDisabled();
});

test('a voice is changed, and closing lets the microphone go', async ({ editor, page }) => {
  // The wrapper has to be in place before the page's own scripts run. It leaves the first track in
  // a global, where the test can read its state after the dialog has closed.
  await page.addInitScript(() => {
    // Without bind the browser's function would be called without its MediaDevices object, and
    // would throw.
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wish) => {
      const stream = await ask(wish);
      Object.assign(globalThis, { microphone: stream.getTracks()[0] });
      return stream;
    };
  });
  await editor.open('home', '?tool=voice');
  await page.locator('#qtRec').click();
  await expect(page.locator('#qtRec')).toContainText('Stop recording');
  await page.keyboard.press('Escape');
  await expect.poll(() => page.evaluate('microphone.readyState')).toBe('ended');

  await page.evaluate('__qt.qtVoiceChanger()');
  await editor.pick(() => page.locator('.qtdrop').click(), tone(2));
  await expect(page.locator('#qtPlay')).toHaveText('Stop');
  await page.getByRole('button', { name: 'Helium' }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  const file = await editor.saved(() => page.locator('#exGo').click());
  expect(file).toMatch(/voice \(helium\)\.mp3$/);
  // Another voice can be tried at once: a recording that was spoken here exists nowhere else.
  await expect(page.getByRole('button', { name: 'Helium', pressed: true })).toBeVisible();
  const [sound] = decode(file, 1, 16_000);
  // With no decimals asked for, anything within half a second of 2 s passes, which leaves room for
  // what an MP3 encoder adds at the ends.
  expect(sound!.length / 16_000).toBeCloseTo(2, 0);
  // An octave higher: each second passes zero 880 times.
  const passes = sound!.slice(8000, 24_000).filter((sample, i, all) => i > 0 && sample < 0 !== all[i - 1]! < 0);
  // The slice runs from 0.5 to 1.5 s, so the edges of the file don't count. The bounds mean 430 to
  // 450 Hz; the unchanged tone would pass zero just 440 times.
  expect(passes.length).toBeGreaterThan(860);
  expect(passes.length).toBeLessThan(900);
});

test('the bars of a song move when it is heard', async ({ editor, page }) => {
  // The first 1.5 s of the 3 s are silent, which gives sound and picture one clear moment to agree
  // on. The backslash reaches ffmpeg, which would otherwise take the comma as the end of the
  // filter.
  const song = media(
    'late_song.wav',
    '-f lavfi -i sine=300:duration=3:sample_rate=44100 -af volume=volume=0:enable=lt(t\\,1.5)',
  );
  await editor.open('home', '?tool=visualizer');
  await editor.pick(() => page.locator('.qtdrop').click(), song);
  await expect(page.locator('#qtTitle')).toHaveValue('late song');
  for (const name of ['1:1 Square', '720p (faster)', 'White']) await page.getByRole('button', { name }).click();
  await page.locator('#qtTitle').fill('');
  await page.locator('#qtBar').uncheck();
  // As in the other video tools, before and after: this browser has no AAC.
  await expect(page.getByRole('dialog')).toContainText("can't play the sound of MP4 files");
  const file = await editor.saved(() => page.getByText('Make the video').click());
  await expect(page.locator('.qtdone')).toContainText('720 × 720 · 0:03');
  await expect(page.locator('.qtdone')).toContainText("can't play the sound of MP4 files");
  const [film, sound] = probe(file).streams;
  // 90 frames in 3 s make 30 a second, the number by which a frame's index is divided below.
  expect(film).toMatchObject({ codec_name: 'h264', width: 720, height: 720, nb_read_frames: '90' });
  expect(sound).toMatchObject({ codec_type: 'audio', channels: 2, sample_rate: '48000' });
  const heard = decode(file, 1, 48_000)[0]!.findIndex((sample) => Math.abs(sample) > 0.03) / 48_000;
  // One pixel for each whole frame: its brightness.
  const light = pictures(file, 1, 1).filter((_, i) => i % 3 === 1);
  const seen = light.findIndex((level) => level > light[0]! + 3) / 30;
  // The tone starts at 1.5 s, which is frame 45. A difference of 0.05 s allows the bars to be one
  // and a half frames early or late.
  expect(Math.abs(seen - heard)).toBeLessThan(0.05);
});
