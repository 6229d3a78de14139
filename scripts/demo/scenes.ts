/** The sample clips and the sample photo, frame by frame. */
import { Bird, Bunny } from './animals';
import { blend, type Canvas2D, chance, ink, type Rgb, rgb, sheet } from './brushes';
import { EVENING, Grass, landscape, NOON } from './landscape';

export interface Scene {
  /**
   * Length of the clip; 0 for a still picture.
   */
  seconds: number;
  /**
   * Paints the whole frame for the given moment. The time comes from the caller, and the film
   * depends on the full cover when it fades one clip over another.
   */
  draw(g: Canvas2D, seconds: number): void;
}

const GREEN = { dark: rgb('#2f5a22'), light: rgb('#a8c95a') };
const WARM_GREEN = { dark: rgb('#3d5a1e'), light: rgb('#c9c65c') };

/** 0 outside, rising to 1 and back between two moments. */
function during(seconds: number, from: number, to: number): number {
  // Also keeps the sine from going negative, where the fractional power would give NaN. Inside,
  // the power makes the curve fuller: a quarter of the way in it is already about 0.79.
  if (seconds <= from || seconds >= to) return 0;
  return Math.sin(((seconds - from) / (to - from)) * Math.PI) ** 0.7;
}

/** Smoothly from 0 to 1 between two moments. */
function after(seconds: number, from: number, to: number): number {
  // Held between 0 and 1, so a finished movement keeps its end value. A quarter of the way in
  // gives about 0.16; from and to must differ.
  const t = Math.max(0, Math.min(1, (seconds - from) / (to - from)));
  return t * t * (3 - 2 * t);
}

/** The edges darker than the middle, as a lens makes them. */
function vignette(g: Canvas2D, width: number, height: number): void {
  // Clear within 0.4 of the height, darkest at 0.7 of the width. At 1280 by 720 the corners lie
  // inside that outer radius, so they stay short of the full 0.34.
  const shade = g.createRadialGradient(
    width / 2,
    height * 0.46,
    height * 0.4,
    width / 2,
    height / 2,
    width * 0.7,
  );
  shade.addColorStop(0, 'rgba(10,20,10,0)');
  shade.addColorStop(1, 'rgba(10,20,10,.34)');
  g.fillStyle = shade;
  g.fillRect(0, 0, width, height);
}

function butterfly(g: Canvas2D, x: number, y: number, size: number, beat: number, colour: string): void {
  g.fillStyle = colour;
  for (const side of [-1, 1]) {
    // The sign picks the side and the size is the wing's spread, from 0.35 to 1, so the wings
    // narrow but never vanish. The absolute value gives two beats to each turn of the angle.
    const open = side * (0.35 + 0.65 * Math.abs(Math.sin(beat)));
    g.beginPath();
    g.ellipse(
      x + open * size * 0.5,
      y - size * 0.28,
      Math.abs(open) * size * 0.55,
      size * 0.5,
      side * 0.5,
      0,
      7,
    );
    g.ellipse(
      x + open * size * 0.4,
      y + size * 0.3,
      Math.abs(open) * size * 0.4,
      size * 0.34,
      side * -0.4,
      0,
      7,
    );
    g.fill();
  }
  g.fillStyle = '#3a2a1c';
  g.beginPath();
  g.ellipse(x, y, size * 0.07, size * 0.42, 0.1, 0, 7);
  g.fill();
}

