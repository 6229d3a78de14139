/** The sung notes on the rows of a piano roll, to be dragged up and down. */
import { capturePointer, clamp, listen, THEME } from '../../../shell';
import { NOTE_NAMES, type NoteSegment } from '../../dsp';
import { fill, fitCanvas, SANS, type Surface, surfaceOf } from '../draw/surface';
import type { NoteSheet } from './sung-notes';

/** How near a press must be, in pixels. */
const BESIDE = 3;
/**
 * How far above or below a note's middle a press still counts. The bar reaches 7 pixels each way,
 * so this adds 3.
 */
const ABOVE = 10;
const BAR_HEIGHT = 14;
/**
 * The closest that zoom goes. A melody with fewer frames shows whole, as the span is also capped
 * at the frame count.
 */
const FEWEST_FRAMES = 100;
const NAME_HEIGHT = 9;

/**
 * The double remainder keeps the index within 0 to 11 below zero too: -1 gives 11. Note 60 gives
 * index 0 and octave 60 / 12 - 1 = 4.
 */
const nameOf = (note: number) => `${NOTE_NAMES[((note % 12) + 12) % 12]}${Math.floor(note / 12) - 1}`;

export class NoteCanvas {
  /** The frames that show. */
  private from = 0;
  /**
   * One past the last frame that shows.
   */
  private to: number;
  /**
   * The note with the pointer's height and the note's pitch when the press began. Each move counts
   * from there, so rounding does not add up.
   */
  private drag: { note: NoteSegment; y: number; t: number } | null = null;
  /** The one that the arrow keys move. */
  private chosen = -1;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly sheet: NoteSheet,
  ) {
    this.to = sheet.m.length;
    listen(canvas, 'pointerdown', (event) => this.press(event));
    listen(canvas, 'pointermove', (event) => this.move(event));
    for (const type of ['pointerup', 'pointercancel'] as const) {
      listen(canvas, type, () => {
        this.drag = null;
      });
    }
    listen(canvas, 'dblclick', (event) => {
      const note = this.noteAt(event);
      if (!note) return;
      sheet.putBack(note);
      this.draw();
    });
    listen(canvas, 'keydown', (event) => this.pressKey(event));
    for (const type of ['focus', 'blur'] as const) listen(canvas, type, () => this.draw());
    // Not passive, because zoom() calls preventDefault to keep the browser from zooming the page.
    canvas.addEventListener('wheel', (event) => this.zoom(event), { passive: false });
  }

  /**
   * The height of a semitone in CSS pixels, measured at each use so that a resized canvas needs no
   * bookkeeping.
   */
  private get row(): number {
    return this.canvas.clientHeight / (this.sheet.top - this.sheet.bottom);
  }

  /** In CSS pixels. */
  private x(frame: number): number {
    return ((frame - this.from) / (this.to - this.from)) * this.canvas.clientWidth;
  }

  /**
   * Gives the middle of a pitch's row. The top and bottom rows are therefore cut in half by the
   * edges, and NoteSheet.move stops one short of them.
   */
  private y(pitch: number): number {
    return (this.sheet.top - pitch) * this.row;
  }

  /**
   * Looks where the note is now (t), not where it was sung. Where two reach the same spot, the
   * first in the list wins.
   */
  private noteAt({ offsetX, offsetY }: MouseEvent): NoteSegment | undefined {
    return this.sheet.notes.find(
      ({ k0, k1, t }) =>
        offsetX >= this.x(k0) - BESIDE &&
        offsetX <= this.x(k1) + BESIDE &&
        Math.abs(offsetY - this.y(t)) < ABOVE,
    );
  }

  private press(event: PointerEvent): void {
    const note = this.noteAt(event);
    if (!note) return;
    capturePointer(this.canvas, event);
    this.chosen = this.sheet.notes.indexOf(note);
    this.drag = { note, y: event.offsetY, t: note.t };
  }

  private move(event: PointerEvent): void {
    if (!this.drag) {
      this.canvas.style.cursor = this.noteAt(event) ? 'ns-resize' : '';
      return;
    }
    const { note, y, t } = this.drag;
    // With rows of 20 pixels, 45 pixels up is 2.25 rows and moves the note 2 semitones. The sheet
    // keeps the result inside the rows.
    this.sheet.move(note, t + Math.round((y - event.offsetY) / this.row));
    this.draw();
  }

  /** Left and right choose a note, up and down move it, Delete puts it back. */
  private pressKey(event: KeyboardEvent): void {
    const { notes } = this.sheet;
    const aside = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    const up = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    // From -1, when nothing is chosen yet, either arrow leads to the first note.
    if (aside) this.chosen = clamp(this.chosen + aside, 0, notes.length - 1);
    const note = notes[this.chosen];
    // Until a note is chosen, up, down and Delete end here and keep what they do in the browser.
    if (!note) return;
    if (up) this.sheet.move(note, note.t + up);
    else if (event.key === 'Delete' || event.key === 'Backspace') this.sheet.putBack(note);
    else if (!aside) return;
    event.preventDefault();
    const span = this.to - this.from;
    // A note that is partly out of view is brought to the middle with the zoom unchanged. For
    // frames 500 to 540 and a span of 200, the view starts at (1040 - 200) / 2 = 420.
    if (note.k0 < this.from || note.k1 > this.to) {
      this.from = clamp(Math.round((note.k0 + note.k1 - span) / 2), 0, this.sheet.m.length - span);
      this.to = this.from + span;
    }
    this.canvas.ariaLabel = `Note ${this.chosen + 1} of ${notes.length}: ${nameOf(note.t)}, sung as ${nameOf(Math.round(note.c))}`;
    this.draw();
  }

  private zoom(event: WheelEvent): void {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    const count = this.sheet.m.length;
    const span = this.to - this.from;
    const wanted = Math.round(span * Math.exp(0.003 * event.deltaY));
    const next = Math.min(count, Math.max(FEWEST_FRAMES, wanted));
    const share = event.offsetX / this.canvas.clientWidth;
    // Keeps the frame under the pointer in place. Going from 1000 frames to 500 with the pointer
    // halfway, the start moves from 0 to 250, and frame 500 stays in the middle. The clamp holds
    // the view inside the melody.
    this.from = clamp(Math.round(this.from + share * (span - next)), 0, count - next);
    this.to = this.from + next;
    this.draw();
  }

  draw(): void {
    fitCanvas(this.canvas);
    const surface = surfaceOf(this.canvas);
    if (!surface) return;
    const { context, k } = surface;
    fill(surface, THEME.deep);
    context.save();
    // From here on coordinates are CSS pixels, as x() and y() give them; restore() below takes the
    // scale off again.
    context.scale(k, k);
    this.drawRows(surface);
    // The thick outline shows only while the canvas has the focus, which is why focus and blur
    // redraw.
    const chosen = document.activeElement === this.canvas ? this.chosen : -1;
    for (const [i, { k0, k1, c, t }] of this.sheet.notes.entries()) {
      // A note whose t equals its rounded sung pitch counts as unchanged and stays dim, even if it
      // was dragged away and back.
      context.fillStyle = t === Math.round(c) ? THEME.waveDim : THEME.sel;
      context.strokeStyle = t === Math.round(c) && i !== chosen ? THEME.line2 : THEME.selEdge;
      context.lineWidth = i === chosen ? 3 : 1;
      const left = this.x(k0);
      context.beginPath();
      // At least 3 pixels wide, so that short notes can still be seen when zoomed out.
      context.roundRect(left, this.y(t) - BAR_HEIGHT / 2, Math.max(3, this.x(k1) - left), BAR_HEIGHT, 4);
      context.fill();
      context.stroke();
    }
    this.drawMelody(surface, this.sheet.m, THEME.muted, 1);
    this.drawMelody(surface, this.sheet.target(), THEME.brass, 2);
    context.restore();
  }

  private drawRows({ context }: Surface): void {
    const { bottom, top } = this.sheet;
    const width = this.canvas.clientWidth;
    context.font = `10px ${SANS}`;
    context.textBaseline = 'middle';
    for (let note = bottom; note <= top; note++) {
      if (this.sheet.inKey(note)) {
        context.fillStyle = THEME.panel2;
        // One pixel less than the row leaves a gap between neighbours.
        context.fillRect(0, this.y(note) - this.row / 2, width, this.row - 1);
      }
      // In narrow rows the names would cover each other.
      const isNamed = this.row >= NAME_HEIGHT ? this.sheet.inKey(note) : note % 12 === 0 || note === bottom + 1;
      // In narrow rows that leaves the multiples of 12 and the lowest row that shows whole: for
      // rows 57 to 67, the names of 58 and 60.
      if (!isNamed) continue;
      context.fillStyle = THEME.faint;
      context.fillText(nameOf(note), 6, this.y(note));
    }
  }

  private drawMelody({ context }: Surface, pitches: Float64Array, colour: string, width: number): void {
    context.strokeStyle = colour;
    context.lineWidth = width;
    context.lineJoin = 'round';
    context.beginPath();
    let drawing = false;
    for (let frame = this.from; frame < this.to; frame++) {
      const pitch = pitches[frame]!;
      // Not a number means that nothing is sung here. The line is broken and starts anew with
      // moveTo, or it would run straight across the rest.
      if (Number.isNaN(pitch)) {
        drawing = false;
        continue;
      }
      if (drawing) context.lineTo(this.x(frame), this.y(pitch));
      else context.moveTo(this.x(frame), this.y(pitch));
      drawing = true;
    }
    context.stroke();
  }
}
