/**
 * A picture that was made here, among files: its pixels are on a canvas already, so nobody writes them into a file only to
 * read them back. Whoever decodes it gets that canvas and may keep it.
 */
export class DrawnFile extends File {
  constructor(
    readonly canvas: HTMLCanvasElement,
    name: string,
  ) {
    super([], name, { type: 'image/png' });
  }
}
