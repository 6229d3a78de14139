/** For tests that drive a page: measures a short, and stands in for everybody whom the maker asks. */
import type { StockItem } from '../../library';
import { repeatableRandom } from '../../shell';
import { estimateLoudness, layoutText, textFrame, VX, vOutSize } from '../../video/core';
import { type MixRole, mixRoles } from '../../video/finish';
import { textBoxes } from '../fit-texts';
import { shortsFormat } from './formats';
import type { ShortsList } from './list';
import { outside } from './outside';
import { previewFonts, shortsPreview } from './preview';
import { clipQueries } from './queries';
import { shortsTemplate } from './template';
import { voiceScript } from './voice-script';

const RATE = 24_000;

/**
 * Full scale is 0 and half of it about −6. The floor keeps silence at −120 instead of minus
 * infinity.
 */
const decibels = (peak: number) => 20 * Math.log10(Math.max(peak, 1e-6));

/** How loud everything is, in decibels. */
export async function mix() {
  // Each call renders the mix again with just these roles; `null` stands for all of them.
  const levelOf = async (roles: readonly MixRole[] | null) => estimateLoudness(await mixRoles(roles, RATE));
  const whole = await mixRoles(null, RATE);
  // A loop over the samples, because spreading a whole channel into `Math.max` could exceed the
  // limit on arguments.
  const peak = whole.flatMap((channel) => [
    channel.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0),
  ]);
  return {
    voice: await levelOf(['dia']),
    music: await levelOf(['mus']),
    effects: await levelOf(['sfx']),
    all: estimateLoudness(whole),
    peak: decibels(Math.max(...peak)),
    roles: Object.fromEntries(Object.entries(VX.mix?.t ?? {}).map(([track, { role }]) => [track, role])),
    items: VX.audio.map(({ voice, sfx, volume }) => ({
      kind: voice ? 'voice' : sfx ? 'sfx' : 'music',
      volume,
    })),
  };
}

/** When and where each text of a short is seen, in parts of the frame, its box included. */
export async function placedTexts(key: string, look: string, list: ShortsList) {
  // An unknown look falls back to the classic one, while an unknown format throws.
  const template = shortsTemplate(shortsFormat(key)!, look);
  // Has to be awaited before anything is measured, as a canvas uses a fallback font until the real
  // one is loaded.
  await previewFonts(shortsPreview(template, list));
  const { document } = shortsPreview(template, list);
  // One pixel is enough for a pen that only measures.
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  const [width, height] = textFrame(...vOutSize('1080', document.aspect), document);
  return [...textBoxes(document)].map(([item, box]) => {
    const { text, start, dur } = item;
    // Taken halfway through the text's time, away from its entrance. Letter height is divided by
    // the frame's width: 54 pixels of 1080 give 0.05.
    const { fs, xf } = layoutText(pen, width, height, item, dur / 2);
    return { ...box, text, start, end: start + dur, letters: (fs * xf.scale) / width };
  });
}

const TONE = 220;
const SECONDS_A_LETTER = 0.05;

/** A tone for each text, as long as it would take to say it. */
function tone(text: string): Float32Array {
  // Twenty letters last one second, which is 24,000 samples, so tests can work out row lengths
  // from the wording.
  const length = Math.round(text.length * SECONDS_A_LETTER * RATE);
  return Float32Array.from({ length }, (_, i) => 0.3 * Math.sin((2 * Math.PI * TONE * i) / RATE));
}

const RESULTS = 4;

/**
 * The id comes from the query and the position alone, so repeating a search gives the same
 * results. It is encoded in the address because queries contain spaces.
 */
function fakeResult(query: string, i: number): StockItem {
  const id = `${query}-${i}`;
  return {
    ...{
      id,
      src: 'Test',
      title: id,
      author: '',
      page: '',
      file: `https://media.test/${encodeURIComponent(id)}.png`,
    },
    ...{
      thumb: picture(id).toDataURL(),
      preview: '',
      w: 1080,
      h: 1920,
      dur: 12,
      kind0: '',
      genre: '',
      moods: [],
    },
    ...{ tags: query.toLowerCase().split(' '), bpm: 0, instr: '', desc: '', up: '', lic: '', credit: '' },
  };
}

/** A bright picture of its own for each result. */
function picture(id: string, width = 90, height = 160): HTMLCanvasElement {
  // The seed depends on the letters and their order: "ab" gives 9832 and "ba" 9862. A given id
  // thus keeps its colours, in the thumbnail as in the larger file.
  const random = repeatableRandom([...id].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7));
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const surface = canvas.getContext('2d')!;
  // Four bands, each a quarter of the height and as wide as the picture.
  for (let i = 0; i < 4; i++) {
    surface.fillStyle = `hsl(${360 * random()},60%,60%)`;
    surface.fillRect(0, (height * i) / 4, width, height / 4);
  }
  return canvas;
}

/**
 * The places are mixed on purpose of testing: a number as text, a real number, and an "x" that has
 * to be replaced by a usable rating.
 */
const RATING = {
  title: 'Rating breakfasts',
  cta: 'Fair scores? 👇',
  items: [
    { name: 'Pancakes', place: '9', search: 'pancakes' },
    { name: 'Cold toast', place: 'x', search: 'toast' },
    { name: 'Porridge', place: 5, search: 'oatmeal' },
  ],
};

/** From now on nobody outside is asked. */
export function mock(): void {
  // The functions are swapped on the shared `outside` object, so whoever calls through it gets
  // these; nothing here puts the old ones back.
  outside.loadVoice = async () => {};
  outside.speak = async (text) => ({ audio: tone(text), sampling_rate: RATE });
  outside.ai = async () => JSON.stringify(RATING);
  // Only videos are found; any other type of search comes back empty.
  outside.search = async (_, type, query) =>
    type === 'video' ? Array.from({ length: RESULTS }, (_, i) => fakeResult(query, i)) : [];
  outside.fetch = async ({ id }) => {
    // `toBlob` reports through a callback, hence the promise. 540 × 960 has the same shape as the
    // thumbnail.
    const blob = await new Promise<Blob | null>((resolve) => picture(id, 540, 960).toBlob(resolve));
    return new File([blob!], `${id}.png`, { type: 'image/png' });
  };
  Object.assign(globalThis, {
    __vvq(key: string, title: string, items: ShortsList['items']) {
      return items.map((_, i) => clipQueries(shortsFormat(key)!, { title, items }, i));
    },
    __vvs: (key: string, list: ShortsList) => voiceScript(shortsFormat(key)!, list),
  });
}
