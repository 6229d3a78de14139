/** Newer versions: fetched silently, put in place on quit or at once. */
import type { Platform } from './platform';
import { PRODUCT } from './settings';

export function makeUpdateCheck(platform: Pick<Platform, 'updater' | 'ask'>) {
  const { updater } = platform;
  const ask: Platform['ask'] = (question) => platform.ask(question);
  let ready = false;
  const tell = (message: string) => ask({ title: PRODUCT, message, buttons: ['OK'] });

  const prepare = () => {
    if (ready) return;
    ready = true;
    updater.onReady(async (version) => {
      const answer = await ask({
        title: PRODUCT,
        message: `${PRODUCT} ${version} is ready`,
        detail: `Restart to use the new version. Otherwise it installs the next time you close ${PRODUCT}.`,
        buttons: ['Restart now', 'Later'],
      });
      if (answer === 0) updater.restart();
    });
  };

  /** A check that the user asked for tells how it went; a silent one only of an update that is ready. */
  return async (manual: boolean): Promise<void> => {
    if (!updater.installed) {
      if (manual) await tell('Updates only work in the installed app.');
      return;
    }
    try {
      prepare();
      const found = await updater.check();
      if (manual && !found) await tell(`You have the newest version of ${PRODUCT}.`);
    } catch {
      if (manual) await tell('Couldn’t check for updates. Check your internet connection.');
    }
  };
}
