/** What people choose: how the page and its layers move. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, roundTo } from '../../../shell';
import {
  chipRow,
  type DesignDocument,
  type DesignLayer,
  type DesignPage,
  editDesign,
  editLive,
  IM,
  imSyncPage,
  layerById,
  type RightSection,
  selectedGroup,
  sliderRow,
  typeOf,
} from '../../core';
import { movingTypes } from './film';
import {
  ANIM_IN_KINDS,
  ANIM_LOOP_KINDS,
  type EntranceKind,
  type LoopKind,
  PAGE_ANIM_PRESETS,
  PAGE_TRANSITIONS,
  type PagePreset,
  type PageTransition,
} from './kinds';
import { imPlayer } from './player';
import { animStart, ENTRANCE, entranceOf, hasEntrance, imPageDur } from './timing';

/** The record of the page that is edited, as that stands. */
export function currentPage(doc: DesignDocument): DesignPage {
  // The record can lag behind the open design, so it is synced before anyone reads or changes it.
  // The assertions below count on that as well.
  imSyncPage(doc);
  return doc.pages![doc.cur!]!;
}

const MIXED_TEXTS: readonly EntranceKind[] = ['pop', 'rise'];
const MIXED_OTHERS: readonly EntranceKind[] = ['rise', 'fade', 'pop', 'left', 'zoom'];

function entranceFor(preset: PagePreset, layers: readonly DesignLayer[], place: number): EntranceKind {
  if (preset !== 'mix') return preset;
  const kinds = layers.every(({ type }) => type === 'text') ? MIXED_TEXTS : MIXED_OTHERS;
  // Starts over when the kinds run out: a photo in place 6 gets 6 % 5 = 1, which is fade. A text
  // in place 3 gets 3 % 2 = 1, which is rise.
  return kinds[place % kinds.length]!;
}

/** Layers that stand still have no record at all. */
function setAnimation(layer: DesignLayer, anim: NonNullable<DesignLayer['anim']>): void {
  // Assigned first, because hasEntrance looks at the layer itself. No entrance and no loop then
  // means that the record goes again.
  layer.anim = anim;
  if (!hasEntrance(layer) && (anim.loop ?? 'none') === 'none') delete layer.anim;
}

/**
 * A layer whose type isn't found counts as movable.
 */
const canMove = (layer: DesignLayer) => !typeOf(layer)?.above;

/** Gives every layer of the page that is edited an entrance; the same one to those of a group. */
export function imAnimateAll(preset: PagePreset): void {
  editDesign(({ layers }) => {
    const things = new Map<string, DesignLayer[]>();
    for (const layer of layers.filter(canMove)) {
      // A layer without a group is a thing of its own. The map keeps the order in which things
      // first occur, and that order becomes their place.
      const key = layer.group || layer.id;
      things.set(key, [...(things.get(key) ?? []), layer]);
    }
    for (const [place, members] of [...things.values()].entries()) {
      for (const layer of members) {
        const { loop = 'none' } = layer.anim ?? {};
        // Choosing none takes away the loop too. Any other preset keeps the loop but clears a
        // start that was set by hand.
        if (preset === 'none') delete layer.anim;
        else layer.anim = { in: entranceFor(preset, members, place), dur: ENTRANCE, delay: null, loop };
      }
    }
  });
}

const preview = () => imPlayer(IM.doc?.cur);

const previewButton = () =>
  html`<button class="btn" id="imAnimPlay" @click=${preview}>${icon('play')}Preview</button>`;

const seconds = (value: number) => roundTo(value, 0.1);

/** Clips need more time than what comes in and stays. */
const longestPage = ({ layers }: DesignDocument) =>
  layers.some(({ type }) => movingTypes.find(type)) ? 60 : 20;

