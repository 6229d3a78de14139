/*
 * Follows sounds from the library dialog into the video editor, the multitrack and the audio
 * editor, and checks that the credit a song needs goes with it to the export. `offerSong` replaces
 * the site's search and file requests, so that the one song found is known and its file is local.
 * It's called before the editor opens. Later steps build on earlier ones within a test: a track
 * has to be added and stored before the reload and the export can show its credit.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './kit';

/**
 * The tests find buttons by “Quiet bay” and “Calming”, so a change to these values has to be made
 * there too.
 */
const SONG = {
  id: 's1',
  t: 'Quiet bay',
  f: '/demo/sunny-pop.mp3',
  d: 70.4,
  g: 22,
  m: 'Calming',
  b: 80,
  i: '',
  x: '',
  u: '',
};

/** The site offers one song, and hands on its file; it has no other media. */
async function offerSong(page: Page): Promise<void> {
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items: [] } }));
  await page.route('**/api/music?*', (route) => route.fulfill({ json: { items: [SONG] } }));
  await page.route('**/api/file?*', (route) => route.fulfill({ path: 'public/demo/sunny-pop.mp3' }));
}

test('a film gets a whoosh and a calm tune, and names whose music it is', async ({ editor, page }) => {
  await offerSong(page);
  await editor.openClip('public/demo/meadow.mp4');

  await page.locator('#uxmSound').click();
  await page.locator('.uxpop button', { hasText: 'Sounds' }).click();
  await page.locator('#lbFilter').fill('deep whoosh');
  // Waits until the filter has left a single row, so that the row checked next is the one meant.
  await expect(page.locator('.lbrow')).toHaveCount(1);
  await page.getByRole('button', { name: 'Play Deep whoosh' }).click();
  await expect(page.locator('.lbrow.playing .lbtime')).toHaveText('0:01.4');
  await page.getByRole('button', { name: 'Add Deep whoosh' }).click();
  await expect(editor.toast()).toHaveText('“Deep whoosh” added at 0:00.0');

  await page.locator('#vStock').click();
  await page.getByRole('tab', { name: 'Music' }).click();
  await page.getByRole('button', { name: 'Calming' }).click();
  await expect(page.locator('.lbcount')).toContainText('1 track matches');
  await page.getByRole('button', { name: 'Add Quiet bay' }).click();
  await expect(editor.toast()).toContainText('needs a credit');
  // The whoosh and the tune. The expression is a string, so this file needs no type declaration
  // for the page's object.
  expect(await page.evaluate('__velmoran.VX.audio.length')).toBe(2);

  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name: 'Video (MP4 or WebM)' }).click();
  await expect(page.locator('#veCreditText')).toHaveValue(/^Music:\n“Quiet bay” by /);
});

test('the multitrack gets what was chosen for it, and nothing plays on when the dialog has gone', async ({
  editor,
  page,
}) => {
  await offerSong(page);
  // Keeps the element that was last told to play, because a player made by a script need not be in
  // the document, where a locator could find it. The real method is still called, with the element
  // as `this`, so that sound does start.
  await page.addInitScript(() => {
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      Object.assign(window, { heard: this });
      return play.call(this);
    };
  });
  await editor.open('mix');
  const openLibrary = async () => {
    await page.locator('#mSounds').click();
    await page.getByRole('tab', { name: 'Music library' }).click();
    // A list asks for exactly these tabs in this order.
    await expect(page.getByRole('tab')).toHaveText(['Music', 'Sound effects', 'My library']);
  };
  await openLibrary();
  await page.getByRole('button', { name: 'Play Quiet bay' }).click();
  // Playback has to be under way first; an element that never started is paused too, and the check
  // after Escape would prove nothing.
  await expect.poll(() => page.evaluate('heard.currentTime > 0')).toBe(true);
  await page.keyboard.press('Escape');
  // Read once, without polling: the sound must have stopped by the time Escape has been handled.
  expect(await page.evaluate('heard.paused')).toBe(true);

  await openLibrary();
  await page.getByRole('button', { name: 'Save to My library' }).click();
  await expect(editor.toast()).toHaveText('Saved to My library');
  await page.getByRole('tab', { name: 'My library' }).click();
  await page.getByRole('button', { name: 'Add Quiet bay' }).click();
  await expect(editor.toast()).toContainText('“Quiet bay” added as a track. It needs a credit');
  expect(await page.evaluate('__velmoranAudio.MX.tracks.length')).toBe(1);

  // The credit is kept with the track, and goes on to the editor with it.
  const isKept = "__velmoran.Store.get('pj:mix:' + sessionStorage.getItem('velmoran.pj.mix')).then(Boolean)";
  // Storing runs on after the toast. Reloading before the record exists could lose the track, so
  // this waits for it; the project's key is in `sessionStorage`, which outlives a reload.
  await expect.poll(() => page.evaluate(isKept)).toBe(true);
  await editor.reload();
  await page.locator('#view-mix .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to Audio editor' }).click();
  await page.getByRole('button', { name: 'Go there' }).click();
  await page.locator('#bExport').click();
  await expect(page.locator('#exCredits')).toHaveValue(/^Music:\n“Quiet bay” by /);
});