export function meadow(width: number, height: number): Scene {
  const unit = height / 720;
  const land = landscape(width, height, NOON);
  const field = { ...GREEN, flowers: 0.1 };
  // The strips are 1.3 widths wide because the camera moves right over them. At the end the near
  // one has moved about 141 units, well inside the 384 to spare at 1280 by 720.
  const far = new Grass(width * 1.3, unit, {
    ...field,
    from: height * 0.79,
    to: height * 0.9,
    count: 3800,
    length: 30 * unit,
    seed: 4,
  });
  // Part of this strip has its feet below the picture, so blades rise from the lower edge and no
  // bare ground shows there.
  const near = new Grass(width * 1.3, unit, {
    ...field,
    flowers: 0.13,
    from: height * 0.9,
    to: height * 1.1,
    count: 1900,
    length: 92 * unit,
    seed: 8,
  });
  return {
    seconds: 6.2,
    draw(g, seconds) {
      // Runs from 20 to about 101 units. The grass takes it times 1.05 and 1.4, so it passes
      // faster than the nearest hill and looks closer.
      const shift = 20 * unit + seconds * 13 * unit;
      land.draw(g, shift, seconds);
      far.draw(g, shift * 1.05, seconds);
      near.draw(g, shift * 1.4, seconds);
      // A slower clock for the path, while the wings beat by the real seconds. The first butterfly
      // gets from 0.2 to about 0.62 of the width.
      const flight = seconds * 0.9;
      butterfly(
        g,
        width * (0.2 + flight * 0.075),
        height * (0.66 + Math.sin(flight * 2.3) * 0.045),
        17 * unit,
        seconds * 13,
        '#fff6d8',
      );
      butterfly(
        g,
        width * (0.82 - flight * 0.05),
        height * (0.72 + Math.sin(flight * 2.9 + 1) * 0.035),
        14 * unit,
        seconds * 15 + 1,
        '#f6a13c',
      );
      vignette(g, width, height);
    },
  };
}

/** What lies behind an animal, far out of focus: greens and lights. */
function blurredGarden(
  width: number,
  height: number,
  colours: readonly Rgb[],
  seed: number,
): HTMLCanvasElement {
  const random = chance(seed);
  // A fifth larger than the picture each way. Callers place it a tenth up and to the left, which
  // keeps the softened rim and any sway out of sight.
  const g = sheet(width * 1.2, height * 1.2);
  const ground = g.createLinearGradient(0, 0, 0, g.canvas.height);
  colours.forEach((colour, i) => {
    ground.addColorStop(i / (colours.length - 1), ink(colour));
  });
  g.fillStyle = ground;
  g.fillRect(0, 0, g.canvas.width, g.canvas.height);
  // The filter works on each fill as it is painted, so this wide blur melts the 60 patches into
  // the ground.
  g.filter = `blur(${height / 24}px)`;
  for (let i = 0; i < 60; i++) {
    const colour = colours[Math.floor(random() * colours.length)]!;
    g.fillStyle = ink(blend(colour, random() > 0.5 ? [255, 250, 215] : [20, 50, 20], random() * 0.5), 0.5);
    g.beginPath();
    g.ellipse(
      random() * g.canvas.width,
      random() * g.canvas.height,
      height * 0.16 * random(),
      height * 0.13 * random(),
      0,
      0,
      7,
    );
    g.fill();
  }
  // A blur ten times smaller for the lights, which therefore stay visible as discs.
  g.filter = `blur(${height / 240}px)`;
  for (let i = 0; i < 46; i++) {
    g.fillStyle = ink(random() > 0.5 ? [255, 248, 205] : [226, 240, 190], 0.05 + random() * 0.14);
    g.beginPath();
    g.arc(
      random() * g.canvas.width,
      random() * g.canvas.height * 0.8,
      height * (0.012 + random() * 0.045),
      0,
      7,
    );
    g.fill();
  }
  g.filter = 'none';
  return g.canvas;
}

