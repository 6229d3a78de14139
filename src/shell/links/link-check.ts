/** What a pasted link leads to: a file that can be downloaded, or the reason why it can't. */
import { CLOUD_KEYS, GOOGLE_APIS, isHostOf } from '../../base';

/**
 * Each side names the other's field as undefined, so both can be destructured and a check of
 * `error` is enough to know that `address` is there.
 */
export type LinkTarget = { address: string; error?: undefined } | { error: string; address?: undefined };

const OWN_VIDEOS =
  "YouTube doesn't let other sites download its videos. If it's your own video, download it in YouTube Studio (Content, then the three dots next to the video, then Download) and open that file here.";
const NO_DOWNLOADS =
  "That site doesn't let other sites download its videos. Save the video from the app or site first (your own videos can be downloaded there), then open the file here.";

const YOUTUBE = ['youtube.com', 'youtu.be'];
/**
 * Subdomains count as well: "vm.tiktok.com" is refused, but "notx.com" isn't, although it ends in
 * the same letters as "x.com".
 */
const CLOSED = [
  'tiktok.com',
  'instagram.com',
  'facebook.com',
  'fb.watch',
  'x.com',
  'twitter.com',
  'twitch.tv',
  'vimeo.com',
];
const GOOGLE = ['drive.google.com', 'docs.google.com'];

export const driveFile = (id: string) => `${GOOGLE_APIS}/drive/v3/files/${encodeURIComponent(id)}`;

function driveLink({ pathname, searchParams }: URL): LinkTarget {
  // The id stands in the path, as in `/file/d/1234567890ab/view`, or in the query, as in
  // `/open?id=1234567890ab`. An address with neither, such as `/drive/my-drive`, names no file.
  const id = /\/d\/([\w-]{10,})/.exec(pathname)?.[1] ?? searchParams.get('id');
  if (!id) return { error: "Couldn't find the file in that Google Drive link." };
  const key = CLOUD_KEYS.googleApiKey;
  if (!key) {
    return { error: "Google Drive links can't be opened yet. Download the file from Drive and open it here." };
  }
  return { address: `${driveFile(id)}?${new URLSearchParams({ alt: 'media', key })}` };
}

export function linkToDirect(text: string): LinkTarget {
  // `URL.parse` gives null for "song.mp3", which has no scheme, where `new URL` would throw. A
  // `file:` address does parse, so the protocol is checked as well.
  const address = URL.parse(text.trim());
  if (!address || !/^https?:$/.test(address.protocol)) return { error: "That doesn't look like a link." };
  const host = address.hostname.replace(/^www\./, '');
  if (isHostOf(host, YOUTUBE)) return { error: OWN_VIDEOS };
  if (isHostOf(host, CLOSED)) return { error: NO_DOWNLOADS };
  if (isHostOf(host, GOOGLE)) return driveLink(address);
  if (host === 'dropbox.com') {
    address.hostname = 'dl.dropboxusercontent.com';
    // These choose between the preview page and the file. Other parameters stay, since a link may
    // need them: `?rlkey=k&raw=1` becomes `?rlkey=k`.
    for (const shown of ['dl', 'raw']) address.searchParams.delete(shown);
  }
  return { address: address.href };
}
