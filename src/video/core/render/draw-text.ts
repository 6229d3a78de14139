/** Titles, captions and shapes over the picture. */
import { clamp, isRightToLeft, languageOf, lettersIn, radians } from '../../../shell';
import type { Surface } from '../operations';
import type { TextItem, VideoDocument } from '../types';
import { trackSwitch, VX } from '../vx';
import { fromLeft, partsIn, spokenWords } from './reading-order';
import { cleanScratch, SCRATCH } from './scratch';
import { castShadow, drawnScale } from './shadow';
import { drawShape } from './shapes';
import { fontOf, KEYWORD_PATTERN, LETTER_ANIMS, layoutText, type TextLayout, textFrame } from './text-layout';
import { animationAt, easeOut, textMotion } from './text-motion';

const LEAST_BLUR = 0.3;
const SAME_TIME = 1e-6;

/** A text is still seen at its very end, unless the next one on its lane begins right then: one would hide the other. */
function withoutReplaced(visible: readonly TextItem[], t: number): TextItem[] {
  // Two texts on one lane, 0 to 2 and 2 to 4, both pass the filter at t = 2. The second has just
  // begun, so the first, with nothing left to run, is dropped. Without a successor it would stay
  // for that last moment.
  const begun = new Set(visible.filter(({ start }) => t - start < SAME_TIME).map(({ lane }) => lane));
  return visible.filter(({ start, dur, lane }) => start + dur - t > SAME_TIME || !begun.has(lane));
}

export function drawTexts(
  surface: Surface,
  width: number,
  height: number,
  t: number,
  project: VideoDocument = VX,
): void {
  const visible = project.texts
    .filter(
      (item) =>
        item.start <= t &&
        t <= item.start + item.dur &&
        (item.shape || item.text.trim()) &&
        !project.tracks[trackSwitch('hide', 'text', item.lane)],
    )
    .sort((a, b) => a.lane - b.lane);
  // Texts are laid out in the units of `textFrame` and scaled to the real size here, so everything
  // below works with `w` and `h`, not with `width` and `height`.
  const [w, h] = textFrame(width, height, project);
  surface.save();
  surface.scale(width / w, height / h);
  for (const item of withoutReplaced(visible, t)) {
    drawText(surface, w, h, item, t - item.start, project);
  }
  surface.restore();
}

/** Letters lie over their outline, their glow or a box, which must not show through while they fade. */
const LAYERED: ReadonlySet<TextItem['style']> = new Set(['outline', 'neon', 'box']);

function drawText(
  surface: Surface,
  width: number,
  height: number,
  item: TextItem,
  s: number,
  project: VideoDocument,
): void {
  const motion = textMotion(item.anim, ...animationAt(item, s), width, height);
  surface.save();
  const layout = layoutText(surface, width, height, item, s, project);
  // Animation and layout each bring an opacity; their product is clamped, and at 0 nothing is
  // drawn at all.
  const opacity = clamp(motion.a * layout.xf.opacity, 0, 1);
  if (opacity > 0) {
    surface.globalAlpha = opacity;
    const isBlurred = motion.b > LEAST_BLUR;
    // A canvas filter counts in real pixels and ignores the transform, so the blur is multiplied
    // by the drawn scale.
    if (isBlurred) surface.filter = `blur(${(motion.b * drawnScale(surface)).toFixed(1)}px)`;
    // Some browsers can blur pictures, but no letters.
    const isLayered = isBlurred || (opacity < 1 && !layout.shape && LAYERED.has(item.style));
    const { width: across, height: down } = surface.canvas;
    // The scratch is as large as the whole canvas and takes over its transform, so the text lands
    // on the same pixels. Opacity and blur stay on `surface` and act once, on the finished layer.
    const apart = isLayered ? cleanScratch(SCRATCH.text, across, down) : null;
    const target = apart?.pen ?? surface;
    if (apart) target.setTransform(surface.getTransform());
    target.translate(layout.cx + motion.dx, layout.cy + motion.dy);
    target.rotate(radians(layout.xf.rot + motion.r));
    target.scale(motion.z * layout.xf.scale, motion.z * layout.xf.scale);
    if (layout.shape) drawShape(target, item, layout);
    else drawLines(target, item, layout, s);
    if (apart) {
      // The transform is already in the scratch's pixels and must not be applied twice. The
      // `restore` below brings it back for the next text.
      surface.resetTransform();
      surface.drawImage(apart.canvas, 0, 0);
    }
  }
  surface.restore();
}

