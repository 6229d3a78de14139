/** Joins several videos and photos, in an order that is made here. */
import { html, nothing } from 'lit-html';
import { type DialogHandle, formatTime, openDialog, pickFiles } from '../../shell';
import {
  aspectName,
  aspectParts,
  edit,
  evenSide,
  isHeard,
  itemLength,
  type MainClip,
  mediaOf,
  pictureRate,
  VX,
  vAddMedia,
  vDuration,
} from '../../video/core';
import { qtChips, qtRow } from '../frame';
import { mbpsFor, qtFitSize, qtFrameRate, qtSourceMbps, type Size } from './measures';
import { readFilms } from './read-films';
import { changeVideo, saveVideo } from './save-video';
import { QT_VIDEO_ACCEPT } from './tools';
import { qtButtons, qtOut, sizeOf, soundWarning } from './video-dialog';

/**
 * Each pair is a value and its label. Every value but `first` is also the shape itself: `size`
 * hands it to `aspectParts`, and `save` makes it the aspect of the project.
 */
const SHAPES = [
  ['first', 'Same as the first'],
  ['16:9', '16:9 wide'],
  ['9:16', '9:16 tall'],
  ['1:1', '1:1 square'],
] as const;
const EDGES = [
  ['blur', 'Blurred edges'],
  ['fit', 'Black bars'],
  ['fill', 'Fill and crop'],
] as const;
const JOINS = [
  ['none', 'Straight cut'],
  ['cross', 'Crossfade'],
  ['black', 'Fade through black'],
] as const;

const JOIN_SECONDS = 0.5;
/**
 * At 16:9 a short side of 2160 gives 3840 across, which is also the largest side that `qtFitSize`
 * allows by default.
 */
const LARGEST_SHORT_SIDE = 2160;
/**
 * Where `paceOfFilms` starts from. With photos alone nothing raises these two, so the result is 24
 * pictures a second and 4 Mbit/s.
 */
const LEAST_FPS = 24;
const LEAST_MBPS = 4;

/**
 * Undefined once the last clip has been removed, which the list allows. `size` therefore has a
 * fallback, while `save` can rely on a first clip.
 */
const firstMedia = () => VX.v1[0] && mediaOf(VX.v1[0]);

/** Of the videos alone: photos have neither a rate nor a pace. */
async function paceOfFilms(): Promise<{ fps: number; mbps: number }> {
  const films = VX.v1.map((clip) => mediaOf(clip)).filter((media) => media?.kind === 'video');
  let [fps, mbps] = [LEAST_FPS, LEAST_MBPS];
  // The set measures a film once, even if several clips show it.
  for (const media of new Set(films)) {
    // The highest rate wins, so that the smoothest film keeps its pictures: 25 beside 60 gives 60.
    fps = Math.max(fps, qtFrameRate(await pictureRate(media!)));
    mbps = Math.max(mbps, qtSourceMbps({ media: media!, bytes: media!.file.size }));
  }
  return { fps, mbps };
}

/**
 * Takes no source, because it works on the main track of the open project. Changes to the list are
 * made there at once through `edit`, whereas shape, edges and joins wait in `choice` until `save`
 * writes them to the clips.
 */
