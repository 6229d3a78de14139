/** What is loaded when somebody first looks at a video with the eyes of an app. */
import '../publish.css';

export { vCheck } from './dialog';
export { safeZoneMenu, vSafeDraw } from './safe-zones';
