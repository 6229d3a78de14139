/** Asks which pauses are to go, and tells how much shorter the video gets while it is asked. */
import { html, nothing } from 'lit-html';
import {
  type Choice,
  counted,
  type DialogHandle,
  fieldRow,
  formatTime,
  openDialog,
  optionsHtml,
  showToast,
  withBusy,
  yieldToEventLoop,
} from '../../../../shell';
import { isClipHeard, isFilmSound, mediaOf } from '../../items';
import { vPause, vRefresh } from '../../operations';
import { vSaveSoon } from '../../project/autosave';
import { pushUndo, takeSnapshot, UNDO_ACTION } from '../../project/undo';
import type { MainClip } from '../../types';
import { VX } from '../../vx';
import { applyPauseCuts, canBeCut, type PausesFound } from './pauses';

const LENGTHS: readonly Choice[] = [
  [0.3, '0.3 s (snappy)'],
  [0.5, '0.5 s'],
  [0.75, '0.75 s'],
  [1, '1 s'],
  [1.5, '1.5 s'],
];
const SPACES: readonly Choice[] = [
  [0.05, 'Tight'],
  [0.12, 'Natural'],
  [0.25, 'Relaxed'],
];

function candidates(): MainClip[] {
  // A clip whose media is marked missing is left out, since its sound can't be read; ramped and
  // reversed clips fail `canBeCut`.
  return VX.v1.filter((clip) => isClipHeard(clip) && !mediaOf(clip)?.missing && canBeCut(clip));
}

/** Whoever has selected a narration expects that its pauses are meant. */
function aboutTracks(): string {
  const sound = VX.sel?.kind === 'audio' && VX.audio.find(({ id }) => id === VX.sel?.id);
  const isOwn = sound && !isFilmSound(sound);
  // The text starts with a space because it is hung onto the end of other sentences.
  return isOwn ? ' Only the sound of clips is read, not what lies on the sound tracks.' : '';
}

export function removePausesDialog(): void {
  const clips = candidates();
  const onlyClips = aboutTracks();
  if (clips.length === 0) {
    showToast(`Add a video with sound first.${onlyClips}`);
    return;
  }
  vPause();
  // Stays undefined when the selected clip isn't among the candidates, for instance a reversed
  // one; then all candidates are meant.
  const chosen = VX.sel?.kind === 'v1' ? clips.find(({ id }) => id === VX.sel?.id) : undefined;
  // Both numbers must occur in `LENGTHS` and `SPACES`, or the selects couldn't show the setting
  // that is in force.
  const settings = { min: 0.5, pad: 0.12, all: false };
  const meant = () => (chosen && !settings.all ? [chosen] : clips);
  let found: PausesFound | 'checking' | 'failed' = 'checking';
  let turn = 0;
  let dialog: DialogHandle | null = null;

  // Counts the pauses without cutting them. Each run takes a number, and its answer counts only if
  // no newer run has begun: change the length twice quickly, and the answer of run 2 is dropped
  // because run 3 is under way, whichever ends first. A failed reading becomes the value `failed`,
  // so the note can tell of it.
  const check = async () => {
    const mine = ++turn;
    found = 'checking';
    dialog?.update();
    const answer = await applyPauseCuts(meant(), settings.min, settings.pad, true).catch(
      () => 'failed' as const,
    );
    if (mine !== turn) return;
    found = answer;
    dialog?.update();
  };
  const change = (values: Partial<typeof settings>) => {
    Object.assign(settings, values);
    void check();
  };
  const select = (id: string, label: string, key: 'min' | 'pad', choices: readonly Choice[]) =>
    fieldRow(
      label,
      html`<select id=${id} @change=${(event: Event) =>
        change({
          [key]: Number((event.target as HTMLSelectElement).value),
        })}>${optionsHtml(choices, settings[key])}</select>`,
      id,
    );
  const note = () => {
    if (found === 'checking') return 'Checking…';
    if (found === 'failed') return "Couldn't read the sound.";
    if (found.count === 0) return `No pauses that long were found.${onlyClips}`;
    const shorter = `the video gets ${formatTime(found.total, 1)} shorter`;
    // The full stop is added only when another sentence follows.
    return `${counted(found.count, 'pause')} found · ${shorter}${onlyClips && `.${onlyClips}`}`;
  };

  dialog = openDialog({
    title: 'Remove pauses',
    width: 440,
    // Body and buttons are functions so that `update` can draw them afresh from `found`.
    body: () => html`
      ${select('rpMin', 'Cut pauses longer than', 'min', LENGTHS)}
      ${select('rpPad', 'Space to keep around words', 'pad', SPACES)}
      ${
        chosen && clips.length > 1
          ? html`<label class="check"><input type="checkbox" id="rpAll" .checked=${settings.all}
              @change=${(event: Event) => change({ all: (event.target as HTMLInputElement).checked })}>All clips on the main track, not just the selected one</label>`
          : nothing
      }
      <p id="rpInfo" class="hint" role="status">${note()}</p>`,
    // The button is disabled only once a count of 0 is known. While checking or after a failure it
    // can be pressed, and `removePauses` then finds out for itself.
    buttons: () => [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Remove pauses',
        id: 'rpGo',
        cls: 'primary',
        disabled: typeof found === 'object' && found.count === 0,
        onClick(close) {
          close();
          void removePauses(meant(), settings.min, settings.pad);
        },
      },
    ],
    onClose() {
      // Makes a check that is still running stale, so that it won't update a closed dialog.
      turn++;
    },
  });
  void check();
}

async function removePauses(clips: readonly MainClip[], minPause: number, pad: number): Promise<void> {
  try {
    const { count, total } = await withBusy('Removing pauses', async () => {
      await yieldToEventLoop();
      // `applyPauseCuts` takes no undo step of its own, so the state is kept before it runs and
      // pushed only if something was cut.
      const before = takeSnapshot();
      const removed = await applyPauseCuts(clips, minPause, pad);
      if (removed.count > 0) pushUndo(before);
      return removed;
    });
    if (count === 0) {
      showToast('No pauses to remove.');
      return;
    }
    // The selection may name clips that have just been cut up.
    VX.sel = null;
    VX.msel = [];
    vRefresh();
    vSaveSoon();
    showToast(`Removed ${counted(count, 'pause')} · ${formatTime(total, 1)} shorter`, '', UNDO_ACTION);
  } catch {
    showToast("Couldn't read the sound of this clip.", 'warn');
  }
}
