/** `npm run desktop`: the program in a window of its own, with the site as it is built now. */
import { buildIfChanged } from './build';

await buildIfChanged();
await import('../host/chromium/main');
