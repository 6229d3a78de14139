/** How what people share becomes a draft. */
import { listen, query } from '../../base';
import { cubeText, lutChart, parseCubeLite } from './colour-table';
import { packDesign, typed } from './design-package';
import { editors, hasEditors, type SentItem } from './editors';
import type { Kind } from './kinds';
import {
  encodePreview,
  encodeSound,
  MOST_PICTURE,
  soundLength,
  THUMB_SIDE,
  toFit,
  toPng,
  toThumb,
  Unfit,
} from './media';

/** What is about to be shared. The second half is what people have typed. */
export interface ShareDraft {
  readonly kind: Kind;
  /** The suggested title. */
  readonly name: string;
  readonly file: File;
  /**
   * May be missing: a look made of settings alone has none when the video editor gives no frame.
   */
  readonly thumb?: Blob;
  readonly preview?: Blob;
  readonly dur?: number;
  readonly w?: number;
  readonly h?: number;
  /**
   * Tells what the file of a look holds: a table as .cube text, or colour settings as JSON.
   */
  readonly look?: 'cube' | 'grade';
  title?: string;
  desc?: string;
  tags?: string;
}

/**
 * Null means that there is nothing to share, as when no file was picked. What people should be
 * told about comes as an Unfit error with the words for it.
 */
export type Draft = Promise<ShareDraft | null>;

const TOO_LARGE = 'Pictures can be up to 8 MB.';

/**
 * Videos, and items that are missing, give null.
 */
export async function fromAsset(item: SentItem | null | undefined): Draft {
  if (item?.kind === 'audio') return { kind: 'sound', name: item.name, ...(await encodeSound(item)) };
  if (item?.kind !== 'image') return null;
  const blob = await toFit(item.blob);
  // The type is read from what toFit gave back, not from the item, so that the file's ending fits
  // its bytes.
  const type = blob.type || 'image/png';
  const file = new File([blob], `${item.name || 'picture'}.${type === 'image/webp' ? 'webp' : 'png'}`, {
    type,
  });
  if (file.size > MOST_PICTURE) throw new Unfit(TOO_LARGE);
  const { blob: thumb, w, h } = await toThumb(blob);
  return { kind: 'image', name: item.name, file, thumb, w, h };
}

/** Editors that have nothing to give say so themselves. */
export const made = async (from: string, what?: string): Draft =>
  fromAsset(await editors.__studio.ST_MAKE[from]?.(what ? { what } : undefined));

const jsonFile = (name: string, content: object) =>
  new File([JSON.stringify(content)], name, { type: 'application/json' });

const MOST_DESIGN = 40_000_000;

export async function designDraft(): Draft {
  const { drawnBitmaps, IM, IMB, imExportCanvas, imSaveNow, imSyncPage } = editors.__velmoranImage;
  // At the start screen the last one waits unseen.
  if (!IM.doc || query('#imEditor')?.hidden) throw new Unfit('Open or make a design first.');
  // Order matters: the page is synced and saved before the document is read and packed. A failed
  // save doesn't stop the sharing, because the package is made from what is in memory.
  imSyncPage?.();
  await imSaveNow().catch(() => {});
  const { doc } = IM;
  const files = [];
  for (const id of drawnBitmaps(doc)) {
    // A picture that the design names but IMB doesn't hold is left out of the package.
    const bitmap = IMB.get(id);
    // Photos from phones and drawings may have files that only some can open: these go as what they look like.
    if (bitmap) files.push({ id, blob: (await typed(await bitmap.file())) ?? (await toPng(bitmap.cv)) });
  }
  const file = new File([packDesign(doc, files)], 'design.velmoran', { type: 'application/x-velmoran-design' });
  // Measured on the finished package, so the header counts as well as the pictures.
  if (file.size > MOST_DESIGN) throw new Unfit('Designs can be up to 40 MB, with all their pictures.');
  // Shrinks the longer side to THUMB_SIDE and never enlarges: a side four times as long is drawn
  // at 0.25, a shorter one at 1.
  const small = await imExportCanvas(doc, Math.min(1, THUMB_SIDE / Math.max(doc.w, doc.h)));
  const { blob: thumb } = await toThumb(small);
  return { kind: 'design', name: doc.name || 'Design', file, thumb, w: doc.w, h: doc.h };
}

export async function lookDraft(): Draft {
  const { gradeActive, VX, vFind } = editors.__quillmar;
  const fx = VX.sel && ['v1', 'ovl'].includes(VX.sel.kind) ? vFind(VX.sel)?.fx : null;
  if (!fx) throw new Unfit('Select a clip in your video first.');
  // A clip may name a table that isn't in VX.luts; it then counts as having none, and its other
  // settings decide.
  const table = fx.lut ? VX.luts[fx.lut] : undefined;
  // The name of a table means nothing outside this video, so it stays out of the settings. When
  // there is a table, only the table is shared, without the other settings.
  const { lut: _lut, lutMix: _mix, ...grade } = fx;
  if (!table && !gradeActive({ ...grade, lut: null })) {
    throw new Unfit('This clip has no colour changes yet. Change its colour under Colour first.');
  }
  const file = table
    ? new File([cubeText(table.name, table)], 'look.cube', { type: 'text/plain' })
    : jsonFile('look.json', { fx: grade });
  const frame = await editors.__studio.ST_MAKE['video']?.({ what: 'frame' });
  // A frame of the video is preferred; failing that, a table is shown by its chart.
  const shown = frame && 'blob' in frame ? frame.blob : table && lutChart(table);
  const thumb = shown && (await toThumb(shown)).blob;
  return {
    kind: 'look',
    name: table?.name || 'Colour look',
    file,
    ...(thumb && { thumb }),
    look: table ? 'cube' : 'grade',
  };
}

