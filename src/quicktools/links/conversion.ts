/** Links from the site's pages to "MOV to MP4" and the like: `cv-<from>-<to>`. */
import { openAudioExportDialog } from '../../audio/dsp';
import { openOrJoin } from '../../audio/editor';
import { arrive, later } from '../../shell';
import { askForFiles } from './ask-for-files';

const pictures = later(() => import('../pictures'));
const videos = later(() => import('../video'));

/**
 * Names that capitals alone would get wrong; `nameOf` turns the others into capitals, "mov" into
 * "MOV".
 */
const NAMES: Readonly<Record<string, string>> = { webp: 'WebP', webm: 'WebM', opus: 'Opus' };

const PICTURES = ['jpg', 'png', 'webp'] as const;
const VIDEOS = ['mp4', 'webm'] as const;
/** What the dialog begins with, in which sound is saved. */
const SOUNDS = { mp3: 'mp3-192', wav: 'wav-16', flac: 'flac-16', m4a: 'm4a-256' } as const;

/**
 * Sources that are videos. When sound is made from one, the text speaks of "its sound" instead of
 * the file itself.
 */
const FILMS = ['mp4', 'mov', 'webm', 'mkv', 'avi'];

const nameOf = (format: string) => NAMES[format] ?? format.toUpperCase();

/** Letters are read out, and these begin with a vowel then: "an MOV". */
const withArticle = (name: string) => `${/^[AEFHILMNORSX]/.test(name) ? 'an' : 'a'} ${name}`;

/**
 * The cast widens the list, because `includes` on a list of T wouldn't accept any string. A true
 * result narrows `text` for the calls in `qtConvLink`.
 */
const isOneOf = <T extends string>(known: readonly T[], text: string): text is T =>
  (known as readonly string[]).includes(text);

export interface ConversionTexts {
  title: string;
  lead: string;
}

export function pictureTexts(from: string, to: (typeof PICTURES)[number]): ConversionTexts {
  const [source, target] = [nameOf(from), nameOf(to)];
  // The space belongs to the optional sentence, so leaving it out leaves no double space.
  const white = to === 'jpg' ? ' See-through parts become white.' : '';
  return {
    title: `${source} to ${target}`,
    lead: `Turn ${source} pictures into ${target}.${white} Pick as many as you like; nothing is uploaded.`,
  };
}

export function videoTexts(from: string, to: (typeof VIDEOS)[number]): ConversionTexts {
  const [source, target] = [nameOf(from), nameOf(to)];
  const where = to === 'mp4' ? ' (H.264), which plays everywhere' : '';
  return {
    title: `${source} to ${target}`,
    lead: `Choose ${withArticle(source)} video. It is saved as ${target}${where}, and it stays on your device.`,
  };
}

export function soundTexts(from: string, to: keyof typeof SOUNDS): ConversionTexts {
  const [source, target] = [nameOf(from), nameOf(to)];
  const [what, saved] = FILMS.includes(from) ? ['video', 'Its sound'] : ['file', 'It'];
  return {
    title: `${source} to ${target}`,
    lead: `Choose ${withArticle(source)} ${what}. ${saved} is saved as ${target}. It stays on your device.`,
  };
}

async function convertPictures(from: string, to: (typeof PICTURES)[number]): Promise<void> {
  await arrive('image');
  // Asked before the dialog opens, so that its title and chosen format tell what will be made:
  // "HEIC to WebP" becomes "HEIC to PNG" in a browser that can't write WebP.
  if (to === 'webp' && !(await pictures.fn('writesWebp')())) {
    await pictures.fn('qtImageBatch')('convert', {
      to: 'png',
      title: `${nameOf(from)} to PNG`,
      lead: 'This browser can’t save WebP pictures yet, so they are saved as PNG. Open Velmoran in Chrome, Edge or Firefox to make WebP.',
    });
    return;
  }
  await pictures.fn('qtImageBatch')('convert', { to, ...pictureTexts(from, to) });
}

async function convertVideo(from: string, to: (typeof VIDEOS)[number]): Promise<void> {
  const { title, lead } = videoTexts(from, to);
  await videos.fn('qtVideoStart')('vconvert', { title, sub: lead, to });
}

async function convertSound(from: string, to: keyof typeof SOUNDS): Promise<void> {
  await arrive('audio');
  const { title, lead } = soundTexts(from, to);
  askForFiles({
    title,
    width: 420,
    body: lead,
    choose: 'Choose a file',
    async take(files) {
      // The export dialog opens only once the files are in the editor; a false answer ends the
      // conversion here.
      if (await openOrJoin(files)) await openAudioExportDialog(SOUNDS[to]);
    },
  });
}

/** Opens what a link asks for; false for a conversion that isn't known. */
export async function qtConvLink(id: string): Promise<boolean> {
  // "cv-mov-mp4" gives "mov" and "mp4". An id of another form gives null, and the empty list then
  // leaves both undefined.
  const [, from, to] = /^cv-([a-z0-9]+)-([a-z0-9]+)$/.exec(id) ?? [];
  if (!from || !to) return false;
  // The target alone picks the branch, and no target stands in two lists, so the order of the
  // tests doesn't matter. The source isn't checked against a list: it goes into the texts, and any
  // letters and digits pass.
  if (isOneOf(PICTURES, to)) await convertPictures(from, to);
  else if (isOneOf(VIDEOS, to)) await convertVideo(from, to);
  else if (isOneOf(Object.keys(SOUNDS) as (keyof typeof SOUNDS)[], to)) await convertSound(from, to);
  else return false;
  return true;
}