export function birdOnBranch(width: number, height: number): Scene {
  const unit = height / 720;
  const behind = blurredGarden(width, height, ['#a9cfe0', '#cfe2c4', '#9dbf7c', '#6f9a55'].map(rgb), 17);
  const bird = new Bird();
  const random = chance(77);
  // Places are fractions of a branch 1280 long. The filter clears about 461 to 794, where the bird
  // sits at 640.
  const blossoms = Array.from({ length: 30 }, () => ({
    at: random(),
    off: (random() - 0.5) * 66,
    size: 13 + random() * 11,
    turn: random() * 3,
  })).filter(({ at }) => at < 0.36 || at > 0.62);
  const bark = Array.from({ length: 420 }, () => ({
    x: random() * 1340 - 30,
    off: random() * 2 - 1,
    length: 16 + random() * 60,
    light: random(),
  }));
  const petals = Array.from({ length: 9 }, () => ({
    x: random(),
    start: random() * 6,
    speed: 0.6 + random() * 0.5,
  }));

  return {
    seconds: 5.7,
    draw(g, seconds) {
      // The sway of 8 units either way is far less than the margin of the sheet.
      g.drawImage(behind, -width * 0.1 + Math.sin(seconds * 0.3) * 8 * unit, -height * 0.1);
      g.save();
      // From here to the restore, coordinates are those of a picture 1280 by 720.
      g.scale(unit, unit);
      // The branch gives way a little when the bird moves on it.
      const sway = Math.sin(seconds * 1.1) * 4 + Math.sin(seconds * 2.7) * 1.5;
      // The branch climbs to the right and droops at both ends: without sway it lies at about 592
      // on the left, 560 in the middle and 476 on the right. The sway grows with x, so the left
      // end stays still as if it were fixed there.
      const branchY = (x: number) => 560 - (x - 640) * 0.09 - ((x - 640) / 640) ** 2 * 26 + sway * (x / 1280);
      g.lineCap = 'round';
      paintBark(g, branchY, bark);
      for (const { at, off, size, turn } of blossoms) {
        const x = at * 1280;
        const y = branchY(x) + off;
        g.strokeStyle = '#6d4d33';
        g.lineWidth = 3.5;
        g.beginPath();
        // The stalk starts on the middle line of the branch, so both it and the flower ride on the
        // sway.
        g.moveTo(x - 12, branchY(x));
        g.quadraticCurveTo(x - 4, y, x, y);
        g.stroke();
        blossom(g, x, y, size, turn + sway * 0.01);
      }
      // It looks round, sings twice, and looks round again.
      const song = during(seconds, 1.5, 2.7) + during(seconds, 3.5, 5);
      // The two songs do not overlap, so song stays within 0 and 1. The trill shakes it between a
      // tenth and the full value about 5.4 times a second, and drives beak, tail and breath
      // together.
      const trill = song * (0.55 + 0.45 * Math.sin(seconds * 34));
      // Half the branch is about 12.5 thick here, so 12 above its middle sets the bird on the
      // upper edge. Taking the height from branchY makes it ride along.
      g.translate(640, branchY(640) - 12);
      g.scale(1.28, 1.28);
      // The finished turns of the head add up: 0.14, then -0.06 from 1.4 seconds, then 0.1 from
      // 5.5, with the song dipping it further. Taking a short pulse from 1 makes a blink of 0.16
      // seconds.
      bird.draw(g, {
        head:
          -0.16 * song +
          0.14 * after(seconds, 0.4, 0.6) -
          0.2 * after(seconds, 1.2, 1.4) +
          0.16 * after(seconds, 5.3, 5.5),
        tail: 0.07 * Math.sin(seconds * 9) * during(seconds, 0.5, 1.3) + 0.05 * trill,
        beak: Math.max(0, trill),
        eyes: 1 - during(seconds, 3, 3.16) - during(seconds, 5.7, 5.86),
        breath: 0.5 + 0.5 * Math.sin(seconds * 3.4) + trill * 0.4,
      });
      // The petals are placed in real pixels, so the scale has to be gone first.
      g.restore();
      for (const { x, start, speed } of petals) {
        // 0 is the top edge and 1 the bottom; the way on to 1.1 lets a petal leave before it
        // starts again. With start 3 and speed 1, second 4 gives 1.4 % 1.1, so 0.3 of the way
        // down.
        const fall = ((seconds + start) * speed * 0.2) % 1.1;
        g.fillStyle = 'rgba(255,232,238,.85)';
        g.beginPath();
        g.ellipse(
          width * (x + Math.sin(fall * 9 + start) * 0.025),
          height * fall,
          7 * unit,
          4 * unit,
          fall * 9 + start,
          0,
          7,
        );
        g.fill();
      }
      vignette(g, width, height);
    },
  };
}

