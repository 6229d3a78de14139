/** Posting to TikTok. */
import '../publish.css';

export { TT, ttApi } from './account';
export { vPostTikTok } from './dialog';
