/** The packaged program. */
import { join } from 'node:path';
import { app } from 'electron';
import { startProgram } from '../program';
import { ElectronPlatform } from './platform';
import { packagedUpdater } from './updater';

const here = import.meta.dirname;

// Nobody may wait for this while the file is loaded: the runtime isn't ready before that is over.
startProgram(new ElectronPlatform(packagedUpdater(here)), join(here, 'site'), process.argv.slice(1)).catch(
  (error: unknown) => {
    console.error(error);
    app.exit(1);
  },
);