function ofPage(doc: DesignDocument): TemplateResult {
  // The defaults serve a design that has no page records yet. The layers are read from the
  // document itself, not from a record.
  const { pages = [], cur = 0 } = doc;
  const choose = (preset: PagePreset) => {
    imAnimateAll(preset);
    if (preset !== 'none') preview();
  };
  const setTransition = (trans: PageTransition) =>
    editDesign((open) => {
      // Looked up in the design that the edit hands over, not in the one the panel was drawn with.
      currentPage(open).trans = trans;
    });
  return html`<p class="note">Animate everything on this page, then download as MP4 or GIF.</p>
    ${chipRow<PagePreset>(PAGE_ANIM_PRESETS, undefined, choose)}
    ${sliderRow({
      ...{ key: 'page.dur', label: 'Page time', min: 1, max: longestPage(doc), step: 0.5, unit: 's' },
      value: seconds(imPageDur({ dur: pages[cur]?.dur, layers: doc.layers })),
      change: (value) =>
        editLive((open) => {
          currentPage(open).dur = value;
        }),
    })}
    ${
      cur > 0
        ? html`<div class="field"><div class="frow"><span>Into this page</span></div>${chipRow<PageTransition>(
            PAGE_TRANSITIONS,
            (pages[cur]?.trans as PageTransition | undefined) ?? 'fade',
            setTransition,
          )}</div>`
        : nothing
    }
    ${previewButton()}`;
}

/** For a layer, or all those of a group. */
function ofLayers(moved: readonly DesignLayer[], { layers }: DesignDocument): TemplateResult {
  // The first layer speaks for all: its values are shown, and choosing an entrance or a loop
  // copies the rest of its record to the others. So the list mustn't be empty.
  const [layer] = moved as [DesignLayer];
  const { anim } = layer;
  const isText = moved.every(({ type }) => type === 'text');
  // The entrance called type is offered only when all the layers are text; one picture in a group
  // hides it.
  const kinds = ANIM_IN_KINDS.filter(([kind]) => kind !== 'type' || isText);
  const chooseEntrance = (kind: EntranceKind) =>
    editDesign(() => {
      for (const one of moved) setAnimation(one, { ...anim, in: kind, dur: anim?.dur || ENTRANCE });
    });
  const chooseLoop = (loop: LoopKind) =>
    editDesign(() => {
      for (const one of moved) setAnimation(one, { ...(anim ?? { in: 'none' }), loop });
    });
  const slider = (
    field: 'delay' | 'dur',
    label: string,
    [min, max]: readonly [min: number, max: number],
    value: number,
  ) =>
    sliderRow({
      ...{ key: `anim.${field}`, label, min, max, step: 0.1, unit: 's', value: seconds(value) },
      change: (to) =>
        editLive(() => {
          for (const { id } of moved) {
            // Each layer is read anew, so a slider changes just its own field and keeps what the
            // other one has set since the panel was drawn. Layers that are gone or have no record
            // are passed over.
            const now = layerById(id);
            if (now?.anim) now.anim = { ...now.anim, [field]: to };
          }
        }),
    });
  return html`${chipRow(kinds, (anim?.in ?? 'none') as EntranceKind, chooseEntrance)}
    ${
      hasEntrance(layer)
        ? [
            slider('delay', 'Starts at', [0, 8], animStart(layers, layer)),
            slider('dur', 'Takes', [0.2, 3], entranceOf(layer)),
          ]
        : nothing
    }
    <div class="field imbelow"><div class="frow"><span>Keep moving</span></div>${chipRow(
      ANIM_LOOP_KINDS,
      (anim?.loop ?? 'none') as LoopKind,
      chooseLoop,
    )}</div>
    ${previewButton()}`;
}

export const ANIMATE: readonly RightSection[] = [
  {
    id: 'animate page',
    order: 900,
    title: 'Animate',
    when: ({ layers, tool }) => layers.length === 0 && tool === 'move',
    body: ({ doc }) => ofPage(doc),
  },
  {
    id: 'animate',
    order: 1080,
    title: 'Animate',
    folded: true,
    // An empty list would pass the check with every, so the one before it has to ask for a
    // selected layer or group. A single layer that can't move hides the section for its whole
    // group.
    when: ({ layer, layers, tool }) =>
      tool === 'move' && (layer !== null || selectedGroup() !== null) && layers.every(canMove),
    body: ({ layers, doc }) => ofLayers(layers, doc),
  },
];
