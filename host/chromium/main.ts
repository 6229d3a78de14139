/** `npm run desktop`: the program from the source tree, in a window of the installed browser. */
import { createRequire } from 'node:module';
import { fileURLToPath } from 'node:url';
import { startProgram } from '../program';
import { ChromiumPlatform } from './platform';

const here = fileURLToPath(import.meta.url);
const require = createRequire(import.meta.url);
const { version } = require('../../package.json') as { version: string };
const args = process.argv.slice(2);
const command = [process.execPath, require.resolve('tsx/cli'), here];

const platform = new ChromiumPlatform(version, command, args);
const site = fileURLToPath(new URL('../../dist/site', import.meta.url));
if (await startProgram(platform, site, args)) await platform.closed();
process.exit(0);
