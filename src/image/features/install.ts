/** What the image editor can do beyond its core. The order is that of the rows and links. */
import { installDesignLibrary } from './library/install';

export function installImageFeatures(): void {
  installDesignLibrary();
}
