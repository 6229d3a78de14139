/** What the image editor can do beyond its core. The order is that of the rows and links. */
import { installAiPictures } from './ai/install';
import { installBatch } from './batch/install';
import { installBrushes } from './brushes/install';
import { installCharts } from './charts/install';
import { installDesignHelp } from './design/install';
import { installDesignLibrary } from './library/install';
import { installLive } from './live/install';
import { installDesignMedia } from './media/install';
import { installMockups } from './mockups/install';
import { installMotion } from './motion/install';
import { installPaths } from './paths/install';
import { installPhotoTools } from './photo/install';
import { installPrint } from './print/install';
import { installRaw } from './raw/install';
import { installSync } from './sync/install';
import { installVersions } from './versions/install';
import { installWarp } from './warp/install';

/**
 * The calls run one after another, and an error in one keeps those below it from running. A new
 * feature needs its import and a call here, placed where its row should appear. The imports are
 * sorted by path but the calls are not: charts come first and batch last, so sorting these too
 * would move the rows.
 */
export function installImageFeatures(): void {
  installCharts();
  installPaths();
  installWarp();
  installMotion();
  installAiPictures();
  installDesignHelp();
  installDesignMedia();
  installDesignLibrary();
  installMockups();
  installSync();
  installVersions();
  installLive();
  installPhotoTools();
  installBrushes();
  installRaw();
  installPrint();
  installBatch();
}
