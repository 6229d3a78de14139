/** Asks what the master file is to be, and tells how large it will get. */
import { html, nothing } from 'lit-html';
import { type Choice, type DialogHandle, openDialog, selectRow, showToast, tickRow } from '../../../../shell';
import { edit, exportedPart, frameRate, mix51, VX, vDuration, vOutSize } from '../../../core';
import { relinkCameraFiles, unlinkedMedia } from '../camera/relink';
import {
  LARGEST_MEGABYTES,
  MASTER_CODECS,
  MASTER_SIZES,
  type MasterKey,
  masterMegabytes,
  reelCount,
} from './codecs';
import { canDeepColour } from './deep-colour';
import { type MasterChoice, makeMaster } from './make-master';

/** Kept while the page is open. */
let masterSurround = false;

/**
 * The values are compared as text in the sound row: '51' means surround, and whatever else comes
 * back counts as stereo.
 */
const SOUNDS: readonly Choice[] = [
  ['st', 'Stereo'],
  ['51', '5.1 surround (L R C LFE Ls Rs)'],
];

const ABOUT = {
  deep: 'Deep colour: graded and mixed in 16-bit float, camera files read at their full bit depth, written straight to the master with no 8-bit step.',
  plain: 'This browser renders the master in 8-bit first. Chrome or Edge renders it in deep colour.',
} as const;

const inGigabytes = (megabytes: number) => `${(megabytes / 1000).toFixed(1)} GB`;

/**
 * The size follows from the format's data rate, the picture's area, the frame rate and the length.
 * For 'plt' at 1920 × 1080 and 29.97 frames, 60 seconds give 102 × 60 / 8 = 765 MB. Sound isn't
 * counted.
 */
function megabytesOf({ key, size, range }: MasterChoice): number {
  const [from, to] = exportedPart(range);
  return masterMegabytes(key, vOutSize(size), frameRate(), to - from);
}

function describeMaster(choice: MasterChoice, deep: boolean): string {
  const [from, to] = exportedPart(choice.range);
  const megabytes = megabytesOf(choice);
  const size = megabytes > 1000 ? inGigabytes(megabytes) : `${Math.round(megabytes)} MB`;
  const about = `${Math.round(to - from)} s at ${frameRate()} fps · about ${size}`;
  // Above this limit the way of rendering decides: with deep colour 2500 MB become ceil(2500 /
  // 1100) = 3 reels, without it the press of the button is refused.
  if (megabytes <= LARGEST_MEGABYTES) return about;
  return deep
    ? `${about} · saved as ${reelCount(megabytes)} reels with running timecode`
    : `${about} · too big for one go, pick a lighter format or a shorter part`;
}

function unlinkedNote() {
  const { length } = unlinkedMedia();
  if (length === 0) return nothing;
  const text =
    length > 1
      ? `${length} camera files are not linked, so their edit copies will be used.`
      : '1 camera file is not linked, so its edit copy will be used.';
  // Relinking goes on after the click, so the dialog is drawn again once it is through, and the
  // count is taken anew.
  return html`<p class="note warn">${text}
    <button class="lnk" id="vmRelink" @click=${() => void relinkCameraFiles().then(() => dialog?.update())}>Relink camera files…</button></p>`;
}

/**
 * Held outside masterDialog because unlinkedNote has to redraw the dialog too. It is null until
 * the first opening, hence the optional calls.
 */
let dialog: DialogHandle | null = null;

export function masterDialog(): void {
  if (VX.v1.length + VX.ovl.length === 0 || vDuration() === 0) {
    showToast('Add some clips first.');
    return;
  }
  const deep = canDeepColour();
  // The marks are compared with null, since an in point at 0 seconds is a real mark. Marks that
  // coincide or stand the wrong way round count as no range.
  const hasRange = VX.inPt !== null && VX.outPt !== null && VX.outPt > VX.inPt;
  // Lives as long as this dialog and is changed in place by the rows. Its surround is only filled
  // in when the button is pressed, from masterSurround.
  const choice: MasterChoice = { key: 'plt', size: '1080', range: hasRange, surround: false };

  const select = (id: string, label: string, key: 'key' | 'size', choices: readonly Choice[]) =>
    selectRow(id, label, choices, choice[key], (value) => {
      // One function serves format and size, so the field is named by key. The redraw after it
      // brings the estimate up to date.
      Object.assign(choice, { [key]: value });
      dialog?.update();
    });
  // No redraw here: the estimate doesn't depend on the sound.
  const sound = () =>
    selectRow('vmSnd', 'Sound', SOUNDS, masterSurround ? '51' : 'st', (value) => {
      masterSurround = value === '51';
    });
  const setRange = (range: boolean) => {
    choice.range = range;
    dialog?.update();
  };
  // This belongs to the project and not to the choice, so it is changed through edit and
  // makeMaster isn't told of it.
  const setLegal = (legal: boolean) => {
    edit(() => {
      VX.legal = legal;
    });
  };
  const formats = Object.entries(MASTER_CODECS).map(([key, { label }]): Choice => [key as MasterKey, label]);
  // A function, so that each update reads choice, the marks' tick and the unlinked files afresh.
  const body =
    () => html`<p class="hint">Makes an edit-ready master that Premiere, Resolve, Avid and Final Cut open directly, with uncompressed 24-bit sound.</p>
    <div class="cols">
      ${select('vmC', 'Format', 'key', formats)}
      ${select('vmR', 'Size', 'size', MASTER_SIZES)}
      ${deep && mix51.provided ? sound() : nothing}
    </div>
    ${
      hasRange
        ? tickRow('vmRange', 'Only the part between the in and out marks', choice.range, setRange)
        : nothing
    }
    ${tickRow('vmLegal', 'Broadcast safe (levels 16–235)', Boolean(VX.legal), setLegal)}
    <p class="hint">${deep ? ABOUT.deep : ABOUT.plain}</p>
    ${unlinkedNote()}
    <p id="vmEst" class="hint" role="status">${describeMaster(choice, deep)}</p>`;

  dialog = openDialog({
    title: 'Master file for finishing or broadcast',
    width: 480,
    body,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Make master',
        cls: 'primary',
        id: 'vmGo',
        onClick(close) {
          const megabytes = megabytesOf(choice);
          // The dialog stays open after the refusal, so that a lighter format or a shorter part
          // can be picked right there.
          if (megabytes > LARGEST_MEGABYTES && !deep) {
            showToast(
              `That master would be about ${inGigabytes(megabytes)}, more than a browser tab can hold. Pick LT or Proxy, a smaller size, or mark a shorter part.`,
              'warn',
            );
            return;
          }
          close();
          // The remembered wish for surround counts only while mix51 is provided. Nothing waits
          // for the promise, as makeMaster reports its failures itself.
          void makeMaster({ ...choice, surround: masterSurround && mix51.provided });
        },
      },
    ],
  });
}
