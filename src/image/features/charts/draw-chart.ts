/** Draws charts from their text, into a box around the origin. Lengths follow the shorter side of the box. */
import { type ChartLayer, isDarkColor, measuringContext } from '../../core';
import { CHART_PALETTES, isRound, USUAL_INK, USUAL_LINES } from './content';
import { type ChartData, chartSeries, chartTicks, formatChartValue } from './data';
import { setLetters, shortened } from './letters';

/**
 * Canvas angles begin at three o'clock and grow clockwise, so a quarter turn back starts the first
 * slice at twelve.
 */
const CLOCK_TOP = -Math.PI / 2;
/** A narrower slice has no room for its share. */
const LEAST_ANGLE = 0.25;
/**
 * The hole's radius as a share of the ring's. The ring then runs from 0.56 to 1, and 0.78, where
 * `drawSlices` writes its shares, is the middle of that; change both together.
 */
const DONUT_HOLE = 0.56;

/**
 * Made once for each drawing and handed to the helpers. `letters` takes its size in units and
 * changes the font of the shared context, so a helper must call it before it measures or writes.
 */
interface Sheet {
  readonly context: CanvasRenderingContext2D;
  readonly layer: ChartLayer;
  readonly data: ChartData;
  /** The size of plain letters. */
  readonly unit: number;
  readonly shorter: number;
  readonly ink: string;
  letters(weight: number, size: number): void;
  colour(index: number): string;
}

/** The size of plain letters in a chart. */
export const letterSize = ({ w, h }: Pick<ChartLayer, 'w' | 'h'>) => Math.max(8, 0.045 * Math.min(w, h));

/**
 * Works from the top down: title and legend each push `top` lower, and the slices or axes get what
 * is left above `h / 2`. Without labels nothing is drawn below them.
 */
export function drawChart(context: CanvasRenderingContext2D, layer: ChartLayer): void {
  const { w, h, kind, title, font, pal = 0, fg: ink = USUAL_INK } = layer;
  const unit = letterSize(layer);
  // A number with no palette behind it takes the first palette rather than failing.
  const palette = CHART_PALETTES[pal] ?? CHART_PALETTES[0]!;
  const sheet: Sheet = {
    context,
    layer,
    data: chartSeries(layer.csv),
    unit,
    shorter: Math.min(w, h),
    ink,
    letters: (weight, size) => setLetters(context, font, weight, size * unit),
    // Colours start again when they run out: in a palette of six, index 6 gets the first colour.
    colour: (index) => palette[index % palette.length]!,
  };
  context.save();
  context.textBaseline = 'middle';
  let top = -h / 2;
  if (title) {
    sheet.letters(700, 1.5);
    context.fillStyle = ink;
    context.fillText(title, -w / 2, top + 0.9 * unit);
    // The title is 1.5 units high around 0.9, so it ends near 1.65; the rest of the 2.4 is the gap
    // below it.
    top += 2.4 * unit;
  }
  const { labels, series } = sheet.data;
  // Slices are coloured by label, so a round chart has a legend even with one series. On axes a
  // single series needs none, as its labels stand at the axis.
  if (layer.legend !== false && (isRound(kind) || series.length > 1)) {
    top = drawLegend(sheet, isRound(kind) ? labels : series.map(({ name }) => name), top);
  }
  if (labels.length > 0) (isRound(kind) ? drawSlices : drawAxes)(sheet, top);
  context.restore();
}

/** Answers where it ends. */
function drawLegend(
  { context, layer, unit, ink, letters, colour }: Sheet,
  names: readonly string[],
  top: number,
) {
  const left = -layer.w / 2;
  let [x, y] = [left, top + 0.6 * unit];
  letters(500, 1);
  for (const [i, name] of names.entries()) {
    const width = context.measureText(name).width + 2.4 * unit;
    // A name that would pass the right edge starts a new row. The first name in a row stays even
    // when it is too wide, or it would leave an empty row behind.
    if (x > left && x + width > layer.w / 2) [x, y] = [left, y + 1.6 * unit];
    context.fillStyle = colour(i);
    context.beginPath();
    context.roundRect(x, y - 0.4 * unit, 0.8 * unit, 0.8 * unit, 0.2 * unit);
    context.fill();
    context.fillStyle = ink;
    context.fillText(name, x + 1.2 * unit, y);
    x += width;
  }
  // `y` is the middle of the last row, so a legend of one row takes 0.6 + 1.4 = 2 units.
  return y + 1.4 * unit;
}

