/** Copies the text out of pictures. */
import './read-text.css';
import { html, nothing } from 'lit-html';
import {
  type DialogHandle,
  failureCode,
  namedFiles,
  openDialog,
  pickFiles,
  queryAll,
  saveBlob,
} from '../../shell';
import {
  copyButton,
  onlyPictures,
  onPastedPicture,
  QT_IMAGE_ACCEPT,
  qtChips,
  qtDropZone,
  qtRow,
} from '../frame';
import { loadPicture, thumbOf } from '../pictures';
import {
  cleanText,
  isOcrLanguage,
  languagesFor,
  OCR_LANGUAGES,
  type OcrLanguage,
  usualLanguage,
} from './languages';
import { ocrPrepareImage, ocrRecognize } from './recognise';

/** Plain text, not JSON: older releases keep it so. */
const SETTING = 'velmoran.ocr';
const THUMB_WIDTH = 320;

/**
 * The kept code is checked, since it may be absent or unknown. Then the browser's language
 * decides: "de-AT" gives "deu", and one that is not on offer, such as "it", gives "eng".
 */
function chosenLanguage(): OcrLanguage {
  try {
    const kept = localStorage.getItem(SETTING);
    if (isOcrLanguage(kept)) return kept;
  } catch {
    // Settings may be blocked.
  }
  return usualLanguage(navigator.language);
}

function keepLanguage(language: OcrLanguage): void {
  try {
    localStorage.setItem(SETTING, language);
  } catch {
    // It is asked for again the next time.
  }
}

