/** Tells the user that the browser doesn't keep their work. */
import { isNoRoom } from '../base';
import { operation } from './operation';
import { go } from './router';
import { showToast } from './toast';

/** Opens the list of video projects, where room can be made. */
export const vProjects = operation<() => Promise<void>>('vProjects');

const PAUSE_MS = 300_000;
let lastNotice = Number.NEGATIVE_INFINITY;

/** Called for each failed write; speaks at most once in five minutes. */
export function showStorageProblem(error: unknown): void {
  if (Date.now() - lastNotice < PAUSE_MS) return;
  lastNotice = Date.now();
  const makeRoom = {
    label: 'Projects',
    fn: () => {
      go('video');
      void vProjects();
    },
  };
  showToast(
    isNoRoom(error)
      ? "Your browser's storage is full, so your latest changes can't be kept here. Delete projects you no longer need to make room."
      : "Your work can't be kept in this browser right now (private window or blocked storage). Export it to keep it.",
    'warn',
    vProjects.provided ? makeRoom : undefined,
  );
}
