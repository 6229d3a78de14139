/** What lies over the page just now, for everybody who must keep quiet meanwhile. */

export const layers: {
  /** The open dialog's overlay. */
  dialog: HTMLElement | null;
  /** The busy overlay. */
  busy: HTMLElement | null;
  /** The window of the tool search. */
  search: HTMLElement | null;
} = { dialog: null, busy: null, search: null };

/** Whether something covers the editors (a dialog, a running job, the search), so that their shortcuts must not act. */
export function isCovered(): boolean {
  return layers.dialog !== null || layers.busy !== null || layers.search !== null;
}