/**
 * Takes the first series alone, and a value below zero counts as nothing. Slices follow each other
 * clockwise, each beginning where the last one ended.
 */
function drawSlices({ context, layer, data, ink, letters, colour }: Sheet, top: number): void {
  const { w, h, kind, center, values: showsValues } = layer;
  const shares = (data.series[0]?.values ?? []).map((value) => Math.max(0, value));
  // When all shares are zero, dividing by 1 gives empty slices instead of NaN angles.
  const total = shares.reduce((sum, share) => sum + share, 0) || 1;
  const middle = (top + h / 2) / 2;
  // A long legend can leave no height, and `arc` throws on a negative radius, hence the zero. With
  // w 400, h 300 and `top` at -100, 250 is free and the radius is 115.
  const radius = (Math.max(0, Math.min(w, h / 2 - top)) / 2) * 0.92;
  const isDonut = kind === 'donut';
  let from = CLOCK_TOP;
  context.textAlign = 'center';
  letters(700, 1);
  for (const [i, share] of shares.entries()) {
    const angle = (share / total) * 2 * Math.PI;
    const to = from + angle;
    context.fillStyle = colour(i);
    context.beginPath();
    // The inner arc runs backwards, so that the outer one can go on from its end and the fill
    // closes a piece of ring. A pie's slice starts at the centre instead.
    if (isDonut) context.arc(0, middle, radius * DONUT_HOLE, to, from, true);
    else context.moveTo(0, middle);
    context.arc(0, middle, radius, from, to);
    context.fill();
    if (showsValues !== false && angle > LEAST_ANGLE) {
      const [between, reach] = [(from + to) / 2, radius * (isDonut ? 0.78 : 0.62)];
      context.fillStyle = isDarkColor(colour(i)) ? '#ffffff' : '#111111';
      // Each share is rounded by itself, so they need not add up to 100: three equal slices say
      // 33% each.
      const text = `${Math.round((share / total) * 100)}%`;
      context.fillText(text, Math.cos(between) * reach, middle + Math.sin(between) * reach);
    }
    from = to;
  }
  if (!isDonut || !center) return;
  letters(800, 2);
  context.fillStyle = ink;
  context.fillText(center, 0, middle);
}

/** Where the values lie, and where each label has its band. */
interface Plot {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
  /**
   * True when values run from left to right and labels stand below each other; `at` then answers
   * an x, otherwise a y.
   */
  readonly isAcross: boolean;
  /**
   * The length one label has along its axis, shared by the bars of all series.
   */
  readonly band: number;
  /** Where a value lies along its axis. */
  at(value: number): number;
  /** Where the value axis begins. */
  readonly least: number;
  /** Only each so many labels have room, and no values then. */
  readonly every: number;
}

/** The least room for a label, in letters of the usual size; with less, some are left out and the others shown whole. */
const LEAST_ROOM = { across: 1, down: 1.8 };
/**
 * In units. Longer labels under an upright chart don't make further ones drop out; they are cut by
 * `shortened`.
 */
const MOST_ROOM = 8;

