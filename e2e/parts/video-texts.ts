/** Runs in an empty page: lays out what ready-made videos say, with real fonts, and looks whether it can be read. */
import { fitTexts, textBoxes } from '../../src/autovideo/fit-texts';
import { TP_ALL } from '../../src/autovideo/templates/catalogue';
import type { VideoTemplate } from '../../src/autovideo/templates/record';
import { voicedTexts } from '../../src/autovideo/text/build';
import { type TextToVideoRequest, VIDEO_FORMATS } from '../../src/autovideo/text/request';
import {
  emptyDocument,
  followFrame,
  normItem,
  type TextBox,
  type TextItem,
  type VideoDocument,
} from '../../src/video/core';

/**
 * Each text gets its place in the list as its id, so ids are unique within one document. A
 * template that names no aspect is laid out in 16:9.
 */
function documentOf({ texts, aspect = '16:9' }: VideoTemplate): VideoDocument {
  return { ...emptyDocument(), aspect, texts: texts.map((text, id) => normItem({ ...text, id }, 'text')) };
}

/**
 * The comparisons are strict, so boxes that merely share an edge do not meet.
 */
const meet = (a: TextBox, b: TextBox) =>
  a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;

/** Texts that leave the frame, and those that lie on each other at the same time. */
export function textFaults(document: VideoDocument): string[] {
  const boxes = [...textBoxes(document)];
  // The thousandth of a second forgives rounding where one text follows another. A text from 1 to
  // 3 and one that starts at 3 are not together, since 3 < 2.999 is false.
  const isTogether = (a: TextItem, b: TextItem) =>
    a.start < b.start + b.dur - 0.001 && b.start < a.start + a.dur - 0.001;
  return boxes.flatMap(([text, box], i) => {
    // Boxes are measured in fractions of the frame, so 0 and 1 are its edges on both axes.
    const isOut = Math.min(box.left, box.top) < 0 || Math.max(box.right, box.bottom) > 1;
    // Looking only at later entries reports each pair once and never compares a text with itself.
    const under = boxes.slice(i + 1).filter(([other, its]) => isTogether(text, other) && meet(box, its));
    return [
      ...(isOut ? [`"${text.text}" leaves the frame`] : []),
      ...under.map(([other]) => `"${text.text}" lies on "${other.text}"`),
    ];
  });
}

export async function faultsOfTemplates(): Promise<string[]> {
  // Text measured before its font has loaded would get the widths of a fallback font.
  await document.fonts.ready;
  const faults: string[] = [];
  for (const template of TP_ALL()) {
    const made = documentOf(template);
    // The result is read from the same document that was handed in, so this must be awaited before
    // the faults are looked for.
    await fitTexts(made);
    faults.push(...textFaults(made).map((fault) => `${template.id}: ${fault}`));
  }
  return faults;
}

/** What must be found, or the test above says nothing. */
export async function faultsOfSpoilt(): Promise<string[]> {
  const text = { start: 0, dur: 2, style: 'box', size: 'm', font: 'g:Montserrat' } as const;
  // Two faults are planted: "Below" (0 to 2) and "Above" (1 to 3) share a place for one second,
  // and "Outside" is pushed sideways by 0.45. "Later" starts at 3, just as "Above" ends, so it
  // must not be reported although it has the same place.
  const made = documentOf({
    id: 'spoilt',
    name: 'Spoilt',
    aspect: '9:16',
    slots: [],
    texts: [
      { ...text, text: 'Below', pos: 'top' },
      { ...text, text: 'Above', pos: 'top', start: 1 },
      { ...text, text: 'Outside', xf: { x: 0.45, y: 0, scale: 1, rot: 0, opacity: 1 } },
      { ...text, text: 'Later', pos: 'top', start: 3 },
    ],
  });
  await fitTexts(made);
  return textFaults(made);
}

/** Titles of a word, of 45 letters and of the longest, over the captions of a voice, in every format. */
export async function faultsOfVoicedTexts(): Promise<string[]> {
  // The last two are both 60 characters long: one offers no space to break at, the other many.
  const titles = [
    'Tea',
    'How people have grown tea high in the mountains',
    'W'.repeat(60),
    'Seven words '.repeat(5),
  ];
  const said = { text: 'Nobody knows for certain where the first tea was grown', start: 0.2, dur: 2 };
  const scene = { say: said.text, show: '', picture: '', text: '', i: 0, t0: 0.2, sd: 3, parts: [] };
  const faults: string[] = [];
  for (const [aspect] of VIDEO_FORMATS) {
    for (const title of titles) {
      // Only these two fields are filled in and the cast hides the rest, so code that comes to
      // read another field of the request finds undefined here.
      const request = { aspect, title: true } as TextToVideoRequest;
      const made = { ...emptyDocument(), aspect: request.aspect };
      made.texts = voicedTexts([said], title, [scene], request);
      await fitTexts(made);
      faults.push(...textFaults(made).map((fault) => `${aspect}: ${fault}`));
    }
  }
  return faults;
}

/** A ranking that was made upright, in every other frame and back in its own. */
export async function faultsOfReshaped(): Promise<string[]> {
  const row = { start: 0, dur: 9, style: 'outline', size: 'm', font: 'g:Montserrat', pos: 'top' } as const;
  const rows = ['Cookies', 'Nachos', 'Chocolate', 'Pretzels', 'Popcorn'].map((text, i) => {
    // The rows stand at 0.14, 0.195, 0.25, 0.305 and 0.36. All of them last the same nine seconds,
    // so any overlap in height counts as a fault.
    const xf = { x: 0, y: 0.14 + 0.055 * i, scale: 1, rot: 0, opacity: 1 };
    return { ...row, text: `${i + 1}. ${text}`, align: 'left' as const, xf };
  });
  const title = { ...row, text: 'Top five snacks of all time', style: 'box' } as const;
  const made = documentOf({ id: 'top', name: 'Top', aspect: '9:16', slots: [], texts: [title, ...rows] });
  await fitTexts(made);
  // Taken after fitting, so the comparison at the end sees only what the changes of frame did.
  const before = JSON.stringify(made.texts);
  const faults = textFaults(made);
  for (const aspect of ['16:9', '1:1', '4:5', '9:16'] as const) {
    // The order matters: followFrame is called while the document still has its old aspect, and
    // the function it returns runs once the new one is set.
    const follow = followFrame(made);
    made.aspect = aspect;
    follow();
    faults.push(...textFaults(made).map((fault) => `${aspect}: ${fault}`));
  }
  return JSON.stringify(made.texts) === before ? faults : [...faults, 'It is another one now'];
}
