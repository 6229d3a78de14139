/** What lies over the page just now, for everybody who must keep quiet meanwhile. */

export const layers: {
  /** The open dialog's overlay. */
  dialog: HTMLElement | null;
  /** The busy overlay. */
  busy: HTMLElement | null;
} = { dialog: null, busy: null };

/** Whether a dialog or a running job covers the editors, so that their shortcuts must not act. */
export function isCovered(): boolean {
  return layers.dialog !== null || layers.busy !== null;
}
