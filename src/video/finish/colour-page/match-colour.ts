/** Gives a clip the colours of another one, as curves that can be changed afterwards. */
import { html } from 'lit-html';
import {
  cancelled,
  Failure,
  fieldRow,
  formatTime,
  isCancel,
  openDialog,
  optionsHtml,
  query,
  showToast,
  withBusy,
} from '../../../shell';
import {
  type CurvePoint,
  edit,
  findPictureClip,
  itemStart,
  mediaOf,
  openFrameSource,
  type TimelineClip,
  UNDO_ACTION,
  VX,
} from '../../core';
import { hasOwnPicture } from '../nodes';
import { type ClipHistograms, countPixels, histCurve } from './match-curve';

/**
 * Every picture is drawn into this size whatever its shape; only levels are counted, so stretching
 * matters little. Five moments give at most 72,000 counted pixels per channel.
 */
const [ACROSS, DOWN] = [160, 90];
/** Where a clip is looked at, as parts of its length. */
const MOMENTS = [0.1, 0.3, 0.5, 0.7, 0.9];

const WHAT = [
  ['all', 'Colours, brightness and contrast'],
  ['light', 'Only brightness and contrast'],
] as const;
const STRENGTHS = [
  [1, 'Full'],
  [0.75, 'Most of the way'],
  [0.5, 'Halfway'],
] as const;
/**
 * A function, so that each channel gets an array of its own and changing one curve later can't
 * change another.
 */
const STRAIGHT = (): CurvePoint[] => [
  [0, 0],
  [1, 1],
];

/** How often each level occurs in a clip as it was filmed; none when no picture of it can be read. */
export async function clipHist(clip: TimelineClip, signal?: AbortSignal): Promise<ClipHistograms | null> {
  const media = mediaOf(clip);
  if (!media || media.kind === 'audio') return null;
  const source = await openFrameSource(clip);
  if (!source) return null;
  const surface = new OffscreenCanvas(ACROSS, DOWN).getContext('2d', { willReadFrequently: true });
  const counts: ClipHistograms = {
    r: new Uint32Array(256),
    g: new Uint32Array(256),
    b: new Uint32Array(256),
    m: new Uint32Array(256),
  };
  let seen = 0;
  try {
    // A still picture looks the same at all times, so one moment is enough. For a clip from 10 to
    // 20 seconds of its source, the moments are 11, 13, 15, 17 and 19.
    for (const part of media.kind === 'image' ? [0] : MOMENTS) {
      // Checked before each picture, so cancelling takes effect between two of them; the source is
      // still closed below.
      if (signal?.aborted) throw cancelled();
      // A moment that can't be read is skipped, and the others still count.
      const frame = await source.at(clip.in + (clip.out - clip.in) * part).catch(() => null);
      if (!frame?.img || !surface) continue;
      // Without this, the previous picture would show through the transparent parts of the next
      // and be counted again.
      surface.clearRect(0, 0, ACROSS, DOWN);
      surface.drawImage(frame.img, 0, 0, ACROSS, DOWN);
      countPixels(counts, surface.getImageData(0, 0, ACROSS, DOWN).data);
      seen++;
    }
  } finally {
    source.close();
  }
  // Null instead of counts that are all zero, so match can tell that nothing was read.
  return seen > 0 ? counts : null;
}

/**
 * Takes ids rather than clips, because reading takes a while and the clip has to be looked up
 * afresh before it is changed.
 */
async function match(id: number, otherId: number, what: string, strength: number): Promise<void> {
  const clips = [id, otherId].map((one) => findPictureClip(one)?.item);
  const project = VX.pid;
  const [own, other] = await withBusy(
    'Matching colour',
    async (_, signal) => {
      const found: (ClipHistograms | null)[] = [];
      // One clip after the other, so their sources aren't open at the same time.
      for (const clip of clips) found.push(clip ? await clipHist(clip, signal) : null);
      return found;
    },
    { cancellable: true },
  );
  if (!own || !other) throw new Failure('video');
  const clip = findPictureClip(id)?.item;
  // The clip may have been deleted, or another project opened meanwhile.
  if (!clip || VX.pid !== project) return;
  // The curve leads from this clip's levels to the other's; swapping the two would turn the effect
  // round.
  const curve = (channel: keyof ClipHistograms) => histCurve(own[channel], other[channel], strength);
  edit(() => {
    // Either the common curve or the three colour curves carry the match, and the rest are
    // straight; otherwise brightness would be corrected twice. All four are replaced, so earlier
    // curves don't add to the new ones.
    clip.fx.curves =
      what === 'light'
        ? { m: curve('m'), r: STRAIGHT(), g: STRAIGHT(), b: STRAIGHT() }
        : { m: STRAIGHT(), r: curve('r'), g: curve('g'), b: curve('b') };
    clip.fx.look = 'custom';
  });
  showToast(`Matched to “${mediaOf(clips[1]!)?.name ?? 'Clip'}”. Fine-tune it in Curves.`, '', UNDO_ACTION);
}

export function vColorMatch(clip: TimelineClip): void {
  const others = (['v1', 'ovl'] as const).flatMap((kind) =>
    VX[kind]
      .filter((other) => other.id !== clip.id && hasOwnPicture(other))
      .map((other) => {
        // The start time tells apart clips that were cut from the same media.
        const name = mediaOf(other)?.name ?? 'Clip';
        return [other.id, `${name} (${formatTime(itemStart(kind, other), 1)})`] as const;
      }),
  );
  if (others.length === 0) {
    showToast('Add another clip to match with.');
    return;
  }
  const chosen = (control: string) => query<HTMLSelectElement>(`#${control}`)?.value ?? '';
  const select = (control: string, label: string, choices: Parameters<typeof optionsHtml>[0], first: unknown) =>
    fieldRow(label, html`<select id=${control}>${optionsHtml(choices, first)}</select>`, control);
  openDialog({
    title: 'Match colour',
    width: 440,
    sub: "Makes this clip's colours, brightness and contrast look like another clip, so shots from different cameras fit together. The other clip counts as it was filmed, without changes to its colours.",
    body: html`${select('cmRef', 'Look like', others, others[0]![0])}
      ${select('cmWhat', 'Match', WHAT, 'all')}
      ${select('cmStr', 'Strength', STRENGTHS, 0.75)}`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Match',
        cls: 'primary',
        onClick(close) {
          // The choices are read from the page's controls, so this must come before the dialog
          // closes.
          const [other, what, strength] = [chosen('cmRef'), chosen('cmWhat'), chosen('cmStr')];
          close();
          // The values of the controls are strings, hence the conversions.
          match(clip.id, Number(other), what, Number(strength)).catch((error: unknown) => {
            // Cancelling was the user's own choice and needs no message.
            if (isCancel(error)) return;
            const unread = error instanceof Failure && error.code === 'video';
            showToast(unread ? "Couldn't read these clips." : "Couldn't match the colours.", 'warn');
          });
        },
      },
    ],
  });
}
