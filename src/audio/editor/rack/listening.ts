/** The preview of an effect's dialog: when it runs anew, and what its bar says. */
import { html, type TemplateResult } from 'lit-html';
import { failureCode, formatTime, isCancel, showFailure } from '../../../shell';
import type { EffectDef, ParamValue, SampleRange } from '../../dsp';
import { A } from '../state';
import { effectTarget, rangeOf } from './apply';
import { playAbPreview, setPreviewBypass, stopFxPreview } from './preview';

const WINDOW_SECONDS = 10;
/** A slider that is still moving shouldn't start a run with every step. */
const REFRESH_MS = 220;
const HEAVY_REFRESH_MS = 450;

/** The part that is heard: the selection's beginning, or the whole clip from the cursor on, as when it is played. */
export function previewWindow(
  sr: number,
  length: number,
  cursor: number,
  sel: SampleRange | null,
): SampleRange {
  const most = Math.round(WINDOW_SECONDS * sr);
  if (sel) return { a: sel.a, b: Math.min(sel.b, sel.a + most) };
  const a = cursor >= length - 1 ? 0 : Math.max(0, Math.min(cursor, length - most));
  return { a, b: Math.min(length, a + most) };
}

export class Listening {
  on = false;
  private live = false;
  private state = 'Preview off';
  private bypass = false;
  private run: AbortController | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly effect: EffectDef,
    /** The dialog's settings, as they stand when a run begins. */
    private readonly values: Readonly<Record<string, ParamValue>>,
    private readonly update: () => void,
  ) {}

  toggle(): void {
    if (this.on) this.stop();
    else {
      this.on = true;
      void this.play();
    }
  }

  /** After a change of the settings. */
  refresh(): void {
    if (!this.on) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => void this.play(), this.effect.heavy ? HEAVY_REFRESH_MS : REFRESH_MS);
  }

  /** When the dialog closes. */
  end(): void {
    this.on = false;
    clearTimeout(this.timer);
    this.run?.abort();
    stopFxPreview(true);
  }

  private stop(): void {
    this.end();
    this.tell('Preview off', false);
  }

  private tell(state: string, live: boolean): void {
    this.state = state;
    this.live = live;
    this.update();
  }

  private async play(): Promise<void> {
    this.run?.abort();
    const run = new AbortController();
    this.run = run;
    this.tell('Updating…', true);
    const { ch, sr } = A;
    if (!ch) return;
    const [, , whole] = effectTarget(this.effect);
    const { a, b } = previewWindow(sr, A.len, A.cursor, whole ? null : A.sel);
    const original = rangeOf(ch, a, b);
    try {
      const job = { signal: run.signal, noise: A.nrProfile?.spec };
      const values = { ...this.values, preview: true };
      const processed = (await this.effect.run?.(original, sr, values, () => {}, job)) ?? original;
      if (run.signal.aborted) return;
      playAbPreview(original, processed, () => this.stop(), this.bypass);
      this.tell(`Previewing ${formatTime((b - a) / sr, 1)}`, true);
    } catch (error) {
      if (run.signal.aborted || isCancel(error)) return;
      // It stays switched on: the next change may do better.
      stopFxPreview(true);
      this.tell('Preview failed', false);
      showFailure(error, `Preview failed: ${failureCode(error)}`);
    }
  }

  bar(): TemplateResult {
    const switchBypass = (event: Event) => {
      this.bypass = (event.target as HTMLInputElement).checked;
      setPreviewBypass(this.bypass);
    };
    return html`<div class="prevbar ${this.live ? 'live' : ''}" id="prevBar"><i></i>
      <span id="prevState" role="status">${this.state}</span>
      <label class="check"><input type="checkbox" id="fxBypass" @change=${switchBypass}>Hear original</label></div>`;
  }
}
