/** "Measure whole mix": how loud the video is, against what the place wants that it goes to. */
import { html, type TemplateResult } from 'lit-html';
import { isCancel, openDialog, selectRow, showToast, withBusy } from '../../../shell';
import { edit, VX, vDuration, vPause } from '../../core';
import { isLoudnessRight, isPeakRight, type Loudness, masterFor, measureMix, verdictOf } from './measure';
import { ensureMix, mixOf } from './model';
import { LOUDNESS_TARGETS, targetOf } from './targets';

/**
 * Pauses the preview, measures from 0 to the end of the video and hands the figures to the dialog.
 * The project goes in as a shallow copy of `VX`: fields assigned later don't reach it, but objects
 * changed in place would.
 */
export async function measureLoudness(): Promise<void> {
  const to = vDuration();
  if (to === 0) {
    showToast('Add some clips first.');
    return;
  }
  vPause();
  try {
    const measured = await withBusy(
      'Measuring loudness',
      (job, signal) =>
        measureMix({
          project: { ...VX },
          from: 0,
          to,
          // Throwing here is how a cancel reaches the measurement, at its next progress report.
          // The `catch` below shows no toast for a cancel.
          onProgress(fraction) {
            signal.throwIfAborted();
            job.progress(fraction);
          },
        }),
      { cancellable: true },
    );
    showLoudness(measured);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't measure the mix.", 'warn');
  }
}

/**
 * Silence measures as minus infinity, which shows as a dash; -14.04 shows as "-14.0".
 */
export const fmtLevel = (value: number) => (Number.isFinite(value) ? value.toFixed(1) : '–');

/**
 * Leaving out `passes` means that there is no target to judge by, so the reading gets neither a
 * class nor an "OK".
 */
function reading(label: string, value: number, unit: string, passes?: boolean): TemplateResult {
  const verdict = passes === undefined ? '' : passes ? 'pass' : 'fail';
  return html`<div class="mxread ${verdict}"><dt>${label}</dt><dd><output>${fmtLevel(value)}</output> ${unit}
    ${verdict ? html`<span>${passes ? 'OK' : 'Off target'}</span>` : ''}</dd></div>`;
}

function showLoudness(measured: Loudness): void {
  // Judges the same figures against the new target without measuring again. `dialog` is assigned
  // further down, so this mustn't run before `openDialog` has returned.
  const choose = (target: string) => {
    edit(() => {
      VX.mix = { ...ensureMix(), target };
    });
    dialog.update();
  };
  const targets = LOUDNESS_TARGETS.map(({ key, label }) => [key, label] as const);
  const dialog = openDialog({
    title: 'Loudness',
    body: () => {
      const target = targetOf();
      return html`<dl class="mxreads">
          ${reading('Integrated', measured.integrated, 'LUFS', isLoudnessRight(measured, target))}
          ${reading('Short-term max', measured.shortTerm, 'LUFS')}
          ${reading('True peak', measured.peak, 'dBTP', isPeakRight(measured, target))}
        </dl>
        ${selectRow('mxTarget', 'Deliver for', targets, target.key, choose)}
        <p class="hint" id="mxVerdict" role="status">${verdictOf(measured, target)}</p>`;
    },
    buttons: [
      { label: 'Close', onClick: (close) => close() },
      {
        label: 'Fix it',
        cls: 'primary',
        disabled: !Number.isFinite(measured.integrated),
        onClick(close) {
          close();
          fix(measured);
        },
      },
    ],
  });
}

/**
 * The correction is added to the master as it stands now, so `measured` must have been taken at
 * that setting. With the master at 1, a reading of -17 and a target of -14, it goes to 4.
 */
function fix(measured: Loudness): void {
  const target = targetOf();
  const { master, short } = masterFor(mixOf().master, measured, target);
  edit(() => {
    VX.mix = { ...ensureMix(), target: target.key, master, limit: true };
  });
  // An export mustn't take it to where the last one was.
  VX.exportMem &&= { ...VX.exportMem, lufs: null };
  // Only a raised master needs its sign added; a lowered one brings its own minus.
  const set = `Master set to ${master > 0 ? '+' : ''}${master} dB`;
  const told =
    short > 0
      ? `${set}, which is as far as it goes: ${short.toFixed(1)} dB are missing. Change the tracks' levels, too.`
      : `${set} with the limiter on. Measure again to check.`;
  showToast(told, '', { label: 'Measure', fn: () => void measureLoudness() });
}
