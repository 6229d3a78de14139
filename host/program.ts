/** The desktop program: one window with the editor in it, also without a connection. */
import { join } from 'node:path';
import { answerRequests } from './answers';
import { makeChannels } from './channels';
import { HandOffs } from './handoff';
import { makeMenu } from './menu';
import type { Platform } from './platform';
import { HOST, ORIGIN, PRODUCT, SCHEME } from './settings';
import { ShippedSite, SiteCache } from './site-files';
import { makeUpdateCheck } from './updates';

/** A link that this start was given waits until the page can take its answer. */
const LINK_DELAY_MS = 1500;
const UPDATE_DELAY_MS = 8000;

const linkIn = (args: readonly string[]) => args.find((argument) => argument.startsWith(`${SCHEME}://`));

/** Starts the program; false when it runs already and has been brought forward instead. */
export async function startProgram(
  platform: Platform,
  shippedSite: string,
  args: readonly string[],
): Promise<boolean> {
  const handOffs = new HandOffs(platform);
  const receiveLink = (link: string) => handOffs.receive(link);
  // Automated tests play the browser's part of a sign-in through this.
  Object.assign(globalThis, { __wzDeepLink: receiveLink });
  platform.registerScheme(SCHEME);
  const first = await platform.takeInstanceLock((others) => {
    const link = linkIn(others);
    if (link) receiveLink(link);
    else platform.bringForward();
  });
  if (!first) return false;

  const checkUpdates = makeUpdateCheck(platform);
  const menu = makeMenu(platform.os, platform.version, {
    openEditor: () => platform.load(`${ORIGIN}/`),
    openPage: (path) => platform.openExternal(ORIGIN + path),
    checkUpdates: () => void checkUpdates(true),
    about: () =>
      void platform.ask({
        title: PRODUCT,
        message: `${PRODUCT} ${platform.version}`,
        detail: `Free video, photo, audio and music editor.\n${HOST}`,
        buttons: ['OK'],
      }),
  });
  const handle = answerRequests({
    saved: new SiteCache(join(platform.dataFolder, 'site-cache')),
    shipped: new ShippedSite(shippedSite),
    cookies: platform.cookies,
    fetch: (address, init) => platform.fetch(address, init),
  });
  const channels = makeChannels(handOffs, platform.version, (address) => platform.openExternal(address));
  await platform.start(handle, channels, menu);
  await platform.openWindow(`${ORIGIN}/`);

  const link = linkIn(args);
  if (link) setTimeout(() => receiveLink(link), LINK_DELAY_MS);
  setTimeout(() => void checkUpdates(false), UPDATE_DELAY_MS).unref();
  return true;
}
