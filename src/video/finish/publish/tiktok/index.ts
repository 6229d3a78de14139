/** Posting to TikTok. */
import '../publish.css';

export { ttApi } from './account';
export { vPostTikTok } from './dialog';
