/** What is put on the page, and the work on it that later rooms extend or start. */
import { operation } from '../../../shell';
import type { DesignLayer, PixelLayer } from '../types';

/** The picture in a file, upright, in its own size. Later rooms take the first frame of films. */
export const decodeToCanvas =
  operation<(file: Blob, drawingSide?: number) => Promise<HTMLCanvasElement>>('decodeToCanvas');

export interface PictureOptions {
  /** Fills the page with it. */
  readonly cover?: boolean;
  /** Adds a layer also when a photo frame is selected, which else takes the picture. */
  readonly noFrame?: boolean;
}

/** Adds a picture file as a layer in the middle of the page. */
export const imAddImageBlob =
  operation<(file: Blob, name?: string, options?: PictureOptions) => Promise<PixelLayer | undefined>>(
    'imAddImageBlob',
  );

/** Opens pictures and whatever else `designFiles` takes: as a design when none is open, else as layers. */
export const imOpenFiles = operation<(files: readonly File[]) => Promise<void>>('imOpenFiles');

/** Cuts the subject out by a mask, or blurs what lies behind it. */
export const imRemoveBg =
  operation<(layer: DesignLayer | undefined, mode?: 'mask' | 'blur') => Promise<void>>('imRemoveBg');

/** Lets the user choose a family, beside the button that shows the current one. */
export const openFontPicker =
  operation<(anchor: HTMLElement, current: string, pick: (family: string) => void) => void>('openFontPicker');

export interface TypeStyle {
  readonly weight: number;
  readonly italic: boolean;
}

/** The rules that put a family into a saved SVG file, with the font inside; empty when it can't be had. */
export const fontFaceCss =
  operation<(family: string, styles: readonly TypeStyle[], text: string) => Promise<string>>('fontFaceCss');
/** Asks for a design in words. Provided by the room that designs by itself. */
export const imDesignDialog = operation<(prompt?: string) => void>('imDesignDialog');
