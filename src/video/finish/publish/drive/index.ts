/** Google Drive, for those who keep their projects there. */
import '../publish.css';

export { showDriveBadge } from './badge';
export { gdAuth } from './connection';
export { vCloud } from './dialog';
export { gdOpen } from './open';
export { gdList, gdSync, syncSoon } from './sync';
