/** Asks what the master file is to be, and tells how large it will get. */
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import {
  type Choice,
  type DialogHandle,
  fieldRow,
  openDialog,
  optionsHtml,
  showToast,
} from '../../../../shell';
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

const ABOUT = {
  deep: 'Deep colour: graded and mixed in 16-bit float, camera files read at their full bit depth, written straight to the master with no 8-bit step.',
  plain: 'This browser renders the master in 8-bit first. Chrome or Edge renders it in deep colour.',
} as const;

const inGigabytes = (megabytes: number) => `${(megabytes / 1000).toFixed(1)} GB`;

function megabytesOf({ key, size, range }: MasterChoice): number {
  const [from, to] = exportedPart(range);
  return masterMegabytes(key, vOutSize(size), frameRate(), to - from);
}

export function describeMaster(choice: MasterChoice, deep: boolean): string {
  const [from, to] = exportedPart(choice.range);
  const megabytes = megabytesOf(choice);
  const size = megabytes > 1000 ? inGigabytes(megabytes) : `${Math.round(megabytes)} MB`;
  const about = `${Math.round(to - from)} s at ${frameRate()} fps · about ${size}`;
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
  return html`<p class="note warn">${text}
    <button class="lnk" id="vmRelink" @click=${() => void relinkCameraFiles().then(() => dialog?.update())}>Relink camera files…</button></p>`;
}

let dialog: DialogHandle | null = null;

export function masterDialog(): void {
  if (VX.v1.length + VX.ovl.length === 0 || vDuration() === 0) {
    showToast('Add some clips first.');
    return;
  }
  const deep = canDeepColour();
  const hasRange = VX.inPt !== null && VX.outPt !== null && VX.outPt > VX.inPt;
  const choice: MasterChoice = { key: 'plt', size: '1080', range: hasRange, surround: false };

  const select = (id: string, label: string, key: 'key' | 'size', choices: readonly Choice[]) => {
    const change = (event: Event) => {
      Object.assign(choice, { [key]: (event.target as HTMLSelectElement).value });
      dialog?.update();
    };
    return fieldRow(
      label,
      html`<select id=${id} @change=${change}>${optionsHtml(choices, choice[key])}</select>`,
      id,
    );
  };
  const sound = () => {
    const change = (event: Event) => {
      masterSurround = (event.target as HTMLSelectElement).value === '51';
    };
    const choices: Choice[] = [
      ['st', 'Stereo'],
      ['51', '5.1 surround (L R C LFE Ls Rs)'],
    ];
    return fieldRow(
      'Sound',
      html`<select id="vmSnd" @change=${change}>${optionsHtml(choices, masterSurround ? '51' : 'st')}</select>`,
      'vmSnd',
    );
  };
  const setRange = (event: Event) => {
    choice.range = (event.target as HTMLInputElement).checked;
    dialog?.update();
  };
  const setLegal = (event: Event) => {
    edit(() => {
      VX.legal = (event.target as HTMLInputElement).checked;
    });
  };
  const formats = Object.entries(MASTER_CODECS).map(([key, { label }]): Choice => [key as MasterKey, label]);
  const body =
    () => html`<p class="hint">Makes an edit-ready master that Premiere, Resolve, Avid and Final Cut open directly, with uncompressed 24-bit sound.</p>
    <div class="cols">
      ${select('vmC', 'Format', 'key', formats)}
      ${select('vmR', 'Size', 'size', MASTER_SIZES)}
      ${deep && mix51.provided ? sound() : nothing}
    </div>
    ${
      hasRange
        ? html`<label class="check"><input type="checkbox" id="vmRange" .checked=${live(choice.range)} @change=${setRange}>Only the part between the in and out marks</label>`
        : nothing
    }
    <label class="check"><input type="checkbox" id="vmLegal" .checked=${live(Boolean(VX.legal))} @change=${setLegal}>Broadcast safe (levels 16–235)</label>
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
          if (megabytes > LARGEST_MEGABYTES && !deep) {
            showToast(
              `That master would be about ${inGigabytes(megabytes)}, more than a browser tab can hold. Pick LT or Proxy, a smaller size, or mark a shorter part.`,
              'warn',
            );
            return;
          }
          close();
          void makeMaster({ ...choice, surround: masterSurround && mix51.provided });
        },
      },
    ],
  });
}
