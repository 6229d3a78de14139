/*
 * Checks what has to work around the editors themselves: loading after the site has changed, a
 * replacement for canvas filters, sounds handed over by other apps, and the limits on foreign
 * scripts. Much of it happens inside the page through page.evaluate, which passes only
 * serialisable values in and out. Routes and expected errors are set up before the navigation that
 * needs them.
 */
import { readFileSync } from 'node:fs';
import { expect, media, test } from './kit';

test('a tab whose editor has left the site loads anew once, and the start page waits for the asked view', async ({
  editor,
  page,
}) => {
  editor.expectError(/404/);
  let loads = 0;
  page.on('request', (request) => {
    if (request.isNavigationRequest()) loads++;
  });
  await page.route(/\/app\.[0-9a-f]+\.js/, (route) => route.fulfill({ status: 404 }));
  await page.goto('/#video');
  await expect(page.locator('#view-home')).toBeHidden();
  await expect.poll(() => loads).toBe(2);
  // Reaching two loads isn't enough, since an endless loop passes through two as well. The pause
  // gives a third load time to show up.
  await page.waitForTimeout(1500);
  expect(loads).toBe(2);
});

test('browsers without canvas filters get them', async ({ editor, page }) => {
  await editor.open('home', '?cfshim');
  const [shim, webp, dot, far, plain] = await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = 60;
    const context = canvas.getContext('2d') as CanvasRenderingContext2D;
    const white = document.createElement('canvas');
    white.width = white.height = 10;
    const from = white.getContext('2d') as CanvasRenderingContext2D;
    from.fillStyle = '#888';
    from.fillRect(0, 0, 10, 10);
    // Reads one channel of one pixel in row 30, the middle of the drawn square; without a second
    // argument that is its opacity.
    const alpha = (x: number, channel = 3) => context.getImageData(x, 30, 1, 1).data[channel];
    context.save();
    context.filter = 'blur(6px) brightness(150%)';
    context.translate(25, 25);
    context.drawImage(white, 0, 0);
    context.restore();
    const scope = window as unknown as { __cfShim: boolean; __canWebp: boolean };
    return [scope.__cfShim, scope.__canWebp, alpha(30, 0), alpha(20), context.filter];
  });
  expect([shim, webp, plain]).toEqual([true, true, 'none']);
  // The square's grey is 136, and 150% of that is 204. Blurring makes the pixel partly transparent
  // but keeps its colour. The point at x = 20 lies five pixels outside the square, so only the
  // blur can reach it.
  expect(Math.abs(Number(dot) - 204)).toBeLessThan(6);
  expect(far).toBeGreaterThan(10);
});

test('a sound shared from another app opens in the audio editor', async ({ editor, page }) => {
  await editor.open();
  await page.evaluate(async () => {
    await navigator.serviceWorker.register('/sw.js');
    await navigator.serviceWorker.ready;
    // A page isn't controlled by a worker that has only just become active. Without this wait the
    // form could be sent to the server, past the worker.
    if (!navigator.serviceWorker.controller) {
      await new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve));
    }
  });
  // Bytes can't be handed to the page as a Buffer, so the file travels as base64 text and is
  // rebuilt there.
  const tone = readFileSync(media('My tone.wav', '-f lavfi -i sine=440:duration=1')).toString('base64');
  await page.evaluate((text) => {
    const form = document.createElement('form');
    Object.assign(form, { method: 'post', action: '/share-target', enctype: 'multipart/form-data' });
    form.innerHTML = '<input type="file" name="media">';
    const given = new DataTransfer();
    const data = Uint8Array.from(atob(text), (c) => c.charCodeAt(0));
    // A script can't build a file list directly; a DataTransfer supplies one that the input
    // accepts.
    given.items.add(new File([data], 'My tone.wav', { type: 'audio/wav' }));
    (form.firstChild as HTMLInputElement).files = given.files;
    document.body.append(form);
    form.submit();
  }, tone);
  await expect(page.locator('#fileName')).toHaveValue('My tone');
  await expect(page).toHaveURL(/\/#audio$/);
  // The shared file is only parked in this cache, and has to be gone once the editor has opened
  // it.
  expect(await page.evaluate(async () => (await (await caches.open('velmoran-share')).keys()).length)).toBe(0);
});

test('the page runs no scripts but its own and those of the sign-in windows', async ({ editor, page }) => {
  editor.expectError(/Content Security Policy/);
  // Every https request is answered with a script that notes its own address, so the list shows
  // which ones were allowed to run.
  await page.route(/^https:/, (route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'ran.push(document.currentScript.src)' }),
  );
  await editor.open();
  const ran = await page.evaluate(async () => {
    const scope = Object.assign(window, { ran: [] as string[] });
    const tried = (element: HTMLElement) =>
      new Promise((resolve) => {
        element.onload = resolve;
        // Assigning onerror here would replace the handler the picture gets from its attribute,
        // and the test could no longer tell whether the policy had blocked it.
        element.addEventListener('error', resolve);
        document.body.append(element);
      });
    await tried(Object.assign(document.createElement('script'), { src: 'https://elsewhere.example/a.js' }));
    await tried(Object.assign(document.createElement('script'), { src: 'https://apis.google.com/js/api.js' }));
    // An inline script fires no load event, so it isn't awaited; if allowed, it would run as soon
    // as it is appended.
    document.body.append(Object.assign(document.createElement('script'), { text: 'ran.push("inline")' }));
    const picture = document.createElement('img');
    picture.setAttribute('onerror', 'ran.push("handler")');
    picture.src = 'data:,';
    await tried(picture);
    return scope.ran;
  });
  expect(ran).toEqual(['https://apis.google.com/js/api.js']);
});
