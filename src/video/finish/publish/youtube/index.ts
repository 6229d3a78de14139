/** Posting to YouTube. */
import '../publish.css';

export { YT_TOKEN, ytAuth, ytUpload } from './account';
export { vPostYouTube } from './post';
