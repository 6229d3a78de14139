/** Turns a video the right way up, or mirrors it. */
import { html } from 'lit-html';
import { aspectName } from '../../video/core';
import { qtRow } from '../frame';
import { qtFitSize, qtKeepMbps, type Size, type Source } from './measures';
import { changeVideo, saveVideo } from './save-video';
import { isAsItWas, isOnItsSide, quarterOf, type TurnPress, turnedBy, UPRIGHT } from './turn';
import { qtOut, qtVideoDialog, sizeOf } from './video-dialog';

/**
 * The values are what `turnedBy` understands. The two flips are states and light up while they are
 * on; the others are single steps and never do.
 */
const PRESSES: readonly (readonly [TurnPress, string])[] = [
  ['left', '↺ Left 90°'],
  ['right', '↻ Right 90°'],
  ['half', '180°'],
  ['flipH', 'Flip ↔'],
  ['flipV', 'Flip ↕'],
  ['reset', 'Reset'],
];

export function rotateDialog(source: Source): void {
  const { width, height, name } = source.media;
  let turned = UPRIGHT;
  // Width and height change places on a quarter turn. This is the full size, which `qtFitSize` has
  // yet to limit.
  const savedSize = (): Size => (isOnItsSide(turned) ? [height, width] : [width, height]);
  /** The film's own size, so that it fits the stage once it is turned. */
  const place = () => {
    const [w, h] = savedSize();
    // CSS turns the element after laying it out, so its width is set for the unturned film while
    // the turned one has to fit. For 1920×1080 on its side this is the smaller of 177.8cqw and
    // 100cqh: the long side may fill the height of the stage, and the short side its width.
    const fitted = `min(${(100 * width) / w}cqw, ${(100 * width) / h}cqh)`;
    const mirrored = `scale(${turned.flipH ? -1 : 1}, ${turned.flipV ? -1 : 1})`;
    // CSS applies the rightmost transform first, so the film is turned and then mirrored. A flip
    // thus goes by what is seen on the screen, even when the film lies on its side.
    return `width: ${fitted}; aspect-ratio: ${width} / ${height}; transform: ${mirrored} rotate(${turned.angle}deg)`;
  };
  const after = () => {
    if (!isOnItsSide(turned)) return undefined;
    return width > height ? 'now tall' : 'now wide';
  };
  const isOn = (press: TurnPress) => (press === 'flipH' || press === 'flipV') && turned[press];

  const dialog = qtVideoDialog({
    title: 'Rotate or flip a video',
    source,
    stage: (film) => html`<div class="qtstage"><div class="qtturn" style=${place()}>${film}</div></div>`,
    rows: () => html`
      ${qtRow(
        'Turn',
        html`<div class="qtchips" id="qtRot" role="group" aria-label="Turn">${PRESSES.map(
          ([press, label]) =>
            html`<button type="button" class="chip ${isOn(press) ? 'on' : ''}" data-v=${press} @click=${() => {
              turned = turnedBy(turned, press);
              dialog.update();
            }}>${label}</button>`,
        )}</div>`,
      )}
      ${qtOut('Saved as', sizeOf(qtFitSize(...savedSize())), after())}`,
    ready: () => !isAsItWas(turned),
    go(close) {
      close();
      const { flipH, flipV } = turned;
      const turn = quarterOf(turned);
      // The turn is written to the clip only now; until then the preview shows it with CSS alone.
      changeVideo({
        clips(clip) {
          Object.assign(clip, { turn, flipH, flipV, fit: 'fit' });
          // Drops what is zero or false, so that a clip holds only the turns and flips that apply,
          // and nothing stays from an earlier save.
          for (const key of ['turn', 'flipH', 'flipV'] as const) if (!clip[key]) delete clip[key];
        },
        aspect: aspectName(...savedSize()),
      });
      // Limits the turned size: 7680×4320 on its side is 4320×7680 and gets saved as 2160×3840.
      // The bit rate is then worked out for this smaller size.
      const size = qtFitSize(...savedSize());
      void saveVideo({ name: `${name} rotated`, size, fps: source.fps, mbps: qtKeepMbps(source, size) });
    },
  });
}
