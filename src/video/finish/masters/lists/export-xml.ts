/** Packs the edit for other editors: its list, its media, titles as pictures, captions as text. */
import { toSRT } from '../../../../audio/dsp';
import { cleanMediaName, saveBlob, showToast, withBusy, type ZipEntry, zipMany } from '../../../../shell';
import {
  drawTexts,
  exportedDocument,
  prepareRender,
  type TextItem,
  VX,
  vDuration,
  vOutSize,
} from '../../../core';
import { type ListedMedia, type ListedTitle, MEDIA_FOLDER, timelineXml } from './xml';

/** By then a title has come in. */
const SHOWN_AFTER = 1;
/**
 * Characters of the title's text that go into its file name; a shape without text is called
 * "shape".
 */
const LONGEST_NAME = 24;

interface TitlePicture extends ListedMedia {
  file: File;
}

/**
 * Captions are kept out because they travel as text in captions.srt. A shape counts even without
 * words, but text of nothing but white space doesn't.
 */
const isTitle = ({ cap, shape, text }: TextItem) => !cap && (Boolean(shape) || text.trim() !== '');

/** See-through, as large as the sequence; none when it can't be drawn. */
async function titlePicture(item: TextItem, n: number): Promise<TitlePicture | null> {
  const [width, height] = vOutSize('1080');
  const canvas = new OffscreenCanvas(width, height);
  const surface = canvas.getContext('2d');
  if (!surface) return null;
  const name = `Title ${n} ${cleanMediaName(item.text.slice(0, LONGEST_NAME).trim() || 'shape')}`;
  try {
    // A shallow copy with this one text and no track settings, so that neither other titles nor a
    // switched-off track changes the picture. VX itself stays as it is.
    const alone = { ...VX, texts: [item], tracks: {} };
    // A title of 10 s is drawn 1 s after its start, one of 0.8 s at its middle, 0.4 s in, so the
    // moment lies within the title.
    drawTexts(surface, width, height, item.start + Math.min(item.dur / 2, SHOWN_AFTER), alone);
    const file = new File([await canvas.convertToBlob()], `${name}.png`, { type: 'image/png' });
    // The word before the number keeps this id apart from an imported file with the same number,
    // as both end up as file ids in one sequence.
    return { id: `title${item.id}`, kind: 'image', name, width, height, duration: 3600, hasAudio: false, file };
  } catch {
    // One title that fails is left out, and the rest of the timeline is still packed.
    return null;
  }
}

function readme(name: string, xmlName: string, hasCaptions: boolean, notes: readonly string[]): string {
  const captions = hasCaptions ? ' Captions are included as captions.srt.' : '';
  return [
    `Velmoran timeline: ${name}`,
    '',
    `Premiere Pro: File > Import, pick "${xmlName}".`,
    'DaVinci Resolve: File > Import > Timeline, pick the .xml.',
    'Final Cut Pro: use a FCP 7 XML converter, or import into Resolve first.',
    '',
    `When asked where the media is, point it to the "${MEDIA_FOLDER}" folder in this zip (unzip it first).`,
    `Cuts, tracks, speed changes, opacity, clip volume and markers are in the XML. Titles are included as see-through pictures on their own tracks. Colour grades and effects are not.${captions}`,
    ...(notes.length > 0 ? ['', 'Notes:', ...notes] : []),
    '',
  ].join('\n');
}

async function pack(): Promise<Blob> {
  const name = VX.pname || 'My video';
  const safe = cleanMediaName(name);
  // Awaited before the first title, because drawTexts is called without waiting for anything.
  await prepareRender(VX);
  const titles: ListedTitle[] = [];
  // Drawn one after the other. The number comes from the titles that succeeded, so a failed one
  // leaves no gap in the names.
  for (const item of VX.texts.filter(isTitle)) {
    const media = await titlePicture(item, titles.length + 1);
    if (media) titles.push({ item, media });
  }
  // This call also decides what each file is called. The zip entries below must use those same
  // names, or the paths in the XML lead nowhere.
  const { xml, files, notes } = timelineXml(exportedDocument(), name, titles);
  // A second language lies over the first.
  const captions = VX.texts.filter((text) => text.cap && !('lang2' in text)).sort((a, b) => a.start - b.start);
  const text = (path: string, content: string): ZipEntry => ({ name: path, data: new Blob([content]) });
  // The entries for captions and media are spread in, so without captions there is no empty
  // captions.srt. The cast is needed because listed media promise only a file's name, while here
  // its contents are packed.
  return zipMany([
    text(`${safe}.xml`, xml),
    text('README.txt', readme(name, `${safe}.xml`, captions.length > 0, notes)),
    ...(captions.length > 0 ? [text('captions.srt', toSRT(captions))] : []),
    ...[...files].map(([media, file]) => ({ name: `${MEDIA_FOLDER}/${file}`, data: media.file as File })),
  ]);
}

export async function vExportXML(): Promise<void> {
  if (vDuration() === 0) {
    showToast('Add a video first.');
    return;
  }
  // Declared outside so that saving happens after the try: only a failure while packing gets the
  // message about packing.
  let file: Blob;
  try {
    file = await withBusy('Packing the timeline', pack);
  } catch {
    showToast("Couldn't pack the timeline.", 'warn');
    return;
  }
  const name = `${cleanMediaName(VX.pname || 'My video')} (Premiere, Resolve).zip`;
  if (await saveBlob(name, file))
    showToast('Timeline saved. Unzip it, then import the .xml in Premiere or Resolve.');
}
