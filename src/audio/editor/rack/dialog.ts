/** The dialog of one effect: its settings, how the result sounds, and the button that applies it. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type DialogButton, type DialogHandle, formatTime, openDialog, showToast } from '../../../shell';
import {
  type EffectDef,
  type EffectId,
  effectOf,
  type ParamValue,
  readParamValues,
  renderParamFields,
} from '../../dsp';
import { isStillOpen } from '../edit';
import { stopPlayback } from '../playback';
import { A, chosenPart } from '../state';
import { applyFx, effectTarget, rangeOf } from './apply';
import { Listening } from './listening';
import { learnNoise, noiseNote } from './noise-sample';

/**
 * Lets a caller open an effect with settings of its own and chain another effect's dialog behind
 * it.
 */
interface EffectStart {
  /** In place of those that the dialog remembers. */
  values: Readonly<Record<string, ParamValue>>;
  /** The effect whose dialog comes when this one has been applied. */
  next: EffectId;
}

type Values = Record<string, ParamValue>;

/** The preset that the settings stand at; -1 when they are the user's own. */
export function presetOf(effect: EffectDef, values: Readonly<Values>): number {
  // Strings and switches must be identical. Numbers may differ by a rounding error, so
  // 0.30000000000000004 still matches 0.3; a missing value becomes NaN and never matches a number.
  const alike = (one: ParamValue | undefined, other: ParamValue) =>
    one === other || Math.abs(Number(one) - Number(other)) <= 1e-6;
  // Only the settings that a preset names are compared, and the first preset that fits wins.
  return (effect.presets ?? []).findIndex(([, wanted]) =>
    Object.entries(wanted).every(([id, value]) => alike(values[id], value)),
  );
}

/**
 * Writes the chosen preset into the caller's `values` object itself, then reports through
 * `onChosen`.
 */
function presetField(effect: EffectDef, values: Values, onChosen: () => void): TemplateResult | typeof nothing {
  const { presets } = effect;
  if (!presets) return nothing;
  const choose = ({ target }: Event) => {
    const chosen = (target as HTMLSelectElement).value;
    // Choosing "Custom" leaves the settings as they are.
    if (chosen === '') return;
    Object.assign(values, presets[Number(chosen)]?.[1]);
    onChosen();
  };
  const current = presetOf(effect, values);
  // `live` compares with what the select shows now. The user changes it without lit-html knowing,
  // so a comparison with the last rendered value could leave the wrong entry standing.
  return html`<div class="field"><div class="frow"><label for="fxPreset">Preset</label></div>
    <select id="fxPreset" .value=${live(current < 0 ? '' : String(current))} @change=${choose}>
      <option value="">Custom</option>
      ${presets.map(([name], i) => html`<option value=${i} ?selected=${i === current}>${name}</option>`)}
    </select></div>`;
}

/**
 * The fields, the preview and the final apply share the one `values` object, which is why it is
 * changed in place and never replaced.
 */
function openEffectDialog(id: string, effect: EffectDef, start?: EffectStart): void {
  const { ch, sr } = A;
  if (!ch) return;
  stopPlayback();
  const params = effect.params ?? [];
  const [a, b] = effectTarget(effect);
  // Later spreads win: a default of 0, a remembered 3 and a 5 from `start` open the dialog at 5.
  const values: Values = {
    ...Object.fromEntries(params.map((param) => [param.id, param.value])),
    ...A.fxMem[id],
    ...start?.values,
  };
  // Tells the measuring that the dialog has closed, and keeps a late result from updating it.
  const closing = new AbortController();
  let info = effect.info ? 'Measuring…' : '';
  let learning = false;

  const update = () => dialog.update();
  const listening = new Listening(effect, values, update);
  // For a finished change: the preview is refreshed too, whereas `readControls` only redraws while
  // a control is moving.
  const changed = () => {
    update();
    listening.refresh();
  };
  const readControls = () => {
    Object.assign(values, readParamValues(dialog.ov, params));
    update();
  };
  const learn = async () => {
    // A first recording, which is selected when it has ended, has more than that in it, unless somebody selects it all.
    if (!A.sel || (!chosenPart() && A.sel.b - A.sel.a === A.len)) {
      showToast('Select a part with only noise first.');
      return;
    }
    // Disables the button until the learning has ended, and the second update brings it back with
    // the new note.
    learning = true;
    update();
    const learned = await learnNoise();
    learning = false;
    update();
    if (learned) listening.refresh();
  };

  const body = () => html`
    ${presetField(effect, values, changed)}
    ${effect.learnsNoise ? html`<p class="note" id="nrNote">${noiseNote()}</p>` : nothing}
    ${
      params.length > 0
        ? html`<div class="fields" @input=${readControls} @change=${changed}>${renderParamFields(params, values)}</div>`
        : nothing
    }
    ${info ? html`<p class="note" id="fxInfo">${info}</p>` : nothing}
    ${listening.bar()}`;
  // Built anew on each call, so that the preview button's label and the disabled state follow
  // `listening.on` and `learning`.
  const buttons = (): DialogButton[] => [
    ...(effect.learnsNoise
      ? [
          {
            label: 'Use selection as noise sample',
            cls: 'left',
            id: 'nrGrab',
            disabled: learning,
            onClick: learn,
          },
        ]
      : []),
    { label: 'Cancel', onClick: (close) => close() },
    { label: listening.on ? 'Stop preview' : 'Preview', id: 'fxPrev', onClick: () => listening.toggle() },
    {
      label: 'Apply',
      cls: 'primary',
      onClick(close) {
        // A copy, so that the remembered settings don't share an object with this dialog.
        A.fxMem[id] = { ...values };
        close();
        // Another clip may have been opened meanwhile; the effect then isn't applied to it.
        if (isStillOpen(ch)) void apply();
      },
    },
  ];
  const dialog: DialogHandle = openDialog({
    title: effect.label,
    // Read at each update: what noise was learned from isn't selected any more.
    get sub() {
      const [from, to, whole] = effectTarget(effect);
      if (whole) return 'Whole clip';
      return html`Selection <span class="mono">${formatTime(from / sr)} – ${formatTime(to / sr)}</span>`;
    },
    width: effect.learnsNoise ? 560 : undefined,
    body,
    buttons,
    // However the dialog closes, the measuring is aborted and the listening ended.
    onClose() {
      closing.abort();
      listening.end();
    },
  });

  // The next dialog opens only when the clip has really changed, so a failed or cancelled effect
  // ends the chain. It opens without start values.
  const apply = async () => {
    if ((await applyFx(id, values)) && start) openFx(start.next);
  };
  const tell = (line: string) => {
    if (closing.signal.aborted) return;
    info = line;
    update();
  };
  // An effect without `info` skips the whole chain. A failed measurement empties the line, which
  // removes the note instead of leaving "Measuring…" there.
  effect.info?.(rangeOf(ch, a, b), sr, closing.signal).then(tell, () => tell(''));
}

/** Opens an effect's dialog on the clip, or applies it at once when it has no settings. */
export function openFx(id: string, start?: EffectStart): void {
  // Checked before the effect is looked up, so even an effect with its own dialog needs a clip
  // with samples.
  if (!A.ch || A.len === 0) {
    showToast('Open a file first.');
    return;
  }
  const effect = effectOf(id);
  if (!effect) return;
  // An effect's own dialog comes first, then applying at once with no values, and the general
  // dialog is what remains.
  if (effect.open) effect.open();
  else if (effect.direct) void applyFx(id, {});
  else openEffectDialog(id, effect, start);
}
