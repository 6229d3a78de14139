/** Renders the parts of an export, encodes them and saves the file. */
import {
  cleanFileName,
  Failure,
  failureCode,
  isCancel,
  isReadable,
  saveBlob,
  showFailure,
  showToast,
  withBusy,
  yieldToEventLoop,
  type ZipEntry,
  zipMany,
} from '../../../shell';
import { encodeAs } from '../encode/encode-as';
import { fitForFile, noteCopied } from '../process/fit-for-file';
import { resample } from '../process/speed';
import type { Channels, SampleRange } from '../types';
import { formatExtension } from './export-formats';
import { type AudioExportSource, makeRoom } from './export-operation';
import { applyExportFades, type ExportChoice, planExport, withChannels } from './export-plan';

export interface ExportForm {
  name: string;
  /** 0 keeps what the sound has. */
  rate: number;
  channels: number;
}

/** What was typed, as a file name without the ending that the format gives it. */
export function exportName(typed: string): string {
  return cleanFileName(typed).replace(/\.(mp3|wav|flac|m4a|m4r)$/i, '') || 'audio';
}

const TEXTS: Readonly<Record<string, string>> = {
  quota: 'The browser has no room for this file. Export a shorter part, or close other tabs and try again.',
};

/** Encoders say in a sentence what is wrong; other failures carry a code that means nothing to people. */
function exportProblem(error: unknown): string {
  const code = failureCode(error);
  return TEXTS[code] ?? (code.includes(' ') ? code : 'Export failed.');
}

/** Makes a file, and once more with room made for it if the browser had none. */
async function withRoom(encode: () => Promise<Blob>): Promise<Blob> {
  const attempt = async () => {
    const file = await encode();
    if (!(await isReadable(file))) throw new Failure('quota');
    return file;
  };
  try {
    return await attempt();
  } catch (error) {
    if (isCancel(error) || !(await makeRoom())) throw error;
    return attempt();
  }
}

export async function runExport(
  source: AudioExportSource & { ch: Channels },
  range: SampleRange,
  choice: ExportChoice,
  form: ExportForm,
): Promise<void> {
  const name = exportName(form.name);
  const { parts, capped } = planExport(source, range, choice);
  let files: ZipEntry[];
  let file: Blob;
  let quieter: string | null;
  try {
    [files, file, quieter] = await withBusy(
      `Exporting ${name}`,
      async (busy, signal) => {
        await yieldToEventLoop();
        const sounds: Channels[] = [];
        for (const { a, b } of parts) {
          let ch: Channels = source.ch.map((channel) => channel.subarray(a, b));
          if (form.channels) ch = await withChannels(ch, form.channels, signal);
          // In fewer of them, more than two channels add up to something louder.
          if (!form.channels || source.ch.length <= 2) noteCopied(ch, source.ch);
          sounds.push(ch);
        }
        // All parts alike, so that they still follow each other.
        const fitting = await fitForFile(sounds, choice.fmt, signal);
        const written: { name: string; data: Blob }[] = [];
        for (const [k, { suffix }] of parts.entries()) {
          signal.throwIfAborted();
          const rate = form.rate || source.sr;
          let ch = await resample(fitting.sounds[k]!, source.sr, rate, { signal });
          const fadeSeconds = capped && !choice.fout ? 1 : choice.flen;
          ch = await applyExportFades(ch, rate, choice.fin, choice.fout || capped, fadeSeconds);
          const title = choice.title && choice.title + suffix;
          const progress = (part: number) => busy.progress((k + part) / parts.length);
          const tags = { title, artist: choice.artist };
          const data = await withRoom(() => encodeAs(choice.fmt, ch, rate, tags, progress, signal));
          written.push({ name: `${name}${suffix}.${formatExtension(choice.fmt)}`, data });
        }
        const [only, ...more] = written;
        const whole = more.length === 0 && only ? only.data : await zipMany(written);
        return [written, whole, fitting.quieter] as const;
      },
      { cancellable: true },
    );
  } catch (error) {
    if (!isCancel(error)) showFailure(error, exportProblem(error));
    return;
  }
  if (!(await saveBlob(files.length === 1 ? files[0]!.name : `${name}.zip`, file))) return;
  const told = [
    capped && 'Ringtones can be up to 40 seconds, so the first 40 seconds were saved with a fade-out.',
    quieter && `Saved ${quieter}`,
  ].filter(Boolean);
  if (told.length > 0) showToast(told.join(' '));
  source.onSaved?.(!capped && range.a === 0 && range.b === source.ch[0]?.length);
}
