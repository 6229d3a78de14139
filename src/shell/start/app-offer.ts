/** The browser's offer to install the program, kept for the button at the foot of the start page. */
import { listen, query } from '../../base';
import { showToast } from '../toast';

/** Known to Chromium-based browsers only. */
interface InstallOffer extends Event {
  prompt(): Promise<unknown>;
  readonly userChoice: Promise<unknown>;
}

export function installAppOffer(): void {
  const button = query<HTMLButtonElement>('#installBtn');
  if (!button) return;
  let offer: InstallOffer | null = null;
  const keep = (given: InstallOffer | null) => {
    offer = given;
    button.hidden = !given;
  };
  listen(window, 'beforeinstallprompt', (event) => {
    event.preventDefault();
    keep(event as InstallOffer);
  });
  listen(window, 'appinstalled', () => {
    keep(null);
    showToast('Velmoran is installed. Open it like any other app.');
  });
  listen(button, 'click', async () => {
    if (!offer) return;
    try {
      await offer.prompt();
      await offer.userChoice;
    } catch {
      // An offer can be used only once, whatever became of it.
    }
    keep(null);
  });
}
