/** Works through many pictures, anew whenever something changes; the newest run wins. */
import { failureCode, isCancel } from '../../shell';
import { fileBaseName, fileExt } from '../frame';
import { isAnimated } from './animation';
import { type BatchMode, type BatchSettings, coloursAt, resizedTo } from './plan';
import {
  defaultPictureFormat,
  loadPicture,
  type PictureFormat,
  type RenderedPicture,
  renderPicture,
  thumbOf,
} from './render';

export interface BatchFile {
  readonly file: File;
  /** The address of a small picture. */
  thumb?: string;
  moves?: boolean;
  error?: string;
  result?: RenderedPicture & { name: string; kept: boolean };
}

const THUMB_WIDTH = 88;
/** Decoded pictures that are kept for the next change, in bytes. */
const MOST_KEPT = 512 * 1024 ** 2;
/** Typing and dragging come to rest before everything is made anew. */
const QUIET_MS = 350;

function errorText(error: unknown, file: File): string {
  if (failureCode(error) === 'webp') return 'This browser cannot save WebP. Choose JPG or PNG.';
  return /\.hei[cf]$/i.test(file.name)
    ? 'This HEIC photo could not be opened.'
    : 'This file could not be opened.';
}

/** Decoded pictures, as many as fit; those that were asked for longest ago go first. */
export class DecodedPictures {
  private readonly kept = new Map<File, HTMLCanvasElement>();

  async get(file: File): Promise<HTMLCanvasElement> {
    const picture = this.kept.get(file) ?? (await loadPicture(file));
    this.kept.delete(file);
    this.kept.set(file, picture);
    let bytes = 0;
    for (const [old, { width, height }] of [...this.kept].reverse()) {
      bytes += 4 * width * height;
      if (bytes > MOST_KEPT && old !== file) this.kept.delete(old);
    }
    return picture;
  }

  clear(): void {
    this.kept.clear();
  }
}

export class PictureBatch {
  readonly files: BatchFile[] = [];
  private readonly pictures = new DecodedPictures();
  private run: AbortController | null = null;
  /** The newest run, until it has ended. */
  private work = Promise.resolve();
  /** Runs while more changes may follow. */
  private quiet: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly mode: BatchMode,
    private readonly settings: BatchSettings,
    private readonly changed: () => void,
  ) {}

  /** The size of the first picture that could be read. */
  first: { width: number; height: number } | null = null;

  add(files: readonly File[]): void {
    this.files.push(...files.map((file) => ({ file })));
    this.goOn();
  }

  get waiting(): boolean {
    return this.files.some(({ error, result }) => !error && !result);
  }

  /** How much is made, of 1. */
  get share(): number {
    return this.files.filter(({ error, result }) => error || result).length / this.files.length;
  }

  get ready(): BatchFile[] {
    return this.files.filter(({ result }) => result);
  }

  /** Everything anew, since a setting has changed. `soon`: more changes will follow. What was made before counts no more. */
  start({ soon = false } = {}): void {
    this.run?.abort();
    this.rest();
    for (const entry of this.files) {
      entry.result = undefined;
      entry.error = undefined;
    }
    if (soon) {
      this.quiet = setTimeout(() => this.goOn(), QUIET_MS);
      this.changed();
    } else {
      this.goOn();
    }
  }

  /** Completes when everything is made as the settings say now. */
  async finish(): Promise<void> {
    if (this.quiet) this.goOn();
    let work: Promise<void>;
    do {
      work = this.work;
      await work;
    } while (work !== this.work);
  }

  private rest(): void {
    clearTimeout(this.quiet);
    this.quiet = undefined;
  }

  private goOn(): void {
    this.rest();
    this.work = this.makeAll();
  }

  private async makeAll(): Promise<void> {
    this.run?.abort();
    const { signal } = (this.run = new AbortController());
    this.changed();
    for (const entry of this.files) {
      if (entry.result || entry.error) continue;
      try {
        const picture = await this.pictures.get(entry.file);
        if (signal.aborted) return;
        entry.thumb ??= thumbOf(picture, THUMB_WIDTH);
        entry.moves ??= await isAnimated(entry.file);
        this.first ??= { width: picture.width, height: picture.height };
        const result = await this.make(entry, picture, signal);
        if (signal.aborted) return;
        entry.result = result;
      } catch (error) {
        if (signal.aborted || isCancel(error)) return;
        entry.error = errorText(error, entry.file);
      }
      this.changed();
    }
  }

  private async make({ file, moves }: BatchFile, picture: HTMLCanvasElement, signal: AbortSignal) {
    const { settings, mode } = this;
    const original = { blob: file, W: picture.width, H: picture.height, name: file.name, kept: true };
    if (mode === 'compress' && settings.fmt === 'keep' && moves) return original;
    const fmt: PictureFormat = settings.fmt === 'keep' ? defaultPictureFormat(file) : settings.fmt;
    const rendered = await renderPicture(picture, {
      fmt,
      q: settings.quality / 100,
      max: mode === 'resize' ? 0 : settings.max,
      quant: mode === 'compress' ? coloursAt(settings.quality) : 0,
      size: mode === 'resize' ? resizedTo(settings, picture) : undefined,
      signal,
    });
    const { W, H, blob } = rendered;
    const isSame = fileExt(file) === fmt && W === picture.width && H === picture.height;
    if (mode === 'compress' && isSame && blob.size >= file.size) return original;
    const size = mode === 'resize' ? ` ${W}x${H}` : '';
    return { ...rendered, name: `${fileBaseName(file)}${size}.${fmt}`, kept: false };
  }

  end(): void {
    this.rest();
    this.run?.abort();
    this.pictures.clear();
  }
}
