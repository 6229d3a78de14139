/** Captions as a whole: added, read from files, written to files, removed. */
import { type CaptionLine, type CaptionStyleMode, parseSubs, toSRT } from '../../../../audio/dsp';
import { counted, pickFiles, readText, saveBlob, showToast, zipMany } from '../../../../shell';
import { brandCaptions } from '../../operations';
import { edit } from '../../project/undo';
import type { CaptionCue, TextItem, VideoDocument } from '../../types';
import { VX } from '../../vx';
import { captionItems } from './caption-items';

/** Shorter ones can't be read. */
const SHORTEST = 0.3;

/** In the order in which they are spoken. */
export function captions(): TextItem[] {
  return VX.texts.filter(({ cap }) => cap).sort((a, b) => a.start - b.start);
}

export const hasCaptions = () => VX.texts.some(({ cap }) => cap);

/** All captions lie on one lane, over the titles. */
export function captionLane({ texts }: Pick<VideoDocument, 'texts'> = VX): number {
  const first = texts.find(({ cap }) => cap);
  return first?.lane ?? Math.max(-1, ...texts.map(({ lane }) => lane)) + 1;
}

export function addLines(lines: readonly CaptionLine[], mode: CaptionStyleMode): void {
  edit(() => {
    const lane = captionLane();
    const made = captionItems(lines, mode, VX.aspect).map((item) => ({ ...item, lane }));
    brandCaptions(made);
    VX.texts.push(...made);
  });
}

/** Adds captions as one undo step, on the lane where captions lie. */
export function addCaptions(cues: readonly CaptionCue[]): void {
  const lines = cues.map(({ text, start, dur }) => ({
    text: text.trim(),
    start,
    dur: Math.max(SHORTEST, dur),
    words: [],
  }));
  addLines(lines, 'lines');
}

/** Adds captions and tells of them. Those from before lie under them now, which only a second language wants. */
export function addAndTell(add: () => void, told: string): void {
  const old = new Set(captions().map(({ id }) => id));
  add();
  if (old.size === 0) {
    showToast(told);
    return;
  }
  const added = VX.undo.at(-1)!;
  const removeOld = () => {
    // Unless the new ones were taken back, or another project was opened.
    if (!VX.undo.includes(added)) return;
    edit(() => {
      VX.texts = VX.texts.filter(({ id }) => !old.has(id));
    });
  };
  showToast(`${told.replace(/\.?$/, '.')} The old ones are still there.`, '', {
    label: 'Remove old ones',
    fn: removeOld,
  });
}

export async function importCaptions(): Promise<void> {
  const [file] = await pickFiles({ accept: '.srt,.vtt,.txt', multiple: false });
  if (!file) return;
  const cues = await file.arrayBuffer().then(
    (data) => parseSubs(readText(new Uint8Array(data))),
    () => [],
  );
  if (cues.length === 0) {
    showToast('No captions found in that file.', 'warn');
    return;
  }
  addAndTell(() => addCaptions(cues), `${counted(cues.length, 'caption')} added`);
}

/**
 * A file for each language that the captions are in, as players and video sites take them. WebVTT goes out under a name
 * that every phone opens.
 */
export function captionFiles(webVtt: boolean): { name: string; file: Blob }[] {
  const items = captions();
  const languages = [...new Set(items.map(({ lang2 }) => lang2))];
  return languages.map((language) => {
    const spoken = items.filter(({ lang2 }) => lang2 === language);
    const ending = language && languages.length > 1 ? `.${language}` : '';
    return {
      name: `Captions${ending}.${webVtt ? 'txt' : 'srt'}`,
      file: new Blob([toSRT(spoken, webVtt)], { type: 'text/plain' }),
    };
  });
}

/** Several files go together: browsers hold back all downloads of a press but the first. */
export async function exportCaptions(webVtt: boolean): Promise<void> {
  const files = captionFiles(webVtt);
  const [only] = files;
  if (files.length === 1 && only) await saveBlob(only.name, only.file);
  else await saveBlob('Captions.zip', await zipMany(files.map(({ name, file }) => ({ name, data: file }))));
}

export function removeCaptions(): void {
  edit(() => {
    VX.texts = VX.texts.filter(({ cap }) => !cap);
  });
}