interface BarkLine {
  x: number;
  /** -1 on the upper edge of the branch, 1 on the lower. */
  off: number;
  length: number;
  /**
   * From 0 to 1; makes the line both paler and thicker.
   */
  light: number;
}

/** A branch that grows thinner to the right. */
function paintBark(g: Canvas2D, middle: (x: number) => number, lines: readonly BarkLine[]): void {
  // Half the thickness: 17 at the left edge of the picture, about 8 at the right.
  const half = (x: number) => 17 - x * 0.007;
  g.fillStyle = '#4d3626';
  g.beginPath();
  // Along the upper edge to the right, then back along the lower one, so the fill closes a band.
  // On an empty path the first lineTo only sets the starting point.
  for (let x = -30; x <= 1320; x += 15) g.lineTo(x, middle(x) - half(x) - Math.sin(x * 0.05) * 1.6);
  for (let x = 1320; x >= -30; x -= 15) g.lineTo(x, middle(x) + half(x) + Math.sin(x * 0.037) * 1.6);
  g.fill();
  for (const { x, off, length, light } of lines) {
    // Light falls from above: with light at 0.2, a line on the upper edge gets 0.82 and one on the
    // lower edge only 0.07.
    const lit = Math.max(0, -off) * 0.75 + light * 0.35;
    g.strokeStyle = ink(blend([52, 35, 25], [196, 158, 118], lit), 0.75);
    g.lineWidth = 1.5 + light * 2;
    g.beginPath();
    // The 1.5 keeps the lines off the very edge of the bark.
    g.moveTo(x, middle(x) + off * (half(x) - 1.5));
    g.lineTo(x + length, middle(x + length) + off * (half(x + length) - 1.5));
    g.stroke();
  }
}

function blossom(g: Canvas2D, x: number, y: number, size: number, turn: number): void {
  for (let i = 0; i < 5; i++) {
    // 1.257 is a fifth of a full turn.
    const angle = turn + i * 1.257;
    g.fillStyle = i % 2 ? '#ffeef2' : '#ffdce6';
    g.beginPath();
    g.ellipse(
      x + Math.cos(angle) * size * 0.58,
      y + Math.sin(angle) * size * 0.58,
      size * 0.56,
      size * 0.42,
      angle,
      0,
      7,
    );
    g.fill();
  }
  g.fillStyle = '#e58aa4';
  g.beginPath();
  g.arc(x, y, size * 0.22, 0, 7);
  g.fill();
  g.fillStyle = '#f7d36a';
  // The 0.6 is about half the step between petals, so the dots sit in the gaps, just outside the
  // heart.
  for (let i = 0; i < 5; i++) {
    g.beginPath();
    g.arc(
      x + Math.cos(turn + i * 1.257 + 0.6) * size * 0.36,
      y + Math.sin(turn + i * 1.257 + 0.6) * size * 0.36,
      size * 0.07,
      0,
      7,
    );
    g.fill();
  }
}

