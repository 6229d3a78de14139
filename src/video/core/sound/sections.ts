/** The sound's parts of the inspector. */
import { html, type TemplateResult } from 'lit-html';
import { counted, hintText, showToast } from '../../../shell';
import { fmtPercent, sliderField } from '../inspector/fields';
import { itemsOf } from '../items';
import { edit } from '../project/undo';
import { type Inspected, inspectorBlocks, inspectorSections } from '../tables';
import type { SoundItem, TimelineClip } from '../types';
import { isPulsing, vBeatPulse, vBeats } from './beats';
import { removeVolumePoints } from './volume-line';

type Sounding = TimelineClip | SoundItem;

/**
 * Values above 0 get a plus sign, while 0 and negative ones are printed as they come: 3 gives "+3
 * dB", 0 gives "0 dB", -4.5 gives "-4.5 dB".
 */
const decibels = (value: number) => `${value > 0 ? '+' : ''}${value} dB`;

/**
 * Bands and compressor that were never set are shown as 0, the value that `hasEqOrComp` takes as
 * no change. `kind` is needed only for the button, which must know in which list to look for the
 * item's neighbours.
 */
function eqFields(item: Sounding, kind: 'v1' | 'ovl' | 'audio'): TemplateResult {
  const band = (id: 'lo' | 'mid' | 'hi', label: string) =>
    sliderField(`eq.${id}`, label, -12, 12, 0.5, item.eq?.[id] ?? 0, decibels(item.eq?.[id] ?? 0));
  return html`${band('lo', 'Bass')}${band('mid', 'Middle')}${band('hi', 'Treble')}
    ${sliderField('comp', 'Compressor', 0, 1, 0.01, item.comp ?? 0, fmtPercent(item.comp ?? 0))}
    <button class="btn" @click=${() => useOnTrack(item, kind)}>Use on the whole track</button>`;
}

function useOnTrack(item: Sounding, kind: 'v1' | 'ovl' | 'audio'): void {
  // Items without a `lane` property compare as undefined, so they match each other and no item
  // that has a lane number.
  const lane = 'lane' in item ? item.lane : undefined;
  const same = (itemsOf(kind) as Sounding[]).filter(
    (other) => ('lane' in other ? other.lane : undefined) === lane,
  );
  // One edit spans the whole loop. Each item gets an `eq` object of its own, so that a later
  // change to one leaves the others alone; bands that the source item lacks are written as 0 and
  // replace what the other item had.
  edit(() => {
    for (const other of same)
      Object.assign(other, { eq: { lo: 0, mid: 0, hi: 0, ...item.eq }, comp: item.comp ?? 0 });
  });
  showToast(`Applied to ${counted(same.length, 'item')} on this track`);
}

/**
 * Whatever is neither an overlay nor an audio item, also when there is no `ref`, counts as the
 * main track.
 */
const kindOf = ({ ref }: Inspected) => (ref?.kind === 'ovl' || ref?.kind === 'audio' ? ref.kind : 'v1');

/**
 * Until beats are known there is only the button that looks for them; tempo, snapping and cutting
 * all need `beats`.
 */
function beatBody({ item }: Inspected): TemplateResult {
  const sound = item as SoundItem;
  if (!sound.beats) return html`<button class="btn" @click=${() => vBeats(sound)}>Find the beat</button>`;
  // Read at the click, not while rendering, so the choice made last is used. Without the select or
  // a usable number it falls back to 2, the option selected at first.
  const every = () => Number(document.querySelector<HTMLSelectElement>('#vpBeatN')?.value) || 2;
  return html`<p class="muted">${Math.round(sound.beats.bpm)} BPM</p>
    <label class="check"><input type="checkbox" data-p="beatSnap" .checked=${Boolean(sound.beatSnap)}>Snap edits to the beat</label>
    <div class="field"><div class="frow"><label for="vpBeatN">Cut every</label></div><select id="vpBeatN">
      <option value="1">Beat</option><option value="2" selected>2 beats</option>
      <option value="4">Bar (4 beats)</option><option value="8">2 bars</option></select></div>
    <div class="btnrow"><button class="btn" @click=${() => vBeats(sound, 'fit', every())}>Cut clips to the beat</button>
      <button class="btn" @click=${vBeatPulse}>${isPulsing() ? 'Stop the beat pulse' : 'Pulse the video on the beat'}</button></div>`;
}

export function addSoundSections(): void {
  inspectorSections.add(
    {
      id: 'eq',
      order: 1000,
      panels: ['audio', 'video'],
      title: 'EQ and compressor',
      // The audio panel has this section for whatever is selected there; the video panel only when
      // the clip's media has sound.
      shown: ({ panel, media }) => panel === 'audio' || Boolean(media?.hasAudio),
      body: (shown) => eqFields(shown.item as Sounding, kindOf(shown)),
    },
    { id: 'beat', order: 1100, panels: ['audio'], title: 'Beat', body: beatBody },
  );
  // The same hint goes into a different section of each panel, and the panel's name in the id
  // keeps the two blocks apart.
  for (const [sec, panel] of [
    ['audio', 'audio'],
    ['speed', 'video'],
  ] as const) {
    inspectorBlocks.add({
      id: `volume-${panel}`,
      sec,
      panels: [panel],
      order: 100,
      shown: ({ media }) => panel === 'audio' || Boolean(media?.hasAudio),
      body: ({ item }) => volumeHint(item as Sounding),
    });
  }
}

/**
 * The button for removing points appears only once there is at least one, and then carries their
 * number.
 */
function volumeHint(item: Sounding): TemplateResult {
  const count = item.vk?.length ?? 0;
  return html`<p class="hint">${hintText('Drag the line on the clip to change volume. Ctrl+click it to add a point; double-click a point to remove it.')}</p>
    ${count > 0 ? html`<button class="btn" @click=${() => removeVolumePoints(item)}>Remove volume points (${count})</button>` : ''}`;
}
