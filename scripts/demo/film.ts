/** The start page's little film: the three clips with cross-fades and two titles, as the sample edit has them. */
import type { Canvas2D } from './brushes';
import { sheet } from './brushes';
import { birdOnBranch, bunnyInGrass, meadow, type Scene } from './scenes';

/**
 * Seconds by which each clip overlaps the one before. The start times and the opacity ramp both
 * use it, so a clip is fully opaque just as its predecessor ends.
 */
const FADE = 0.6;

interface Title {
  text: string;
  from: number;
  to: number;
  draw(g: Canvas2D, text: string, width: number, height: number): void;
}

/**
 * With clips of 6.2, 5.7 and 6.1 seconds the starts are 0, 5.6 and 10.7 and the film lasts 16.8.
 * The closing title is timed back from that end, from 14.2 to 16.6.
 */
export function film(width: number, height: number): Scene {
  const clips = [meadow, birdOnBranch, bunnyInGrass].map((make) => make(width, height));
  const starts: number[] = [];
  let end = 0;
  for (const clip of clips) {
    starts.push(Math.max(0, end - FADE));
    end = starts.at(-1)! + clip.seconds;
  }
  const titles: readonly Title[] = [
    { text: 'A day in the meadow', from: 0.3, to: 3.1, draw: largeTitle },
    { text: 'Made in Velmoran', from: end - 2.6, to: end - 0.2, draw: boxTitle },
  ];
  // Shared by the fade-ins and not cleared between frames, which works because a clip paints its
  // whole frame.
  const layer = sheet(width, height);
  return {
    seconds: end,
    draw(g, seconds) {
      clips.forEach((clip, i) => {
        const own = seconds - starts[i]!;
        if (own < 0 || own > clip.seconds) return;
        if (i === 0 || own >= FADE) {
          clip.draw(g, own);
          return;
        }
        // A scene sets its own opacities, so it is painted apart and laid over the older clip as
        // one picture. At 5.9 seconds the second clip is 0.3 in and half opaque.
        clip.draw(layer, own);
        g.globalAlpha = own / FADE;
        g.drawImage(layer.canvas, 0, 0);
        g.globalAlpha = 1;
      });
      for (const title of titles) {
        if (seconds < title.from || seconds > title.to) continue;
        // The smallest of the three wins: the title rises over 0.3 seconds, holds at 1 and falls
        // over 0.25.
        const shown = Math.min(1, (seconds - title.from) / 0.3, (title.to - seconds) / 0.25);
        g.save();
        g.globalAlpha = shown;
        g.translate(width / 2, height / 2);
        g.scale(0.86 + 0.14 * shown, 0.86 + 0.14 * shown);
        title.draw(g, title.text, width, height);
        g.restore();
      }
    },
  };
}

function largeTitle(g: Canvas2D, text: string, _width: number, height: number): void {
  g.font = `700 ${height * 0.122}px "Bricolage Grotesque"`;
  g.letterSpacing = `${-height * 0.003}px`;
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  g.shadowColor = 'rgba(10,30,20,.55)';
  g.shadowBlur = height * 0.035;
  g.shadowOffsetY = height * 0.005;
  g.fillStyle = '#ffffff';
  g.fillText(text, 0, -height * 0.06);
}

function boxTitle(g: Canvas2D, text: string, _width: number, height: number): void {
  g.font = `650 ${height * 0.062}px "Instrument Sans"`;
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  // Measured only after the font is set, since the width depends on it.
  const half = g.measureText(text).width / 2 + height * 0.035;
  g.fillStyle = '#ffd23f';
  g.beginPath();
  g.roundRect(-half, height * 0.3, half * 2, height * 0.11, height * 0.018);
  g.fill();
  g.fillStyle = '#111111';
  g.fillText(text, 0, height * 0.358);
}