function drawAxes(sheet: Sheet, top: number): void {
  const { context, layer, data, unit, shorter, ink, letters } = sheet;
  const { w, h, kind, unit: sign, muted = USUAL_LINES } = layer;
  const isAcross = kind === 'hbar';
  const ticks = chartTicks(data);
  // The outer ticks are the ends of the value axis: `share` is 0 at the first and 1 at the last,
  // so the two must differ.
  const [least, most] = [ticks[0]!, ticks.at(-1)!];
  // Set before anything is measured: `widest` and `shortened` go by the context's font, and it
  // stays the same until the labels are written.
  letters(500, 0.9);
  const widest = (texts: readonly string[]) =>
    texts.reduce((width, text) => Math.max(width, context.measureText(text).width), 0);
  // Room at the left, for the labels of sideways bars or for the numbers of the ticks. Labels get
  // at most 35% of the width, so that bars keep the rest.
  const margin = isAcross
    ? Math.min(0.35 * w, widest(data.labels) + unit)
    : widest(ticks.map((tick) => formatChartValue(tick, sign))) + 0.8 * unit;
  const [left, right, bottom] = [-w / 2 + margin, w / 2 - 0.3 * unit, h / 2 - 1.8 * unit];
  // Nothing is left of the box below a long legend.
  if (right <= left || bottom <= top) return;
  const share = (value: number) => (value - least) / (most - least);
  const band = (isAcross ? bottom - top : right - left) / data.labels.length;
  // What a label needs when bands are too narrow. Upright with unit 10, bands of 12 are below 18;
  // if the widest label is 50, `whole` is 60 and every fifth label is written.
  const whole = isAcross ? 1.2 * unit : Math.min(MOST_ROOM * unit, widest(data.labels) + unit);
  const plot: Plot = {
    left,
    right,
    top,
    bottom,
    isAcross,
    least,
    band,
    every: band < unit * (isAcross ? LEAST_ROOM.across : LEAST_ROOM.down) ? Math.ceil(whole / band) : 1,
    // Canvas y grows downwards, so an upright chart counts up from `bottom`.
    at: (value) => (isAcross ? left + share(value) * (right - left) : bottom - share(value) * (bottom - top)),
  };

  context.strokeStyle = muted;
  context.lineWidth = Math.max(1, 0.003 * shorter);
  context.fillStyle = ink;
  context.textAlign = isAcross ? 'center' : 'right';
  for (const tick of ticks) {
    const at = plot.at(tick);
    // The line at zero stays without the grid, as bars start from it.
    if (layer.grid !== false || tick === 0) {
      context.beginPath();
      context.moveTo(isAcross ? at : left, isAcross ? top : at);
      context.lineTo(isAcross ? at : right, isAcross ? bottom : at);
      context.stroke();
    }
    context.save();
    // Multiplied, so that a fainter layer stays fainter; the save and restore around it keep the
    // factor from piling up with each tick.
    context.globalAlpha *= 0.75;
    const text = formatChartValue(tick, sign);
    if (isAcross) context.fillText(text, at, bottom + unit);
    else context.fillText(text, left - 0.4 * unit, at);
    context.restore();
  }

  context.textAlign = isAcross ? 'right' : 'center';
  // A label that stands for several bands may be as wide as all of them together.
  const room = isAcross ? margin - 0.5 * unit : 0.98 * plot.band * plot.every;
  for (const [i, label] of data.labels.entries()) {
    if (i % plot.every > 0) continue;
    const text = shortened(context, label, room);
    const middle = plot.band * (i + 0.5);
    if (isAcross) context.fillText(text, left - 0.5 * unit, top + middle);
    else context.fillText(text, left + middle, bottom + unit);
  }
  (kind === 'line' || kind === 'area' ? drawLines : drawBars)(sheet, plot);
}

