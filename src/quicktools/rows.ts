/** What the page knows of the quick tools before anybody has used one. */
import { arrive, openToolFromUrl, publish, takeFromAddress, toolRunners, type ViewKey } from '../shell';
import {
  chords,
  conversions,
  generators,
  karaoke,
  pictures,
  readText,
  sound,
  textOnPhoto,
  videos,
  visualizer,
} from './later';
import { addSendRows } from './send/rows';
import type { VideoTool } from './video';

/** A dialog belongs to the view that it lies over, and closes when another one shows. */
function over(view: ViewKey, open: () => Promise<unknown>): () => Promise<void> {
  // Calling `over` opens nothing yet: it only gives the function that a table entry keeps.
  return async () => {
    // The view has to be there first, or the dialog would open over the one that is being left.
    // When `arrive` rejects, `open` isn't called.
    await arrive(view);
    await open();
  };
}

/**
 * Taken from the type of `qtImageBatch` itself, so a table entry with arguments that it doesn't
 * accept fails to compile.
 */
type Batch = Parameters<ReturnType<typeof pictures.fn<'qtImageBatch'>>>;
/**
 * Binds the arguments, which `over` has no way to pass: `overImages('resize')` becomes a function
 * that arrives at the image view and then calls `qtImageBatch('resize')`.
 */
const overImages = (...batch: Batch) => over('image', () => pictures.fn('qtImageBatch')(...batch));

const overVideos = (tool: VideoTool) => over('video', () => videos.fn('qtVideoStart')(tool));

/** What starts each tool, by its id. It has nothing to do with files yet: a dialog asks for them. */
const QT_LINKS: Record<string, () => void | Promise<void>> = {
  vreverse: overVideos('vreverse'),
  vcrop: overVideos('vcrop'),
  vrotate: overVideos('vrotate'),
  vmerge: overVideos('vmerge'),
  vspeed: overVideos('vspeed'),
  vmute: overVideos('vmute'),
  vcompress: overVideos('vcompress'),
  vconvert: overVideos('vconvert'),
  imcompress: overImages('compress'),
  imconvert: overImages('convert'),
  resize: overImages('resize'),
  heic: overImages('convert', {
    to: 'jpg',
    title: 'HEIC to JPG',
    lead: 'Turn iPhone HEIC photos into JPG pictures that open everywhere. Many at once, and nothing is uploaded.',
  }),
  webppng: overImages('convert', {
    to: 'png',
    title: 'WebP to PNG',
    lead: 'Turn WebP pictures into PNG, keeping see-through backgrounds. Many at once, and nothing is uploaded.',
  }),
  webpjpg: overImages('convert', {
    to: 'jpg',
    title: 'WebP to JPG',
    lead: 'Turn WebP pictures into JPG photos that open in every app. Many at once, and nothing is uploaded.',
  }),
  pngjpg: overImages('convert', {
    to: 'jpg',
    title: 'PNG to JPG',
    lead: 'Turn PNG pictures into smaller JPG photos. See-through parts become white. Many at once.',
  }),
  watermark: over('image', pictures.fn('qtWatermark')),
  meme: over('image', pictures.fn('qtMeme')),
  ocr: over('image', readText.fn('qtOcr')),
  imtext: over('image', textOnPhoto.fn('qtTextOnPhoto')),
  karaoke: over('audio', karaoke.fn('qtKaraoke')),
  transcribe: over('audio', sound.fn('qtTranscribe')),
  voice: over('audio', sound.fn('qtVoiceChanger')),
  tone: over('audio', generators.fn('qtTone')),
  noise: over('audio', generators.fn('qtNoise')),
  visualizer: over('video', visualizer.fn('qtVisualizer')),
  chords: over('keys', chords.fn('qtChords')),
};

export function addQuickToolRows(): void {
  addSendRows();
  // `vcrop`, for example, becomes `{ id: 'vcrop', link: false, run }`. The wrapper drops whatever
  // a caller hands to `run`, so no tool gets arguments that it doesn't expect. Each `run` is
  // picked out here, once: an entry that is replaced in `QT_LINKS` later doesn't change its
  // runner.
  toolRunners.add(
    ...Object.entries(QT_LINKS).map(([id, run]) => ({ id, link: false as const, run: () => run() })),
  );
  // Comes before the handling that is already there. An id that starts with `cv-` is dealt with
  // here and `next` isn't called; another id, or none, is passed on with `target` as it came.
  openToolFromUrl.extend('conversions', (next) => (target) => {
    const id = target.get('tool');
    if (!id?.startsWith('cv-')) return next(target);
    takeFromAddress(target);
    void conversions.fn('qtConvLink')(id);
  });
  // Apart from those in `QT_LINKS`, these functions aren't wrapped in `over`: a script that calls
  // `qtMeme` here doesn't arrive at the image view first, while `QT_LINKS.meme` does.
  publish('__qt', {
    QT_LINKS,
    qtConvLink: conversions.fn('qtConvLink'),
    qtVideoStart: videos.fn('qtVideoStart'),
    qtCompressPlan: videos.fn('qtCompressPlan'),
    qtImageBatch: pictures.fn('qtImageBatch'),
    // Scripts keep their picture.
    qtPngQuant: ({ data, width, height }: ImageData, colours: number) =>
      pictures.fn('qtPngQuant')({ data: data.slice(), width, height }, colours),
    qtWatermark: pictures.fn('qtWatermark'),
    qtMeme: pictures.fn('qtMeme'),
    qtOcr: readText.fn('qtOcr'),
    qtTranscribe: sound.fn('qtTranscribe'),
    qtVoiceChanger: sound.fn('qtVoiceChanger'),
    qtVoiceRender: sound.fn('qtVoiceRender'),
    qtTone: generators.fn('qtTone'),
    qtNoise: generators.fn('qtNoise'),
    qtVisualizer: visualizer.fn('qtVisualizer'),
    qtSpectrum: visualizer.fn('qtSpectrum'),
    qtChords: chords.fn('qtChords'),
    qtChordList: chords.fn('qtChordList'),
    qtMidi: chords.fn('qtMidi'),
  });
}
