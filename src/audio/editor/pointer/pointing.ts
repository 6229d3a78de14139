/** What the pointer is doing on the waveform, for whoever draws or follows along. */

export type Drag =
  | {
      /** A fresh selection from the pressed sample on. */
      mode: 'new';
      anchor: number;
      x: number;
      y: number;
      /** It has left the spot, so this is no click. */
      moved: boolean;
      /** In the spectrogram: the pressed channel's lane, and where in it (0 top, 1 bottom). */
      lane?: { index: number; fraction: number };
    }
  | {
      /** One end of the selection follows the pointer. */
      mode: 'edge';
      fixed: number;
    };

export const pointing: {
  drag: Drag | null;
  /** Where the mouse is over the waveform, in CSS pixels; none for touch and when it has left. */
  hoverX: number | null;
  /** When the view was last moved by hand. */
  movedView: number;
} = { drag: null, hoverX: null, movedView: Number.NEGATIVE_INFINITY };

/** Whoever looks around while the clip plays isn't torn back to the playhead at once. */
const LOOK_AROUND_MS = 1000;

export function holdsView(): boolean {
  return pointing.drag !== null || performance.now() - pointing.movedView < LOOK_AROUND_MS;
}

export function movedView(): void {
  pointing.movedView = performance.now();
}