/** The lines as far as the typewriter has come. */
function shownLines(item: TextItem, lines: readonly string[], since: number): readonly string[] {
  if (item.anim !== 'type') return lines;
  const [s, dur] = animationAt(item, since);
  // Each break counts as one more, as the space does that stood there.
  const length = lines.reduce((sum, line) => sum + lettersIn(line).length + 1, -1);
  // 0.05 s a letter, but at most 0.6 of the duration and at least 0.3 s. "Hello" over "you" counts
  // 5 + 1 + 3 = 9, so with a duration of 3 it takes 0.45 s. At 0.225 s four letters are out:
  // "Hell" and an empty second line.
  const typing = Math.max(0.3, Math.min(0.6 * dur, 0.05 * length));
  let left = Math.floor(clamp(s / typing, 0, 1) * length);
  return lines.map((line) => {
    const letters = lettersIn(line);
    // `left` falls below 0 once the typing ends within an earlier line; a negative end would make
    // `slice` count from the back and show letters too soon.
    const shown = letters.slice(0, Math.max(0, left)).join('');
    left -= letters.length + 1;
    return shown;
  });
}

/** Draws a piece of a line at a place. */
type Draw = (x: number, y: number) => void;

function drawLines(surface: Surface, item: TextItem, layout: TextLayout, s: number): void {
  const { fs, lh, total, wmax } = layout;
  const rightToLeft = isRightToLeft(item.text) ?? false;
  surface.font = fontOf(item, fs);
  surface.textBaseline = 'middle';
  // Stays `left` for right-to-left text too, because each `x` below is worked out as a left edge.
  surface.textAlign = 'left';
  surface.direction = rightToLeft ? 'rtl' : 'ltr';
  if (item.style === 'box') drawBox(surface, item, layout);
  // This shadow stays set for every piece that follows, until the caller's `restore`.
  if (item.style === 'shadow') {
    castShadow(surface, 'rgba(0,0,0,0.65)', 0.25 * fs);
    surface.shadowOffsetY = 0.05 * fs * drawnScale(surface);
  }
  const lines = shownLines(item, layout.lines, s);
  // `letters` and `colour` both keep a count between calls, so they are made once per text and
  // must be given the pieces in reading order.
  const letters = LETTER_ANIMS.has(item.anim) ? lettersOf(surface, item, lines, s, fs) : null;
  const ends = spokenEnds(item);
  const wordsOf = spokenWords(ends);
  const colour = colourOfWords(item, ends, s);
  const word = (piece: string): Draw | null => {
    // Blank pieces return before `colour` is called; its count must match `spokenEnds`, which
    // leaves spaces out.
    if (!colour || !piece.trim()) return null;
    const own = colour(piece);
    return (x, y) => drawPiece(surface, item, fs, piece, x, y, own);
  };
  for (const [i, line] of lines.entries()) {
    // The middle of each line, counted from the text's centre: with `lh` 50 and `total` 150, three
    // lines lie at -50, 0 and 50.
    const y = -total / 2 + lh * (i + 0.5);
    // A line that is still being typed stands where the whole one will stand.
    const width = surface.measureText(layout.lines[i] ?? line).width;
    let x = item.align === 'left' ? -wmax / 2 : -width / 2;
    if (!letters && !colour) {
      // A right-to-left line starts at its right edge, so what isn't typed yet is left free on the
      // left.
      if (rightToLeft) x += width - surface.measureText(line).width;
      drawPiece(surface, item, fs, line, x, y, item.color || '#ffffff');
      continue;
    }
    const pieces = letters ? partsIn(line) : wordsOf(line);
    // They are counted as they are read.
    const draws = pieces.map(letters ?? word);
    // Drawing goes from left to right, whatever the reading order. `x` moves on past pieces
    // without a draw as well, so hidden letters and spaces keep their room.
    for (const at of fromLeft(pieces, rightToLeft)) {
      draws[at]?.(x, y);
      x += surface.measureText(pieces[at] ?? '').width;
    }
  }
}