function drawLines({ context, layer, data, unit, shorter, ink, letters, colour }: Sheet, plot: Plot): void {
  // An area stands on zero, or on the first tick where the axis begins above it: with ticks from
  // 20 to 60, on 20.
  const base = plot.at(Math.max(plot.least, 0));
  context.lineJoin = 'round';
  context.lineCap = 'round';
  context.lineWidth = Math.max(2, 0.012 * shorter);
  context.textAlign = 'center';
  letters(600, 0.85);
  for (const [k, { values }] of data.series.entries()) {
    const points = values.map((value, i) => [plot.left + plot.band * (i + 0.5), plot.at(value)] as const);
    context.strokeStyle = colour(k);
    context.fillStyle = colour(k);
    if (layer.kind === 'area') {
      context.save();
      context.globalAlpha *= 0.22;
      context.beginPath();
      // Needs at least one value in the series. The outline goes down to `base` at both ends, so
      // the fill closes along it.
      context.moveTo(points[0]![0], base);
      for (const point of points) context.lineTo(...point);
      context.lineTo(points.at(-1)![0], base);
      context.fill();
      context.restore();
    }
    context.beginPath();
    // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
    for (const point of points) context.lineTo(...point);
    context.stroke();
    for (const point of points) {
      context.beginPath();
      context.arc(...point, Math.max(3, 0.014 * shorter), 0, 2 * Math.PI);
      context.fill();
    }
    if (layer.values === false || plot.every > 1) continue;
    context.fillStyle = ink;
    for (const [i, [x, y]] of points.entries()) {
      context.fillText(formatChartValue(values[i]!, layer.unit), x, y - unit);
    }
  }
}

function drawBars({ context, layer, data, unit, shorter, ink, letters, colour }: Sheet, plot: Plot): void {
  const { series } = data;
  // The bars of a label fill 72% of its band, with 14% free on both sides. With a band of 100 and
  // two series, they start at 14 and 50.
  const thickness = (0.72 * plot.band) / series.length;
  const radius = Math.min(0.25 * thickness, 0.012 * shorter);
  const zero = plot.at(0);
  context.textAlign = plot.isAcross ? 'left' : 'center';
  letters(600, 0.85);
  for (const [j, { values }] of series.entries()) {
    for (const [i, value] of values.entries()) {
      const side = plot.band * (i + 0.14) + j * thickness;
      // Sorted, because an upright bar's value has a smaller y than zero, and a negative value
      // lies on the other side; the length is then not negative.
      const [start, end] = [zero, plot.at(value)].sort((a, b) => a - b) as [number, number];
      const [length, width] = [end - start, 0.92 * thickness];
      // A single series gives each label its own colour; several need one colour per series, as
      // the legend shows them.
      context.fillStyle = colour(series.length > 1 ? j : i);
      context.beginPath();
      if (plot.isAcross) context.roundRect(start, plot.top + side, length, width, radius);
      else context.roundRect(plot.left + side, start, width, length, radius);
      context.fill();
      if (layer.values === false || plot.every > 1) continue;
      const text = formatChartValue(value, layer.unit);
      context.fillStyle = ink;
      // `end` is the larger x, so the number of a negative bar stands to the right of the zero
      // line.
      if (plot.isAcross) context.fillText(text, end + 0.4 * unit, plot.top + side + width / 2);
      else context.fillText(text, plot.left + side + width / 2, start - 0.6 * unit);
    }
  }
}

/** A long title, and values beside the last bars, stand out of the box. */
export function chartOverhang(layer: ChartLayer): number {
  const { title = '', center = '', csv, font, kind, w, unit: sign } = layer;
  const unit = letterSize(layer);
  const context = measuringContext();
  const width = (text: string, weight: number, size: number) => {
    setLetters(context, font, weight, size * unit);
    return context.measureText(text).width;
  };
  // Only sideways bars have numbers beyond their ends, and the last tick is as far as the axis
  // goes.
  const most = kind === 'hbar' ? chartTicks(chartSeries(csv)).at(-1)! : 0;
  // Weight and size are those of `drawBars`. The added ".00" leaves room for decimals that a value
  // has and the tick doesn't.
  const value = most ? width(`${formatChartValue(most, sign)}.00`, 600, 0.85) : 0;
  // Title and centre text count only with what is wider than the box: a title of 500 on a box of
  // 400 adds 100.
  return 2 * unit + Math.max(0, width(title, 700, 1.5) - w, width(center, 800, 2) - w) + value;
}
