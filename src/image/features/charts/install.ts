/** Charts and tables: layers that are drawn from what somebody typed, and stay text. */
import * as v from 'valibot';
import { publish } from '../../../shell';
import {
  alignment,
  type ChartLayer,
  colour,
  drawAsOne,
  fontName,
  type LayerType,
  layerTypes,
  leftSections,
  loadDesignFont,
  rightSections,
  someNumber,
  type TableLayer,
  typeInProperties,
} from '../../core';
import { imAddChart, imAddTable } from './add';
import { CHART_KINDS, CHART_PALETTES } from './content';
import { chartOverhang, drawChart } from './draw-chart';
import { drawTable } from './draw-table';
import { CHART_BUTTONS, CHART_FIELDS } from './panels';

/**
 * Lets both null and a missing field through; the table panel stores null when its background is
 * switched off.
 */
const maybe = v.nullish;
/**
 * "imCsv" is the id of the cells' box in both panels, so one handler serves charts and tables.
 */
const typeCells = () => typeInProperties('imCsv');
/**
 * Column widths and margins come from measured letters, so the font has to be loaded for them to
 * be right.
 */
const ready = ({ font }: ChartLayer | TableLayer) => loadDesignFont(font ?? 'Inter');

/** With its shadow, it is one thing: letters cast none onto the bars below them. */
function paintWhole<T extends ChartLayer | TableLayer>(
  draw: (context: CanvasRenderingContext2D, layer: T) => void,
  overhang: (layer: T) => number,
) {
  return (context: CanvasRenderingContext2D, layer: T): void => {
    if (!layer.shadow) {
      draw(context, layer);
      return;
    }
    // The layer is centred on the origin and can stand out on either side, so the box grows by
    // twice the overhang.
    const beyond = 2 * overhang(layer);
    const box = { w: layer.w + beyond, h: layer.h + beyond };
    drawAsOne(context, box, (own) => draw(own, layer));
  };
}

/**
 * An unknown kind becomes a bar chart instead of failing the check, and `pal` must be an index
 * into the palettes. Only `csv` has to be there.
 */
const chart: LayerType<'chart'> = {
  id: 'chart',
  name: 'Chart',
  sign: '▥',
  fields: {
    kind: v.fallback(v.picklist(CHART_KINDS.map(({ kind }) => kind)), 'bar'),
    csv: v.string(),
    pal: maybe(v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(CHART_PALETTES.length - 1))),
    fg: maybe(colour),
    muted: maybe(colour),
    font: maybe(fontName),
    title: maybe(v.string()),
    unit: maybe(v.string()),
    center: maybe(v.string()),
    legend: maybe(v.boolean()),
    grid: maybe(v.boolean()),
    values: maybe(v.boolean()),
  },
  paint: paintWhole(drawChart, chartOverhang),
  overhang: chartOverhang,
  ready,
  doublePress: typeCells,
  colours: ['fg', 'muted'],
};

/**
 * Cells are shortened to their columns, so a small fixed overhang is enough here, where a chart
 * has to measure its words.
 */
const table: LayerType<'table'> = {
  id: 'table',
  name: 'Table',
  sign: '▤',
  fields: {
    csv: v.string(),
    header: maybe(v.boolean()),
    stripe: maybe(v.boolean()),
    lines: maybe(v.boolean()),
    align: maybe(alignment),
    fg: maybe(colour),
    hdr: maybe(colour),
    bgc: maybe(colour),
    line: maybe(colour),
    size: maybe(someNumber),
    font: maybe(fontName),
  },
  paint: paintWhole(drawTable, () => 2),
  ready,
  doublePress: typeCells,
  lengths: ['size'],
  colours: ['fg', 'hdr', 'bgc', 'line'],
};

/**
 * Makes both layer types known, adds their sections to the panels, and publishes the two functions
 * that add them.
 */
export function installCharts(): void {
  layerTypes.add(chart, table);
  leftSections.add(CHART_BUTTONS);
  rightSections.add(...CHART_FIELDS);
  publish('__velmoranImage', { imAddChart, imAddTable });
}
