/** Whether the clip is kept in this browser. The room that keeps it tells. */

let backupFailed = false;

/** Whether the last backup failed: then only the user's own file keeps the clip. */
export function saveState(): boolean {
  return backupFailed;
}

export function noteBackup(kept: boolean): void {
  backupFailed = !kept;
}