export function bunnyInGrass(width: number, height: number): Scene {
  const unit = height / 720;
  const behind = blurredGarden(width, height, ['#f4e3b0', '#dcd68c', '#a9b95b', '#6f8a38'].map(rgb), 29);
  const bunny = new Bunny();
  const field = { ...WARM_GREEN, flowers: 0.07 };
  const back = new Grass(width * 1.2, unit, {
    ...field,
    from: height * 0.84,
    to: height * 0.93,
    count: 1300,
    length: 120 * unit,
    seed: 14,
  });
  // These feet stand on or below the lower edge, so only the upper blades show in front of the
  // bunny. With the back strip behind it, the animal sits in the grass and not on it.
  const front = new Grass(width * 1.2, unit, {
    ...field,
    flowers: 0.1,
    from: height * 1.0,
    to: height * 1.12,
    count: 620,
    length: 150 * unit,
    seed: 15,
  });
  return {
    seconds: 6.1,
    draw(g, seconds) {
      // A slow zoom that reaches about 1.05 at the end of the clip.
      const closer = 1 + seconds * 0.008;
      g.save();
      // Moving there, scaling and moving back keeps this point fixed, so the zoom closes in on the
      // animal and not on the corner.
      g.translate(width / 2, height * 0.6);
      g.scale(closer, closer);
      g.translate(-width / 2, -height * 0.6);
      g.drawImage(behind, -width * 0.1, -height * 0.1);
      // A fixed shift hides the strip's left end; on the right it still reaches 0.12 of a width
      // past the picture.
      back.draw(g, width * 0.08, seconds);
      // A second save, so that the bunny's scale ends before the front grass while the zoom goes
      // on.
      g.save();
      g.translate(width * 0.5, height * 0.985);
      g.scale(unit * 1.42, unit * 1.42);
      // Three spells without overlap, the last still running when the clip ends. Multiplied by a
      // fast sine they make the nose twitch about four times a second.
      const sniff = during(seconds, 0.3, 2.2) + during(seconds, 3, 4.4) + during(seconds, 5, 6.4);
      bunny.draw(g, {
        leftEar: 0.3 * during(seconds, 1.1, 1.6) + 0.05 * Math.sin(seconds * 1.3),
        rightEar: 0.36 * during(seconds, 2.6, 3.2) + 0.22 * during(seconds, 3.3, 3.6),
        head: 0.09 * after(seconds, 2.4, 3) - 0.14 * after(seconds, 4.4, 5),
        eyes: 1 - during(seconds, 1.9, 2.06) - during(seconds, 4.5, 4.66),
        nose: sniff * Math.sin(seconds * 26),
        breath: 0.5 + 0.5 * Math.sin(seconds * 4),
      });
      g.restore();
      front.draw(g, width * 0.1, seconds);
      // The zoom ends here, so the dark edges stay fixed to the frame.
      g.restore();
      vignette(g, width, height);
    },
  };
}

/** The sample photo: the bunny in the open meadow, for cutting out, filters and text. */
export function bunnyPhoto(width: number, height: number): Scene {
  const unit = height / 720;
  const land = landscape(width, height, EVENING);
  const bunny = new Bunny(21);
  const field = { ...GREEN, flowers: 0.12 };
  const far = new Grass(width * 1.2, unit, {
    ...field,
    from: height * 0.76,
    to: height * 1.0,
    count: 7000,
    length: 36 * unit,
    seed: 41,
  });
  const front = new Grass(width * 1.2, unit, {
    ...field,
    from: height * 0.97,
    to: height * 1.08,
    count: 1100,
    length: 74 * unit,
    seed: 42,
  });
  return {
    seconds: 0,
    // Takes no time: wind and pose are set to fixed moments, so the photo comes out the same at
    // each call.
    draw(g) {
      // Land and far grass are first joined on a sheet of their own, so that one blur can soften
      // them as a single picture.
      const distant = sheet(width, height);
      land.draw(distant, 60 * unit, 0);
      far.draw(distant, 60 * unit, 0.4);
      g.drawImage(distant.canvas, 0, 0);
      // Blurred, the picture's edge fades: the sharp one stays behind it.
      g.filter = `blur(${2.2 * unit}px)`;
      g.drawImage(distant.canvas, 0, 0);
      g.filter = 'none';
      g.save();
      g.translate(width * 0.6, height * 0.955);
      // The shadow is measured in units and lies under the animal, so it comes before the scale
      // and before the bunny.
      g.fillStyle = 'rgba(24,44,12,.35)';
      g.beginPath();
      g.ellipse(10 * unit, 2 * unit, 190 * unit, 20 * unit, 0, 0, 7);
      g.fill();
      g.scale(unit * 1.2, unit * 1.2);
      bunny.draw(g, { leftEar: 0.02, rightEar: 0.3, head: -0.06, eyes: 1, nose: 0, breath: 0.4 });
      g.restore();
      // Painted after the blur is switched off: sharp grass in front of the feet, soft grass
      // behind.
      front.draw(g, 80 * unit, 0.9);
      vignette(g, width, height);
    },
  };
}