test('Cancel ends a download', async ({ editor, page }) => {
  editor.expectError(/ERR_/);
  await offerSong(page);
  // Playwright asks the route added last first, so this one takes the file request from
  // `offerSong`. It never answers, which keeps the download open until it's cancelled.
  await page.route('**/api/file?*', () => {});
  await editor.open('audio');
  await page.locator('#bSounds').click();
  await expect(page.getByRole('tab', { name: 'Free music' })).toHaveAttribute('aria-selected', 'true');
  await page.getByRole('tab', { name: 'Music library' }).click();
  const add = page.getByRole('button', { name: 'Add Quiet bay' });
  // Set up before the click, so that the event can't slip past. It shows that the request itself
  // was ended and not merely the dialog's waiting.
  const ended = page.waitForEvent('requestfailed', (request) => request.url().includes('/api/file'));
  await add.click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await ended;
  // The button has to be usable again, so that the song can be tried once more.
  await expect(add).toBeEnabled();
});

test('a sound from the site’s files opens in the audio editor', async ({ editor, page }) => {
  // Opened from the start page, the library has no project to add to, so the chosen sound opens as
  // a file of its own.
  await editor.open('home', '?tool=sounds');
  await page.getByRole('button', { name: 'Phone tones' }).click();
  await page.getByRole('button', { name: 'Add Glass Bells' }).click();
  await expect(editor.toast()).toHaveText('“Glass Bells” is open. Edit it or press Export to save it.');
  await expect(page.locator('#fileName')).toHaveValue('Glass Bells');
});

test('a site without free videos says so, and shows photos from elsewhere', async ({ editor, page }) => {
  editor.expectError(/503/);
  // The 503 answer stands for a site on which video search isn't set up; photos come from another
  // service, which is replaced below.
  await page.route('**/api/stock?*', (route) => route.fulfill({ status: 503, json: { error: 'setup' } }));
  const photo = { id: 'p', title: 'Quiet lake', width: 800, height: 600 };
  const found = { ...photo, url: 'https://live.staticflickr.com/p.jpg', thumbnail: '/demo/demo.jpg' };
  await page.route('https://api.openverse.org/**', (route) => route.fulfill({ json: { results: [found] } }));
  await editor.open('video');
  await page.locator('#vStockE').click();
  await expect(editor.toast()).toHaveText('This site has no free videos to search.');
  // Nobody pressed this tab: the dialog moves to Photos by itself when the videos aren't there.
  await expect(page.getByRole('tab', { name: 'Photos' })).toHaveAttribute('aria-selected', 'true');
  await expect(page.getByRole('button', { name: 'Add Quiet lake' })).toBeVisible();
  await page.getByRole('tab', { name: 'Videos' }).click();
  // Going back to the videos by hand must give the reason again, as the toast may be gone by then.
  await expect(page.locator('.lbempty')).toHaveText('This site has no free videos to search.');
  // What is made here is in another dialog.
  await page.getByRole('tab', { name: 'Music' }).click();
  await page.locator('.lbempty').getByRole('button', { name: 'Quick effects and free music' }).click();
  await expect(page.getByRole('button', { name: 'Play Lo-fi study' })).toBeVisible();
});
