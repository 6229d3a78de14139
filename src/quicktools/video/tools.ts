/** The tools for one video, or for several that become one. */
export const QT_VIDEO_ACCEPT = 'video/*,.mov,.mkv,.avi,.mxf,.m4v,.webm,.mts,.m2ts,.3gp,.wmv,.flv';

/**
 * What the first dialog and the naming of the project need to know about a tool. An entry without
 * `multi` gets just the first of the files that are handed over.
 */
interface VideoToolEntry {
  title: string;
  /** Tells in the first dialog what the tool does. */
  sub: string;
  /** Takes several files. */
  multi?: true;
  /** What its projects are called after the file's name. */
  suffix?: string;
}

/**
 * `as const` keeps the exact keys, from which `VideoTool` is made, and `satisfies` still checks
 * each entry. With the suffix, a file called `trip` becomes the project `trip (reversed)`;
 * converting has none and keeps the plain name.
 */
export const QT_VIDEO_TOOLS = {
  vreverse: {
    title: 'Reverse a video',
    sub: 'Your video plays backwards from the last frame to the first. The sound can play backwards too.',
    suffix: 'reversed',
  },
  vcrop: {
    title: 'Crop a video',
    sub: 'Cut away the edges, or crop to a shape such as 9:16 for TikTok or 1:1 for Instagram.',
    suffix: 'cropped',
  },
  vrotate: {
    title: 'Rotate or flip a video',
    sub: 'Turn a sideways or upside-down video the right way up, or mirror it.',
    suffix: 'rotated',
  },
  vmerge: {
    title: 'Merge videos',
    sub: 'Join several videos into one, in the order you choose.',
    multi: true,
    suffix: 'merged',
  },
  vspeed: {
    title: 'Change video speed',
    sub: 'Speed your video up to 8× or slow it down, with the voice kept at its natural pitch.',
    suffix: 'new speed',
  },
  vmute: {
    title: 'Remove the sound from a video',
    sub: 'Saves your video without its audio track, so it plays completely silent.',
    suffix: 'no sound',
  },
  vcompress: {
    title: 'Compress a video',
    sub: 'Make a video small enough for Discord, email or a website, at the best quality that fits.',
    suffix: 'small',
  },
  vconvert: {
    title: 'Convert a video',
    sub: 'Turn MOV, MKV, WebM, AVI and other videos into MP4, WebM, GIF or MP3.',
  },
} as const satisfies Record<string, VideoToolEntry>;

/**
 * A new entry above widens this type, and `QT_VIDEO_DIALOGS` then doesn't compile until it has a
 * dialog for it.
 */
export type VideoTool = keyof typeof QT_VIDEO_TOOLS;

/**
 * Returns the wider type, so that `multi` and `suffix` can be read for every tool and are
 * undefined where an entry leaves them out.
 */
export const entryOf = (tool: VideoTool): VideoToolEntry => QT_VIDEO_TOOLS[tool];
