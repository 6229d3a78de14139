/** Small stand-ins for the large models that the program fetches on first use. */
import type { Page } from '@playwright/test';

export { matchingModel } from './matching';
export {
  brightSubject,
  crossfading,
  darkFilling,
  doublePixels,
  evenObjects,
  greyFilling,
  largerPixels,
} from './pictures';
export { halvingDenoiser, sharingStems } from './sound';
export { speakerModels } from './speakers';
export { speechModel } from './speech';
export { translationModel } from './translation';
export { toneVoice, toneVoiceFile } from './voice';

/** Answers requests for a model's files, by the end of their address; all others below `address` are missing. */
export async function serveModel(page: Page, address: string, files: Record<string, Buffer>): Promise<void> {
  await page.context().route(
    (url) => url.href.startsWith(address) || url.pathname.startsWith(address),
    (route) => {
      const { pathname } = new URL(route.request().url());
      const name = Object.keys(files).find((file) => pathname.endsWith(`/${file}`));
      const headers = { 'Access-Control-Allow-Origin': '*' };
      return name ? route.fulfill({ body: files[name], headers }) : route.fulfill({ status: 404, headers });
    },
  );
}
