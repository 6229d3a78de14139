/** `npm run pack`: what the packaged desktop program needs, in a folder that Electron can start. */
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import { packProgram } from '../host/electron/pack';
import { buildIfChanged } from './build';

const { version } = createRequire(import.meta.url)('../package.json') as { version: string };

await buildIfChanged();
await packProgram({ site: resolve('dist/site'), version }, resolve('dist/desktop'));
console.log('The program is in "dist/desktop". Electron starts that folder: npx electron dist/desktop');
