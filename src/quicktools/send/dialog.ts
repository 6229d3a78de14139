/** "Send to another editor": what, and where to. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, later, openDialog } from '../../shell';
import { stSend } from './send';
import { ST_DEST, ST_WHAT } from './tables';
import type { HeldSound, ItemKind, SendDestination, SendOptions, What } from './types';

/** These know what came from where. */
const UPDATED: readonly string[] = ['video', 'mix'];

/**
 * The imports stand inside functions, so that this dialog doesn't pull in the editors' code as
 * soon as it is loaded itself.
 */
const audio = later(() => import('./editors/audio'));
const hasSelection = audio.fn('hasSelection');
const stateOfSound = later(() => import('./editors/video')).fn('stateOfSound');

/** Editors in which a video's sound can be changed. */
const HELD: Readonly<Record<string, () => Promise<HeldSound | null>>> = {
  audio: audio.fn('heldClip'),
  mix: later(() => import('./editors/mix')).fn('heldMix'),
  song: later(() => import('./editors/music')).fn('heldSong'),
};

/**
 * Everything that has to be awaited is looked up before the dialog opens, so its first drawing is
 * complete. After that, the choices live in the local variables `what`, `part` and `mute`, which
 * the handlers change and `send` reads.
 */
export async function stOpenDialog(from: string, chosen?: What): Promise<void> {
  const choices = ST_WHAT[from] ?? [];
  let what = chosen ?? choices[0]?.what ?? 'all';
  const selected = from === 'audio' && (await hasSelection());
  // `selected` decides whether the checkbox is offered and stays as it is; `part` is its state,
  // ticked at first.
  let part = selected;
  // An editor that isn't in `HELD` gives `undefined` here, so `ofVideo` is `null` and nothing is
  // asked about old sounds.
  const held = await HELD[from]?.();
  const ofVideo = held?.taken ? await stateOfSound(held) : null;
  let mute = true;

  // Falls back to sound where the editor has no choices, or `what` isn't among them.
  const kindNow = (): ItemKind => choices.find((choice) => choice.what === what)?.kind ?? 'audio';
  const choose = (next: What) => {
    what = next;
    // `dialog` is declared further down. That works because handlers run on a click, when it has
    // its value; the templates must not read it while they are first drawn.
    dialog.update();
  };
  const send = (dest: string, where?: string) => {
    dialog.close();
    const isMuted = ofVideo === 'taken' && mute;
    // A whole sound that the video knows gives `mute` if its state is `taken` and the box is
    // ticked, otherwise `stay`. A selected part, or a sound without such a state, leaves it
    // undefined.
    const oldSounds = ofVideo && !part ? (isMuted ? 'mute' : 'stay') : undefined;
    void stSend(from, dest, { what, part, oldSounds, where: where as SendOptions['where'] });
  };

  const whats = () =>
    choices.length > 0
      ? html`<div class="stwhat" role="group" aria-label="What to send">${choices.map(
          (choice) =>
            html`<button class="chip ${choice.what === what ? 'on' : ''}" data-stw=${choice.what} aria-pressed=${choice.what === what}
              @click=${() => choose(choice.what)}>${icon(choice.icon)}${choice.label}</button>`,
        )}</div>`
      : nothing;

  // A change draws everything again, because the mute box and the destinations depend on `part`
  // too.
  const onlyPart = () =>
    selected
      ? html`<label class="check"><input type="checkbox" id="stPart" ?checked=${part} @change=${(
          event: Event,
        ) => {
          part = (event.target as HTMLInputElement).checked;
          dialog.update();
        }}>Only the selected part</label>`
      : nothing;

  // Needs no new drawing on a change: `mute` is read only when something is sent.
  const muteOld = () =>
    ofVideo === 'taken' && !part
      ? html`<label class="check"><input type="checkbox" id="stMute" ?checked=${mute} @change=${(
          event: Event,
        ) => {
          mute = (event.target as HTMLInputElement).checked;
        }}>Mute the old sounds in the video</label>`
      : nothing;

  const row = ([key, dest]: [string, SendDestination], index: number): TemplateResult => {
    const item = { kind: kindNow(), isVideoSound: ofVideo !== null && !part };
    const ways = dest.opts?.(item);
    // One button for each way, which hands its `where` to `send`. Without ways, or with an empty
    // list, there is a single button and `where` stays undefined. `index + i` is 0 only for the
    // first button of the first row, so just one is primary.
    const buttons = ways?.length
      ? ways.map(
          ([where, label], i) =>
            html`<button class="btn ${index + i === 0 ? 'primary' : ''}" data-std=${key} data-stwh=${where}
              @click=${() => send(key, where)}>${label}</button>`,
        )
      : html`<button class="btn ${index === 0 ? 'primary' : ''}" data-std=${key} aria-label="Send to ${dest.label}"
          @click=${() => send(key)}>Send</button>`;
    return html`<li class=${ways?.length ? 'two' : ''}>${icon(dest.icon)}
      <div><b>${dest.label}</b><small>${typeof dest.sub === 'function' ? dest.sub(item) : dest.sub}</small></div>
      <div class="btnrow">${buttons}</div></li>`;
  };

  const places = () => {
    // Scripts from outside add some at any time.
    const shown = Object.entries(ST_DEST).filter(
      ([key, { takes }]) => key !== from && takes.includes(kindNow()),
    );
    return html`<ul class="stdests">${shown.map(row)}</ul>${
      shown.some(([key]) => UPDATED.includes(key))
        ? html`<p class="hint">Send it again after you change it and the earlier copy is updated everywhere it is used.</p>`
        : nothing
    }`;
  };

  const dialog = openDialog({
    title: 'Send to another editor',
    width: 560,
    body: () => html`<div class="stsend">${whats()}${onlyPart()}${muteOld()}${places()}</div>`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
  });
}