function drawBox(surface: Surface, item: TextItem, { fs, total, wmax }: TextLayout): void {
  // The padding is 0.45 of the font size on each side and 0.225 above and below: 18 and 9 at size
  // 40.
  const w = wmax + 0.9 * fs;
  const h = total + 0.45 * fs;
  surface.fillStyle = item.boxColor ?? 'rgba(0,0,0,0.62)';
  surface.beginPath();
  surface.roundRect(-w / 2, -h / 2, w, h, 0.22 * fs);
  surface.fill();
  if (!item.bar) return;
  surface.fillStyle = item.bar;
  surface.fillRect(-w / 2, -h / 2, 0.18 * fs, h);
}

function drawPiece(
  surface: Surface,
  item: TextItem,
  fs: number,
  text: string,
  x: number,
  y: number,
  colour: string,
): void {
  surface.fillStyle = colour;
  // The outline is stroked first and the letter filled over its inner half, so 0.08 of the font
  // size remains visible outside.
  if (item.style === 'outline') {
    surface.lineJoin = 'round';
    surface.lineWidth = 0.16 * fs;
    surface.strokeStyle = item.outline ?? '#000';
    surface.strokeText(text, x, y);
  } else if (item.style === 'neon') {
    // Two fills, the first with a wide glow, the last with a narrow one on top. The shadow stays
    // set afterwards, but the next neon piece sets its own before it draws.
    castShadow(surface, colour, 0.6 * fs);
    surface.fillText(text, x, y);
    castShadow(surface, colour, 0.2 * fs);
  }
  surface.fillText(text, x, y);
}

/** How each letter is drawn in turn, as they come up one after the other, counted over all lines. */
function lettersOf(surface: Surface, item: TextItem, lines: readonly string[], since: number, fs: number) {
  const [s, dur] = animationAt(item, since);
  const count = Math.max(
    1,
    lines.reduce((sum, line) => sum + partsIn(line).length, 0),
  );
  // Letter `q` starts at `q / count` of this spread and takes 0.25 s to appear. With a duration of
  // 2 and 10 letters, letter 5 starts at 0.5 s and is fully there at 0.75 s.
  const spread = Math.min(1.2, 0.5 * dur);
  let next = 0;
  return (letter: string): Draw | null => {
    // Counted before the check for blanks, since `count` includes every part.
    const q = next++;
    const wave = item.anim === 'wave';
    const shown = wave ? 1 : clamp((s - (q / count) * spread) / 0.25, 0, 1);
    if (shown === 0 || !letter.trim()) return null;
    // Positive is upwards. A wave swings around the line; other letters start 0.6 of the font size
    // below it and climb as they appear.
    const rise = wave ? Math.sin(6 * s - 0.45 * q) * 0.12 * fs : -(1 - easeOut(shown)) * 0.6 * fs;
    return (x, y) => {
      surface.save();
      surface.globalAlpha *= shown;
      drawPiece(surface, item, fs, letter, x, y - rise, item.color || '#ffffff');
      surface.restore();
    };
  };
}

/** How many letters there are up to the end of each spoken word, without spaces. */
function spokenEnds({ words = [], upper }: TextItem): number[] {
  let letters = 0;
  return words.map(({ w }) => {
    // Upper case comes before counting because it can lengthen a word: "ß" becomes "SS". "Hi" and
    // "you all" give 2 and 8.
    letters += (upper ? w.toUpperCase() : w).replace(/\s/g, '').length;
    return letters;
  });
}

/** The colour of each word in turn, where some differ: the one that is spoken, and those that matter. */
function colourOfWords(item: TextItem, ends: readonly number[], s: number): ((word: string) => string) | null {
  const spoken = item.anim !== 'type' && item.words?.length ? item.words : null;
  if (!spoken && !item.kwc) return null;
  // A word stays current through the pause after it, until the next one starts. Before the first,
  // the index is -1, `from` and `to` are both 0, and no word is highlighted.
  const current = spoken ? spoken.findLastIndex((word) => word.s <= s) : -1;
  const from = ends[current - 1] ?? 0;
  const to = ends[current] ?? 0;
  const language = languageOf(item.text);
  let letters = 0;
  return (word) => {
    // A piece belongs to the spoken word if its first letter falls within that word's range. This
    // colour wins over the keyword colour.
    const isSpoken = letters >= from && letters < to;
    letters += word.length;
    if (isSpoken) return item.hl ?? '#ffd23f';
    if (item.kwc && KEYWORD_PATTERN.test(word, language)) return item.kwc;
    return item.color || '#ffffff';
  };
}
