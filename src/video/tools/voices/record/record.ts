/** Recording: the countdown, the running time, and what was recorded into the project. */
import { html, nothing } from 'lit-html';
import {
  askBeforeClosing,
  confirmDialog,
  formatTime,
  listen,
  openDialog,
  queryAll,
  saveBlob,
  showToast,
  waitMs,
  withBusy,
} from '../../../../shell';
import { edit, fitPreview, importMedia, type MediaRecord, UNDO_ACTION, VX } from '../../../core';
import { withIndex } from './indexed';
import { placeRecording } from './place';
import type { RecordSettings } from './settings';
import { type Captured, capture } from './streams';
import { beginTake, type Take } from './take';

const COUNT_MS = 800;
const TICK_MS = 250;
const SHOW_AFTER_MS = 300;
/** A shorter one was a slip. */
const SHORTEST_MS = 600;

export async function recordScreenCamera(settings: RecordSettings): Promise<void> {
  const captured = await capture(settings);
  if (!captured) return;
  let takes: Take[] = [];
  try {
    takes = await record(captured);
  } catch {
    showToast('This browser cannot record.', 'warn');
  } finally {
    // `record` ends the streams itself in the normal course; this covers a failure before that, so
    // `end` has to bear a second call.
    captured.end();
  }
  if (takes.length > 0) await addRecording(takes, settings);
}

/** Completes when the recording has ended; with nothing when it was cancelled or too short. */
async function record({ sources, needed, end }: Captured): Promise<Take[]> {
  const shown = { count: '3', recording: false };
  let takes: Take[] = [];
  // `wanted` turns false on Cancel alone. `finished` is set whenever the dialog closes, be it by
  // Stop, Cancel, an ended track or a take that ended by itself, and both loops below watch it.
  let wanted = true;
  let finished = false;
  const camera = sources.find(({ name }) => name === 'Camera');

  const dialog = openDialog({
    title: 'Recording',
    width: 380,
    // Escape, which people press in what they show, would end it.
    lasting: true,
    body: () => html`<div class="vorec">
      <output id="rcCount" class=${shown.recording ? 'rec' : ''}>${shown.count}</output>
      ${camera ? html`<video class="rccam" autoplay muted playsinline .muted=${true} .srcObject=${camera.stream}></video>` : nothing}
      <p class="muted" role="status">${
        shown.recording ? 'Recording… press Stop when you are done.' : 'Recording starts in a moment.'
      }</p></div>`,
    buttons: [
      {
        label: 'Cancel',
        onClick(close) {
          wanted = false;
          close();
        },
      },
      { label: 'Stop and add', id: 'rcStop', cls: 'primary', onClick: (close) => close() },
    ],
    onClose() {
      finished = true;
    },
  });
  queryAll('#rcStop', dialog.ov)[0]?.focus();
  const stay = askBeforeClosing();
  // The browser's own button ends the sharing, and a device may be unplugged.
  const unlisten = needed.map((track) => listen(track, 'ended', () => dialog.close()));

  for (const count of ['3', '2', '1']) {
    shown.count = count;
    dialog.update();
    // Closing the dialog cuts the wait short, so Cancel takes effect at once instead of at the end
    // of a count.
    await Promise.race([waitMs(COUNT_MS), dialog.closed]);
    if (finished) break;
  }
  const began = performance.now();
  try {
    if (!finished) {
      takes = sources.map(beginTake);
      // One take that ends by itself closes the dialog and thereby stops the others.
      for (const take of takes) void take.ended.then(() => dialog.close());
      shown.recording = true;
    }
    while (!finished) {
      shown.count = formatTime((performance.now() - began) / 1000, 0);
      dialog.update();
      await Promise.race([waitMs(TICK_MS), dialog.closed]);
    }
  } finally {
    // Also runs when `beginTake` throws, so that the guard against closing the page is lifted and
    // no dialog is left open.
    stay();
    for (const stop of unlisten) stop();
    dialog.close();
  }
  const length = performance.now() - began;
  // The takes are told to stop while their streams are still open; then the streams are ended. The
  // wait below keeps a take from being read or abandoned before it has ended.
  for (const take of takes) take.stop();
  end();
  await withBusy('Ending the recording', () => Promise.all(takes.map(({ ended }) => ended)), {
    after: SHOW_AFTER_MS,
  });
  // A dialog closed during the countdown ends up below as well: no take was begun and the length
  // is near 0 ms.
  if (wanted && length >= SHORTEST_MS) return takes;
  await Promise.all(takes.map((take) => take.abandon()));
  return [];
}

const RECORDED = /^(Screen|Camera) recording/;

/** What was recorded can't be had again, so it isn't lost with the attempt to add it. */
async function offerFiles(title: string, files: readonly File[]): Promise<void> {
  const isWanted = await confirmDialog(title, 'Save it as a file, so that nothing of it is lost.', 'Save');
  if (isWanted) for (const file of files) await saveBlob(file.name, file);
}

interface Added {
  media: MediaRecord;
  /** When it began, in milliseconds. */
  began: number;
}

/** Each recording by itself: one that holds nothing, or can't be read, doesn't keep the other out. */
async function readTakes(takes: readonly Take[], files: File[]): Promise<Added[]> {
  const recorded = [...VX.media.values()].filter(({ name }) => RECORDED.test(name));
  // With two takes each time, four earlier files give 4 / 2 + 1 = 3, so screen and camera share
  // the number 3.
  const number = Math.floor(recorded.length / takes.length + 1);
  const added: Added[] = [];
  await withBusy('Adding the recording', async ({ progress }) => {
    for (const [i, take] of takes.entries()) {
      const name = `${take.source.name} recording ${number}`;
      // Whatever `file` holds when a step fails goes to `files`. An empty one means that the take
      // gave nothing; after `take.file` it has the recording, which `addRecording` can still offer
      // for saving.
      let file = new File([], name);
      try {
        const written = await take.file(name);
        file = written;
        file = await withIndex(written, (fraction) => progress((i + fraction) / takes.length));
        // `withIndex` hands back the very same file when it couldn't make a copy. Only a new copy
        // makes the take's own data dispensable.
        if (file !== written) await take.abandon();
        added.push({ media: await importMedia(file), began: await take.began });
      } catch {
        files.push(file);
      }
    }
  });
  return added;
}

async function addRecording(takes: readonly Take[], settings: RecordSettings): Promise<void> {
  const lost: File[] = [];
  // Takes that failed are left out, so if the first one is lost, the second moves up and goes on
  // the main track.
  const [main, second] = await readTakes(takes, lost);
  const full = lost.filter(({ size }) => size > 0);
  const named = lost.map(({ name }) => `“${name.replace(/\.\w+$/, '')}”`).join(' and ');
  if (main) {
    edit(() => {
      // From milliseconds to seconds: 1000 and 1250 make the second 0.25 s late; a negative value
      // means that it began first.
      const late = second ? (second.began - main.began) / 1000 : 0;
      placeRecording(main.media, second?.media ?? null, settings, late);
      VX.sel = null;
      VX.msel = [];
    });
    fitPreview();
    if (lost.length > full.length) showToast(`${named} is empty.`, 'warn');
    if (takes.some((take) => take.isFull())) showToast('There was no room to record more.', 'warn');
    showToast(`Recording added (${formatTime(main.media.duration, 0)})`, '', UNDO_ACTION);
  }
  // A recording with contents that couldn't be added is offered as a file, even if another one
  // made it into the project.
  if (full.length > 0) await offerFiles(main ? `Couldn't add ${named}.` : "Couldn't add the recording.", full);
  else if (!main) showToast("Couldn't add the recording.", 'warn');
}