export function mergeDialog(): void {
  const choice = {
    shape: 'first' as (typeof SHAPES)[number][0],
    edges: 'blur' as (typeof EDGES)[number][0],
    join: 'none' as (typeof JOINS)[number][0],
  };
  // Place in the list of the row that is being dragged. Null means that the drag didn't start
  // here, and the rows then leave it alone.
  let dragged: number | null = null;
  // Null until `openDialog` has returned, hence the `?.` wherever it is updated.
  let dialog: DialogHandle | null = null;
  const set = (change: Partial<typeof choice>) => {
    Object.assign(choice, change);
    dialog?.update();
  };

  // Size of the saved video. A first video of 1920×1080 saved as 9:16 has a short side of 1080, so
  // it becomes 1080×1920; as 1:1 it becomes 1080×1080. With an empty list it works from 1920×1080,
  // so that the dialog still has something to show.
  const size = (): Size => {
    const first = firstMedia();
    const [w, h] = first ? [first.width, first.height] : [1920, 1080];
    if (choice.shape === 'first' || !first) return qtFitSize(w, h);
    const [across, down] = aspectParts(choice.shape);
    const short = evenSide(Math.min(LARGEST_SHORT_SIDE, w, h));
    return across >= down
      ? [evenSide((short * across) / down), short]
      : [short, evenSide((short * down) / across)];
  };
  // A join belongs to the clip before it, so the last clip gets none. It depends on the position
  // alone and is worked out anew after each move.
  const joinAfter = (i: number): MainClip['tr'] => ({
    type: i < VX.v1.length - 1 ? choice.join : 'none',
    dur: JOIN_SECONDS,
  });
  /** As long as the saved video: short clips overlap by less. */
  const length = () => vDuration({ ...VX, v1: VX.v1.map((clip, i) => ({ ...clip, tr: joinAfter(i) })) });

  const change = (how: (clips: MainClip[]) => void) => {
    edit(() => how(VX.v1));
    dialog?.update();
  };
  const move = (from: number, to: number) => {
    // `in` turns away places before the start and past the end. The inner `splice` runs first, so
    // `to` counts in the list without the moved clip: moving A to place 2 in A, B, C leaves B, C,
    // and then gives B, C, A.
    if (from !== to && to in VX.v1) change((clips) => clips.splice(to, 0, ...clips.splice(from, 1)));
  };
  const add = async (files: readonly File[]) => {
    const films = await readFilms(files, true);
    if (!films) return;
    // All files go in within one `edit`, so a single undo takes them out again. Each record is
    // entered in the media map before `vAddMedia` is called for it.
    change(() => {
      for (const media of films.read) {
        VX.media.set(media.id, media);
        vAddMedia(media);
      }
    });
    films.tellOthers();
  };

  const item = (clip: MainClip, i: number) => {
    const media = mediaOf(clip);
    const seconds = itemLength('v1', clip);
    const about =
      media?.kind === 'image'
        ? `Photo · ${seconds} s`
        : `${formatTime(seconds, 1)} · ${sizeOf([media?.width ?? 0, media?.height ?? 0])}`;
    const name = media?.name ?? '';
    return html`<li class="qtitem ${dragged === i ? 'drag' : ''}" draggable="true"
      @dragstart=${(event: DragEvent) => {
        // Some browsers drag nothing that carries nothing.
        event.dataTransfer?.setData('text/plain', name);
        dragged = i;
        dialog?.update();
      }}
      @dragend=${() => {
        dragged = null;
        dialog?.update();
      }}
      @dragover=${(event: DragEvent) => dragged !== null && event.preventDefault()}
      @drop=${(event: DragEvent) => {
        if (dragged === null) return;
        event.preventDefault();
        move(dragged, i);
      }}>
      ${media?.thumb ? html`<img src=${media.thumb} alt="" draggable="false">` : html`<span class="no"></span>`}
      <div><b title=${name}>${i + 1}. ${name}</b><small>${about}</small></div>
      <button class="btn ghost icon" title="Move up" aria-label="Move ${name} up" ?disabled=${i === 0} @click=${() => move(i, i - 1)}>↑</button>
      <button class="btn ghost icon" title="Move down" aria-label="Move ${name} down" ?disabled=${i === VX.v1.length - 1} @click=${() => move(i, i + 1)}>↓</button>
      <button class="btn ghost icon" title="Remove" aria-label="Remove ${name}" @click=${() => change((clips) => clips.splice(i, 1))}>✕</button>
    </li>`;
  };

  const save = async () => {
    // There is a first clip here, since the button is ready only with two clips or more.
    const first = firstMedia()!;
    const count = VX.v1.length;
    const [width, height] = size();
    // Edges, joins and shape become one step to undo. This must come before `saveVideo`, which
    // renders the project as it then stands.
    changeVideo({
      clips(clip, i) {
        clip.fit = choice.edges;
        clip.tr = joinAfter(i);
      },
      aspect: choice.shape === 'first' ? aspectName(first.width, first.height) : choice.shape,
    });
    const { fps, mbps } = await paceOfFilms();
    // Bit rate limits for this size and rate. 1920×1080 at 30 pictures a second gives 3.1 Mbit/s
    // for 0.05 and 7.5 for 0.12. Films of 4 Mbit/s are then saved at 4.4, and films of 10 would
    // ask for 11 but get 7.5.
    const bits = (share: number) => mbpsFor([width, height], fps, share);
    await saveVideo(
      {
        name: `${first.name} merged`,
        size: [width, height],
        fps,
        mbps: Math.min(bits(0.12), Math.max(bits(0.05), 1.1 * mbps)),
      },
      [`${count} clips joined into one`],
    );
  };

  dialog = openDialog({
    title: 'Merge videos',
    width: 560,
    takeFiles: (files) => void add(files),
    body: () => html`<div class="qt">
      ${VX.v1.length > 0 ? html`<ol class="qtlist" id="qtList">${VX.v1.map(item)}</ol>` : nothing}
      <div class="btnrow"><button class="btn" id="qtAdd" @click=${async () => add(await pickFiles({ accept: `${QT_VIDEO_ACCEPT},image/*` }))}>＋ Add more videos</button></div>
      ${qtRow(
        'Shape',
        qtChips('Shape', SHAPES, choice.shape, (shape) => set({ shape })),
      )}
      ${qtRow(
        'Different sizes',
        qtChips('Different sizes', EDGES, choice.edges, (edges) => set({ edges })),
      )}
      ${qtRow(
        'Between clips',
        qtChips('Between clips', JOINS, choice.join, (join) => set({ join })),
      )}
      ${qtOut(`${VX.v1.length} ${VX.v1.length === 1 ? 'clip' : 'clips'}`, formatTime(length(), 1), `saved as ${sizeOf(size())}`)}
      ${soundWarning(isHeard())}
    </div>`,
    buttons: () =>
      qtButtons({
        // Leaves the clips in their new order, but the chosen shape, edges and joins are not
        // applied.
        edit: (close) => close(),
        ready: VX.v1.length > 1,
        go(close) {
          close();
          // Not awaited: the dialog is closed already, and rendering goes on without it.
          void save();
        },
      }),
  });
}
