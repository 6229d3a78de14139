/** Draws the start page's pictures of a waveform and a piano roll at build time, so that they show at once. */
import type { Plugin } from 'vite';

const WIDTH = 300;

/** A clip with a selected part and the playhead. */
function waveform(): string {
  const middle = 66;
  let state = 7;
  let strokes = '';
  for (let x = 4; x <= 295; x += 3) {
    state = (state * 9301 + 49297) % 233280;
    const swing = state / 233280;
    const half =
      (Math.sin((x / WIDTH) * Math.PI) * 0.6 + 0.25 + swing * 0.35 * Math.abs(Math.sin(x / 23))) * 44;
    strokes += `M${x} ${(middle - half).toFixed(1)}V${(middle + half).toFixed(1)}`;
  }
  return `<path class="sel" d="M96 0h84v132H96z"/><path class="wave" d="${strokes}"/>
    <path class="edge" d="M96 0v132M180 0v132"/><path class="head" d="M140 0v132"/>`;
}

/** Start in eighths of the picture, row from the top, length in eighths. */
// biome-ignore format: a voice a line
const NOTES: readonly (readonly [number, number, number])[] = [
  [0, 1, 0.9], [1, 2, 0.9], [2, 1, 1.4], [3.5, 0, 0.5], [4, 1, 1.9], [6, 2, 0.9], [7, 1, 1],
  [0, 3, 2], [2, 4, 2], [4, 4, 2], [6, 3, 2],
  [0, 5, 2], [2, 5, 2], [4, 6, 2], [6, 5, 2],
  [0, 7, 2], [2, 8, 1.5], [4, 8, 1], [5.25, 7, 0.75], [6, 7, 1],
];

/** A tune, its chords and a bass line. */
function pianoRoll(): string {
  const row = 12;
  const unit = WIDTH / 8;
  const blackKeys = [1, 3, 5, 8, 10].map((at) => `M0 ${at * row}h${WIDTH}v${row}H0z`).join('');
  const bars = Array.from({ length: 8 }, (_, i) => `M${i * unit} 0v132`).join('');
  const notes = NOTES.map(([start, at, length]) => {
    const kind = at < 3 ? 'tune' : at > 6 ? 'bass' : 'chord';
    return `<rect class="${kind}" x="${start * unit + 1}" y="${at * row + 13}" width="${length * unit - 3}" height="10" rx="3"/>`;
  });
  return `<path class="black" d="${blackKeys}"/><path class="bars" d="${bars}"/>${notes.join('')}`;
}

const PICTURES: Readonly<Record<string, () => string>> = { waveform, pianoRoll };

/** Replaces `<i data-picture="name"></i>` in the page. */
export function tilePictures(): Plugin {
  return {
    name: 'tile-pictures',
    transformIndexHtml: (page) =>
      page.replace(/<i data-picture="(\w+)"><\/i>/g, (_, name: string) => {
        const draw = PICTURES[name];
        if (!draw) throw new Error(`The page asks for a picture "${name}" that nobody draws.`);
        return `<svg class="${name}" viewBox="0 0 ${WIDTH} 132" preserveAspectRatio="xMidYMid slice" aria-hidden="true">${draw()}</svg>`;
      }),
  };
}
