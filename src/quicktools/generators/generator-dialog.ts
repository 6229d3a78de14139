/** The dialog of something that sounds until it is stopped, or is saved as a file. */
import './generators.css';
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type ExportFormat, type NamedAudio, openAudioExportDialog } from '../../audio/dsp';
import {
  type DialogHandle,
  enhanceSliders,
  icon,
  openDialog,
  queryAll,
  showToast,
  withBusy,
} from '../../shell';
import { qtRow } from '../frame';

type FieldOf = (id: string) => HTMLInputElement;

export interface Generator {
  title: string;
  sub: string;
  width: number;
  settings(): TemplateResult;
  isPlaying(): boolean;
  play(): void;
  /** Also called when the dialog closes. */
  stop(): void;
  /** Stands beside the play button. */
  note(): string;
  /** What is saved: "tone". */
  what: string;
  /** How it is saved at first. */
  format: ExportFormat;
  /** What is asked for a file alone. */
  fields(): TemplateResult;
  /** The sound that the fields ask for. */
  render(field: FieldOf): Promise<NamedAudio>;
}

export interface GeneratorDialog {
  update(): void;
  field: FieldOf;
}

export const numberOf = (event: Event) => Number((event.target as HTMLInputElement).value);

export function volumeRow(volume: number, set: (volume: number) => void): TemplateResult {
  const percent = Math.round(volume * 100);
  return qtRow(
    'Volume',
    html`<div class="qtrange"><input type="range" id="qtVol" min="0" max="100" .value=${live(String(percent))}
      @input=${(event: Event) => set(numberOf(event) / 100)}><output id="qtVol-o">${percent}%</output></div>`,
    'qtVol',
  );
}

export function generatorDialog(generator: Generator): GeneratorDialog {
  const { format, title, sub, what, width } = generator;
  let dialog: DialogHandle;
  const field: FieldOf = (id) => queryAll<HTMLInputElement>(`#${id}`, dialog.ov)[0]!;
  const update = () => {
    dialog.update();
    enhanceSliders(dialog.ov);
  };

  const save = async () => {
    let sound: NamedAudio;
    try {
      sound = await withBusy(`Making the ${what}`, () => generator.render(field));
    } catch {
      showToast("That's too long for this device. Make it shorter.", 'warn');
      return;
    }
    await openAudioExportDialog(format, { ...sound, back: show });
  };

  const body = () => html`<div class="qt">
    ${generator.settings()}
    <div class="btnrow qtplay qtsound"><button class="btn lg primary" id="qtPlay" @click=${() =>
      generator.isPlaying() ? generator.stop() : generator.play()}>${
      generator.isPlaying() ? html`${icon('stop')}Stop` : html`${icon('play')}Play`
    }</button>
      <span class="muted">${generator.note()}</span></div>
    <details class="vsec"><summary>Save as a sound file</summary><div class="vsecb qt">
      ${generator.fields()}
      <div class="btnrow"><button class="btn" id="qtSave" @click=${() => void save()}>Save the ${what}…</button></div>
    </div></details>
  </div>`;

  const show = () => {
    dialog = openDialog({
      title,
      sub,
      width,
      body,
      buttons: [{ label: 'Close', onClick: (close) => close() }],
      onClose: () => generator.stop(),
    });
    enhanceSliders(dialog.ov);
  };
  show();
  return { field, update };
}