const BEAT_BARS = 2;

export async function beatDraft(): Draft {
  const { BM, bmRender_offline } = editors.__quillmar;
  const { bpm, grid, mute, steps, swing } = structuredClone({ ...BM });
  // Any step that isn't 0 counts; a grid without rows, or with empty rows only, is refused.
  if (!Object.values(grid).some((row) => row.some(Boolean))) {
    throw new Unfit('Add some steps to your beat first.');
  }
  const file = jsonFile('beat.json', { bpm, swing, steps, grid, mute });
  const preview = await encodePreview(await bmRender_offline(BEAT_BARS), 128);
  // GENERIC in draft-words.ts knows names of this form, such as "Beat 90 BPM", and doesn't suggest
  // them as titles. Change both together; the same goes for "Song", "Design" and "Colour look".
  return { kind: 'beat', name: `Beat ${bpm} BPM`, file, preview };
}

export async function melodyDraft(): Draft {
  const { KS, ksRenderOffline } = editors.__keys;
  const { bars, bpm, key, len, scale } = KS;
  if (!KS.parts.some(({ notes }) => notes.length > 0)) throw new Unfit('Add some notes first.');
  // Picks the fields by name, so anything else that a part carries isn't shared.
  const parts = KS.parts.map(({ inst, mute, name, notes, vol }) => ({ name, inst, notes, mute, vol }));
  const file = jsonFile('song.json', { bpm, bars, key, scale, len, parts });
  const preview = await encodePreview(await ksRenderOffline(), 96);
  return { kind: 'melody', name: `Song ${bpm} BPM`, file, preview };
}

// ---------------------------------------------------------------- Files from this device

const ACCEPTED = 'image/png,image/jpeg,image/webp,image/gif,audio/*,.mp3,.wav,.ogg,.m4a,.flac,.cube';
const MOST_TABLE = 8_000_000;
const MOST_SOUND = 12_000_000;

/**
 * Settles on a choice or on closing the dialog. Browsers open the dialog only shortly after a
 * click or key press, so nothing slow should be awaited before this is called.
 */
function pickFile(): Promise<File | undefined> {
  return new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept: ACCEPTED });
    listen(input, 'change', () => resolve(input.files?.[0]));
    listen(input, 'cancel', () => resolve(undefined));
    input.click();
  });
}

async function tableDraft(file: File, name: string): Draft {
  if (file.size > MOST_TABLE) throw new Unfit('That LUT is bigger than 8 MB.');
  const text = await file.text();
  // The video editor's own reader is used where there is one; pages without editors use the small
  // one.
  const read = (hasEditors() && editors.__quillmar.parseCube) || parseCubeLite;
  let chart: HTMLCanvasElement;
  try {
    // Reading and drawing are tried together, so a table that parses but can't be drawn is refused
    // with the same words.
    chart = lutChart(read(text));
  } catch {
    throw new Unfit('That file couldn’t be read.');
  }
  const { blob: thumb } = await toThumb(chart);
  // Made anew as plain text, since browsers may give a .cube file no type.
  return { kind: 'look', name, file: new File([text], file.name, { type: 'text/plain' }), thumb, look: 'cube' };
}

async function pictureDraft(file: File, name: string): Draft {
  if (file.size > MOST_PICTURE) throw new Unfit(TOO_LARGE);
  // Making the thumbnail is also the test that the picture opens at all; the file itself is shared
  // unchanged.
  const {
    blob: thumb,
    w,
    h,
  } = await toThumb(file).catch(() => {
    throw new Unfit('That file couldn’t be read.');
  });
  return { kind: 'image', name, file, thumb, w, h };
}

async function soundDraft(file: File, name: string): Draft {
  if (file.size > MOST_SOUND) throw new Unfit('Sounds can be up to 12 MB. Save it as an MP3 first.');
  return { kind: 'sound', name, file, dur: await soundLength(file) };
}

export async function fileDraft(file: File): Draft {
  // Only the last ending goes: "take.2.mp3" becomes "take.2".
  const name = file.name.replace(/\.[^.]*$/, '');
  // The ending is asked first because the type of a .cube file can't be relied on. For sounds
  // either the type or the ending will do, as some systems give no type.
  if (/\.cube$/i.test(file.name)) return tableDraft(file, name);
  if (/^image\/(?:png|jpeg|webp|gif)$/.test(file.type)) return pictureDraft(file, name);
  if (file.type.startsWith('audio/') || /\.(?:mp3|wav|ogg|m4a|flac)$/i.test(file.name)) {
    return soundDraft(file, name);
  }
  throw new Unfit('Pick a picture, a sound or a .cube file.');
}

export async function pickedDraft(): Draft {
  const file = await pickFile();
  return file ? fileDraft(file) : null;
}