export function qtOcr(): void {
  let language = chosenLanguage();
  let files: readonly File[] = [];
  // Set while a run is going on, and both lock and handle: a second run is refused as long as it
  // is there, and a change of language or closing aborts through it.
  let run: AbortController | null = null;
  /** What the newest run has read. */
  let found: { name: string; text: string }[] = [];
  let status = '';
  let part = 0;
  let thumb = '';
  let dialog: DialogHandle | null = null;

  // Undefined until there are pictures, and again after closing. The template never sets the value
  // of this box, so what the user edits in it survives each redraw.
  const box = () => (dialog ? queryAll<HTMLTextAreaElement>('#qtText', dialog.ov)[0] : undefined);
  const draw = () => dialog?.update();

  // Reads one picture and reports on the way. The signal is checked again after slow steps,
  // because by then a newer run may own the status and the thumbnail, which this one must not
  // overwrite.
  const readOne = async (file: File, i: number, signal: AbortSignal): Promise<string> => {
    signal.throwIfAborted();
    const before = files.length > 1 ? `Picture ${i + 1} of ${files.length}: ` : '';
    const tell = (fraction: number, text: string) => {
      // Share of the whole batch: the second of 4 pictures, half read, gives (1 + 0.5) / 4 =
      // 0.375.
      part = (i + fraction) / files.length;
      status = before + text;
      draw();
    };
    tell(0, 'Reading…');
    const picture = await loadPicture(file);
    signal.throwIfAborted();
    thumb = thumbOf(picture, THUMB_WIDTH);
    const image = await ocrPrepareImage(picture, signal);
    const { text, conf } = await ocrRecognize(
      image,
      languagesFor(language),
      (fraction, now) => !signal.aborted && tell(fraction, now ?? 'Reading…'),
      signal,
    );
    signal.throwIfAborted();
    const clean = cleanText(text);
    // An empty text still splits into one piece, so the count holds only when there is text; the
    // status below tests that first.
    const words = clean.split(/\s+/).length;
    const sure = conf > 0 ? ` · ${Math.round(conf)}% sure` : '';
    tell(1, clean ? `Done · ${words} word${words === 1 ? '' : 's'}${sure}` : 'No text found');
    return clean;
  };

  // One run over a set of pictures, which replaces the earlier set. A choice without any picture
  // returns before anything is changed, so the earlier result stays.
  const read = async (given: readonly File[]) => {
    if (run) return;
    const pictures = onlyPictures(given, 'Choose a picture (PNG, JPG, WebP, HEIC…).');
    if (pictures.length === 0) return;
    files = pictures;
    run = new AbortController();
    const { signal } = run;
    found = [];
    const broken: string[] = [];
    let problem = '';
    for (const [i, file] of files.entries()) {
      const { name } = file;
      try {
        found.push({ name, text: await readOne(file, i, signal) });
      } catch (error) {
        // Leaves all state alone: whoever aborted has already cleared the run or begun another,
        // and clearing it here would unlock that newer one.
        if (signal.aborted) return;
        // A picture that cannot be decoded is skipped. Any other failure ends the batch, but the
        // texts read before it are still shown.
        if (failureCode(error) === 'decode') {
          broken.push(name);
          continue;
        }
        const what = found.length > 0 ? `The reader stopped at “${name}”.` : 'The reader could not start.';
        problem = `${what} Check your connection and try again.`;
        break;
      }
    }
    if (broken.length > 0) {
      const damaged = broken.length > 1 ? 'as pictures. They' : 'as a picture. It';
      problem ||= `${namedFiles(broken)} could not be opened ${damaged} may be damaged. Try a PNG or JPG.`;
    }
    // What was read before stays until there is something else.
    if (found.length > 0) {
      const isEmpty = found.every(({ text }) => !text);
      const texts = found.map(({ name, text }) => (files.length > 1 ? `— ${name} —\n${text}` : text));
      // With several pictures each text gets its name as a heading. The headings alone would make
      // the box look filled, so it is emptied when no picture had text.
      box()!.value = isEmpty ? '' : texts.join('\n\n');
      if (isEmpty) problem ||= 'No text found. Try a sharper picture, or pick the language of the text.';
    }
    // A problem replaces the last "Done"; without one, the status of the last picture stays.
    status = problem || status;
    // Cleared before the redraw, because the buttons stay disabled while it is set.
    run = null;
    part = 1;
    draw();
  };

  // Another language aborts the run and clears it at once, so that the new reading is not refused.
  // The same language lets a run go on, since the lock turns the second call away; with no run
  // going on, it reads the pictures again.
  const choose = (code: OcrLanguage) => {
    // What was begun in another language is of no use.
    if (code !== language) {
      run?.abort();
      run = null;
    }
    language = code;
    keepLanguage(code);
    draw();
    if (files.length > 0) void read(files);
  };
  const copy = copyButton(() => box()!, draw);

  const stopPasting = onPastedPicture((picture) => void read([picture]), box);

  const result = () => html`
    <div class="qtread">
      <div class="qtstage">${thumb ? html`<img src=${thumb} alt="">` : nothing}</div>
      <div><p role="status">${status}</p>
        <div class="bar" role="progressbar" aria-valuenow=${Math.round(100 * part)}><i style="transform:translateX(${Math.round(100 * part) - 100}%)"></i></div></div>
    </div>
    <textarea id="qtText" class="qttext" spellcheck="false" aria-label="The text found in the picture" @input=${draw}></textarea>`;

  dialog = openDialog({
    title: 'Image to text',
    sub: 'Copy the text out of screenshots, photos of documents, scans and signs. It runs on your device, nothing is uploaded.',
    width: 620,
    takeFiles: (given) => void read(given),
    lasting: () => found.some(({ text }) => text) || Boolean(box()?.value.trim()),
    body: () => html`<div class="qt">
      ${qtRow('Language', qtChips('Language', OCR_LANGUAGES, language, choose))}
      ${
        files.length > 0
          ? result()
          : qtDropZone({
              label: 'Choose pictures',
              sub: 'or drop them here, or paste a screenshot (Ctrl+V).',
              accept: QT_IMAGE_ACCEPT,
              multiple: true,
              take: (given) => void read(given),
            })
      }</div>`,
    buttons: () => {
      // Counts as empty during a run too, so that the text of earlier pictures is not copied or
      // saved while new ones are read. Typing in the box redraws, which brings this up to date.
      const isEmpty = run !== null || !box()?.value.trim();
      return [
        {
          label: 'Another picture',
          cls: 'left',
          disabled: run !== null,
          onClick: async () => read(await pickFiles({ accept: QT_IMAGE_ACCEPT })),
        },
        { label: 'Close', onClick: (close) => close() },
        {
          label: 'Save .txt',
          disabled: isEmpty,
          onClick: () =>
            void saveBlob('Text from picture.txt', new Blob([box()!.value], { type: 'text/plain' })),
        },
        copy(isEmpty),
      ];
    },
    // An aborted run returns before it touches the box, which can no longer be found once the
    // handle is gone.
    onClose: () => {
      dialog = null;
      stopPasting();
      run?.abort();
    },
  });
}
