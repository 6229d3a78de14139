/** The dialog with a track's own effects and its group. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { fmtPercent, openDialog, tickRow } from '../../shell';
import { isGroup } from './buses';
import { mixEdited } from './history';
import { restartMix } from './playback';
import { type GroupNumber, type MixTrack, MX, type TrackFx } from './state';
import { formatDb } from './track-text';

/** The sound follows this long after the last change. */
const QUIET_MS = 120;

const GROUPS: readonly GroupNumber[] = [1, 2, 3];

/**
 * Leaves the fields that hold numbers, so one slider function can write any of them. The low cut
 * is a boolean and has a tick row instead.
 */
type AmountKey = Exclude<keyof TrackFx, 'hp'>;

/**
 * The upper end of 12 dB and the 0 to 1 of AMOUNT agree with the limits in snapshot.ts. A wider
 * range here would be clamped when a project is read back.
 */
const TONE = { min: -12, max: 12, step: 0.5, show: formatDb };
const AMOUNT = { min: 0, max: 1, step: 0.05, show: fmtPercent };
const SLIDERS: readonly { key: AmountKey; label: string; range: typeof TONE }[] = [
  { key: 'lo', label: 'Bass', range: TONE },
  { key: 'mid', label: 'Middle', range: TONE },
  { key: 'hi', label: 'Treble', range: TONE },
  { key: 'comp', label: 'Compressor', range: AMOUNT },
  { key: 'rev', label: 'Reverb', range: AMOUNT },
  { key: 'dly', label: 'Echo', range: AMOUNT },
];

/**
 * The controls write straight into the track and MX.groups, so there is nothing to apply or cancel
 * at the end. What is delayed is only the restart of the sound and the step to undo, and both
 * share one timer.
 */
export function openTrackEffects(track: MixTrack): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Something was changed that is no step to undo yet. */
  let isUnsettled = false;
  // Runs from the timer, from Reset and on closing. Clearing the timer first keeps a pending run
  // from following and recording the same change twice.
  const settle = () => {
    clearTimeout(timer);
    isUnsettled = false;
    mixEdited();
    restartMix();
  };
  /** A slider that is held is heard, and becomes one step when it is let go. */
  const changed = (isHeld = false) => {
    // Stays true after a held slider has only restarted the sound. Just settle() resets it, so
    // closing the dialog still knows that a step is missing.
    isUnsettled = true;
    // `dialog` is declared further down. That works because this runs only from control events,
    // when openDialog has long returned.
    dialog.update();
    clearTimeout(timer);
    // Each call replaces the one before. Input events 50 ms apart restart nothing until 120 ms
    // after the last; the change event on release then puts settle in place of a restart that is
    // still waiting.
    timer = setTimeout(isHeld ? restartMix : settle, QUIET_MS);
  };
  const change = (fx: TrackFx) => {
    // Builds a new object, so whatever still holds the earlier one keeps its old values. Spreading
    // null gives nothing: from null, { lo: 3 } becomes just { lo: 3 }.
    track.fx = { ...track.fx, ...fx };
  };

  const slider = (
    id: string,
    label: string,
    { min, max, step, show }: typeof TONE,
    value: number,
    set: (value: number) => void,
  ) => html`<div class="field">
    <div class="frow"><label for=${id}>${label}</label><output id="${id}-o">${show(value)}</output></div>
    <input type="range" id=${id} min=${min} max=${max} step=${step} .value=${String(value)}
      @input=${(event: Event) => {
        set((event.target as HTMLInputElement).valueAsNumber);
        changed(true);
      }} @change=${() => changed()}>
  </div>`;

  // Group 0 shows no controls. For the others, `group` is the shared object in MX.groups, so a
  // change here counts for all tracks of that group, not just this one.
  const groupControls = (number: number): TemplateResult | typeof nothing => {
    if (!isGroup(number)) return nothing;
    const group = MX.groups[number];
    const range = { ...TONE, min: -30 };
    return html`${slider('tfGroupGain', `Group ${number} volume`, range, group.gain, (gain) => {
      group.gain = gain;
    })}${tickRow('tfGroupMute', `Mute group ${number}`, group.mute, (mute) => {
      group.mute = mute;
      changed();
    })}`;
  };

  // The option's value arrives as text: "2" becomes group 2, while "0" is no group and is stored
  // as 0.
  const chooseGroup = (event: Event) => {
    const number = Number((event.target as HTMLSelectElement).value);
    track.group = isGroup(number) ? number : 0;
    changed();
  };

  const dialog = openDialog({
    title: 'Track effects',
    width: 520,
    sub: `These change only “${track.name}”. You hear them while it plays.`,
    body: () => html`
      ${tickRow('tfLowCut', 'Cut rumble (low cut)', track.fx?.hp ?? false, (hp) => {
        change({ hp });
        changed();
      })}
      <div class="cols">${SLIDERS.map(({ key, label, range }) =>
        slider(`tf-${key}`, label, range, track.fx?.[key] ?? 0, (value) => change({ [key]: value })),
      )}</div>
      <div class="field"><div class="frow"><label for="tfGroup">Group</label></div>
        <select id="tfGroup" @change=${chooseGroup}>
          <option value="0" ?selected=${!track.group}>No group</option>
          ${GROUPS.map((number) => html`<option value=${number} ?selected=${track.group === number}>Group ${number}</option>`)}
        </select></div>
      ${groupControls(track.group)}
      <p class="note">Put tracks in the same group (for example all backing vocals) to change their volume together.</p>`,
    buttons: [
      {
        label: 'Reset',
        cls: 'left',
        // Clears the effects but leaves the group and its volume alone. No control has called
        // changed() for this, so settle() is called directly, and the dialog opens anew to show
        // the sliders at 0.
        onClick: (close) => {
          track.fx = null;
          close();
          settle();
          openTrackEffects(track);
        },
      },
      { label: 'Done', cls: 'primary', onClick: (close) => close() },
    ],
    // Whatever way it closes, the last change counts.
    onClose: () => {
      // Catches a dialog that closes within 120 ms of the last change, or after input events with
      // no change event behind them.
      if (isUnsettled) settle();
    },
  });
}
