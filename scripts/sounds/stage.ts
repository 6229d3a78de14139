/** The page on which the site's sounds are played; `make-sounds.ts` asks it for them. */
import { masterMusic } from '../../src/audio/dsp/kernels/master-music';
import { DRUM_SAMPLES } from '../../src/library/catalogue/drum-samples';
import { PHONE_TONES } from '../../src/library/catalogue/phone-tones';
import { contextOf, finish, renderMusic } from '../../src/library/made/studio';
import { masterBus } from '../../src/library/made/voices/parts';
import { CATALOGUE } from './catalogue';
import { DRUMS } from './drums';
import { type Played, slug } from './kit';
import { TRACKS } from './music';
import { TONES } from './tones';

type Source = Played | Parameters<typeof renderMusic>[0] | string;

export interface SoundFile {
  /** Under the site's folder of sounds, "drums/…", or of downloads. */
  path: string;
  /** What is said, where it isn't played. */
  text?: string;
  /** For the lists of the catalogue. */
  group?: string;
  name?: string;
}

const sources = new Map<string, Source>();
const files: SoundFile[] = [];

function add(file: SoundFile, source: Source): void {
  sources.set(file.path, source);
  files.push({ ...file, ...(typeof source === 'string' && { text: source }) });
}

/** A few digits that belong to the name, so that names may be alike. */
function digits(name: string): string {
  let sum = 7;
  for (const letter of name) sum = (sum * 31 + letter.codePointAt(0)!) % 65_536;
  return sum.toString(16).padStart(4, '0');
}

const drumSlug = (title: string) => slug(title.replaceAll('#', 's'));
for (const [title, source] of Object.entries(DRUMS)) {
  const { file } = DRUM_SAMPLES.find(({ file }) => file!.endsWith(`/${drumSlug(title)}.wav`))!;
  add({ path: file! }, source);
}
for (const [title, source] of Object.entries(TONES)) {
  const { file } = PHONE_TONES.find(({ file }) => file!.endsWith(`/${slug(title)}.mp3`))!;
  add({ path: file! }, source);
}
for (const [group, sounds] of Object.entries(CATALOGUE)) {
  for (const [name, source] of Object.entries(sounds)) {
    const title = slug(name).replace(/^-|-$/g, '');
    add({ path: `/sounds/lib/${slug(group)}/${title}-${digits(name)}.mp3`, group, name }, source);
  }
}
for (const [group, tracks] of Object.entries(TRACKS)) {
  for (const [name, source] of Object.entries(tracks)) {
    add({ path: `/sounds/music/velmoran-${slug(name)}.mp3`, group, name }, source);
  }
}

async function play(source: Exclude<Source, string>) {
  if ('base' in source || 'k' in source) return renderMusic(source);
  const [seconds, recipe] = source as Played;
  const context = contextOf(seconds + 0.1);
  const level = new GainNode(context, { gain: 0.85 });
  level.connect(masterBus(context));
  recipe(context, level);
  return finish(await context.startRendering(), 1000);
}

const stage = {
  files,
  /** Left and right in turns, as 32-bit numbers, in the text of their bytes. */
  async play(path: string): Promise<string> {
    const source = sources.get(path) as Exclude<Source, string>;
    const made = await play(source);
    // Whole pieces come out so already.
    const isShort = path.includes('/music/') && Array.isArray(source);
    const ch = isShort ? masterMusic(made.ch, made.sr) : made.ch;
    const mixed = new Float32Array(2 * ch[0]!.length);
    for (const [side, samples] of ch.entries()) for (const [i, x] of samples.entries()) mixed[2 * i + side] = x;
    const bytes = new Uint8Array(mixed.buffer);
    let text = '';
    for (let at = 0; at < bytes.length; at += 30_000)
      text += String.fromCharCode(...bytes.subarray(at, at + 30_000));
    return btoa(text);
  },
};
export type SoundStage = typeof stage;
Object.assign(window, { stage });
