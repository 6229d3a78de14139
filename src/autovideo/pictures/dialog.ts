/** Makes a picture for the video by AI: a song cover, a background, a thumbnail. */
import { html, nothing } from 'lit-html';
import { whereSpeechGoes } from '../../audio/dsp';
import {
  type DialogHandle,
  failureCode,
  fieldRow,
  imAiImage,
  isCancel,
  isTouchScreen,
  noAiNote,
  openDialog,
  query,
  releaseAddress,
  selectRow,
  showToast,
  tickRow,
  writeSetting,
} from '../../shell';
import { vPause } from '../../video/core';
import { focusText } from '../focus-text';
import { listeningModel } from '../listening';
import { addAiPicture } from './add';
import './pictures.css';
import { writePicturePrompt } from './prompt';
import {
  PICTURE_SHAPES,
  PICTURE_STYLES,
  type PictureSettings,
  type PictureShape,
  pictureSettings,
  ratioOf,
  SETTING,
} from './settings';
import { listenToSong, type SongInfo, songOf, songTitle } from './song';

/**
 * A chip sets the request and the shape together and leaves style, title and zoom as they are.
 */
const STARTS: readonly (readonly [label: string, ask: string, shape: PictureShape])[] = [
  ['Song cover', 'A cover for this song', '1:1'],
  ['Background', 'A calm background that matches the mood of this song', 'proj'],
  ['Thumbnail', 'A bold, eye-catching thumbnail background', '16:9'],
];

const MOST_TITLE = 60;

const FAILURES: Readonly<Record<string, string>> = {
  budget: 'The free AI for today has been used up. It comes back tomorrow.',
  limit: 'You have made a lot of AI pictures this hour. Try again in a little while.',
};
const NOT_MADE = "The AI couldn't make that one. Try again, or describe it a little differently.";

/**
 * A known code comes first, then a message of 13 to 139 characters, which is taken for a sentence.
 * Anything else gives the general text.
 */
function failureText(error: unknown): string {
  const { message } = error as Error;
  // Shorter ones are codes, longer ones are no sentence for people.
  return FAILURES[failureCode(error)] ?? (message.length > 12 && message.length < 140 ? message : NOT_MADE);
}

interface Made {
  image: Blob;
  /** Where the page shows it from. */
  address: string;
  /**
   * May be empty; the file is then called by the title or the song.
   */
  name: string;
  /** What the file is called. */
  fileName: string;
  /**
   * The shape it was drawn in. The setting may change afterwards, while this picture is still on
   * show.
   */
  shape: PictureShape;
}

/**
 * Holds the state of one open dialog. The page is drawn from the fields, so a change shows once
 * update() has run. make() guards and reports a run, paint() does the work and replaces the
 * picture only at its end, so a failed attempt keeps the one before. Closing goes through leave(),
 * which stops a running request.
 */
class PictureMaker {
  private readonly media = songOf();
  /**
   * Null without a song; options() then shows a tip in place of the tick for listening.
   */
  private readonly song = this.media && songTitle(this.media.name);
  private readonly settings: PictureSettings = pictureSettings(this.song);
  private readonly stopping = new AbortController();
  private readonly dialog: DialogHandle;
  private made: Made | null = null;
  /** What was heard for the last picture, until the request changes. */
  private heard: Partial<SongInfo> | null = null;
  private isBusy = false;
  private isAdded = false;
  private showsOptions = true;
  private state = '';

  constructor() {
    this.dialog = openDialog({
      title: 'AI picture',
      sub: 'Describe it, or let the AI listen to your song and design a cover. Free, a few a day.',
      width: 560,
      body: () => html`${this.output()}${this.options()}`,
      buttons: () => this.buttons(),
      onClose: () => this.leave(),
    });
    if (!isTouchScreen()) focusText(query<HTMLTextAreaElement>('#vcAsk', this.dialog.ov)!);
  }

  private update(change: () => void): void {
    change();
    this.dialog.update();
  }

  /** Another request is another idea. */
  private change(changes: Partial<PictureSettings>): void {
    // Dropping what was heard makes the next run listen again. Style, shape and zoom are set
    // directly in options() and don't pass through here, so trying another style doesn't cost
    // another listening.
    this.update(() => {
      Object.assign(this.settings, changes);
      this.heard = null;
    });
  }

  private options() {
    const { settings, song } = this;
    const { ask, use, txt, title, style, shape, zoom } = settings;
    const typed = (key: 'ask' | 'title') => (event: Event) =>
      this.change({ [key]: (event.target as HTMLInputElement).value });
    return html`<div class="vcopts" ?hidden=${!this.showsOptions}>${noAiNote('image')}
      ${fieldRow(
        'What should the picture show?',
        html`<textarea id="vcAsk" rows="3" .value=${ask} @input=${typed('ask')}
          placeholder="For example: a cover for this song, a lonely astronaut on a neon beach at night"></textarea>`,
        'vcAsk',
      )}
      <div class="chips">${STARTS.map(
        ([label, text, itsShape]) =>
          html`<button class="chip" @click=${() => this.change({ ask: text, shape: itsShape })}>${label}</button>`,
      )}</div>
      ${
        song === null
          ? html`<p class="note">Tip: add your song first and the AI listens to it for ideas.</p>`
          : html`<div>${tickRow('vcUse', `Listen to ${song} for the idea (title, lyrics, mood)`, use, (isOn) =>
              this.change({ use: isOn }),
            )}<p class="note" ?hidden=${!use}>${whereSpeechGoes(listeningModel())}</p></div>`
      }
      ${tickRow('vcTxt', 'Write a title on the picture', txt, (isOn) => this.change({ txt: isOn }))}
      ${
        txt
          ? html`<input type="text" id="vcTitle" maxlength=${MOST_TITLE} aria-label="Title" placeholder="Song title or artist name"
              .value=${title} @input=${typed('title')}>`
          : nothing
      }
      <div class="cols">
        ${selectRow('vcStyle', 'Style', PICTURE_STYLES, style, (value) => {
          settings.style = value;
        })}
        ${selectRow('vcShape', 'Shape', PICTURE_SHAPES, shape, (value) => {
          settings.shape = value as PictureShape;
        })}
      </div>
      ${tickRow('vcZoom', 'Slow zoom, so a still picture feels alive', zoom, (isOn) => {
        settings.zoom = isOn;
      })}
    </div>`;
  }

  private output() {
    const { made, isBusy, state } = this;
    // While busy, the frame already has the shape that is being drawn; afterwards it keeps the
    // shape of the finished picture, whatever is selected by then.
    const shape = isBusy || !made ? this.settings.shape : made.shape;
    return html`<div class="vcout" ?hidden=${!isBusy && !state}>
      <button class="btn" id="vcEdit" ?hidden=${this.showsOptions}
        @click=${() =>
          this.update(() => {
            this.showsOptions = true;
          })}>Change the request</button>
      <div class="vcpic ${isBusy ? 'busy' : ''}" ?hidden=${!isBusy && !made} style="--r:${ratioOf(shape)}">${
        made && !isBusy ? html`<img src=${made.address} alt=${made.name || 'AI picture'}>` : nothing
      }</div>
      <p id="vcState" class="hint" role="status">${state}</p>
    </div>`;
  }

  private buttons() {
    const { made, isBusy } = this;
    const add = {
      label: 'Add to the video',
      id: 'vcAdd',
      cls: 'primary',
      disabled: isBusy,
      onClick: (close: () => void) => this.add(close),
    };
    return [
      { label: 'Close', onClick: (close: () => void) => close() },
      {
        label: made ? 'Make another' : 'Make the picture',
        id: 'vcMake',
        cls: made ? '' : 'primary',
        disabled: isBusy,
        onClick: () => void this.make(),
      },
      ...(made ? [add] : []),
    ];
  }

  private add(close: () => void): void {
    const made = this.made!;
    // Has to be set before close(), because closing runs leave(), which would otherwise offer to
    // add a picture that is being added.
    this.isAdded = true;
    close();
    this.addToVideo(made);
  }

  private addToVideo({ image, fileName, shape }: Made): void {
    const { zoom } = this.settings;
    void addAiPicture({ image, name: fileName }, { shape, zoom });
  }

  /**
   * Releasing the address ends only the preview. The image itself stays in `made`, so the message
   * can still add it when the dialog is gone.
   */
  private leave(): void {
    this.stopping.abort();
    const { made } = this;
    if (!made) return;
    releaseAddress(made.address);
    if (this.isAdded) return;
    // There are only a few a day, and Escape is soon pressed.
    showToast("The picture isn't in the video.", '', { label: 'Add it', fn: () => this.addToVideo(made) });
  }

  private async make(): Promise<void> {
    if (this.isBusy) return;
    // Saved before the request goes out, so the choices are kept even if it fails.
    writeSetting(SETTING, this.settings);
    this.update(() => {
      this.isBusy = true;
      this.showsOptions = false;
    });
    try {
      await this.paint();
    } catch (error) {
      // When closing the dialog was the cause, nothing is left to update or to tell.
      if (isCancel(error) && this.stopping.signal.aborted) return;
      this.state = isCancel(error) ? '' : failureText(error);
    }
    // Also draws what paint() left in `made` and `state` without an update of its own.
    this.update(() => {
      this.isBusy = false;
    });
    query('.mbody', this.dialog.ov)?.scrollTo(0, 0);
  }

  private async paint(): Promise<void> {
    const { signal } = this.stopping;
    const { ask, use, txt, title, style, shape } = this.settings;
    const tell = (state: string) =>
      this.update(() => {
        this.state = state;
      });
    const titleText = txt ? title.trim() : '';
    // What the song is called, even when no title is to be written: with the tick off, titleText
    // is empty and this falls back to the name of the song.
    const songTitled = titleText || this.song || '';
    const again = this.made !== null;
    const listens = use && this.media !== null;
    // Once heard, the song serves for further pictures until the request changes. If listening
    // fails, `heard` stays null and the next attempt listens again.
    if (listens && !this.heard) {
      tell('Listening to the song…');
      // The title stands first, so one that listenToSong returns takes its place.
      this.heard = { title: songTitled, ...(await listenToSong(this.media!, tell, signal)) };
    }
    tell(again ? 'Thinking of a different idea…' : 'Thinking of the picture…');
    const ratio = ratioOf(shape);
    // Without listening, the name of the song isn't passed on, only a title that is to be written.
    const known = listens ? this.heard! : { title: titleText };
    const wish = { ask: ask.trim(), style, titleText, ratio, again };
    const { prompt, name } = await writePicturePrompt(wish, known, signal);
    tell('Drawing it… (about 10 seconds)');
    const image = await imAiImage(prompt, style, ratio, signal);
    // Has to come before the address is created: leave() has already run by then, and nobody would
    // release a new one.
    signal.throwIfAborted();
    // The old preview isn't on the page while busy, so its address can go as soon as the new image
    // is there.
    if (this.made) releaseAddress(this.made.address);
    this.made = { image, address: URL.createObjectURL(image), name, fileName: name || songTitled, shape };
    this.state = `${name ? `“${name}”. ` : ''}Like it? Add it, or make another one.`;
  }
}

/**
 * Nothing keeps the instance here; the functions it hands to the dialog hold on to it.
 */
export function aiPictureDialog(): void {
  vPause();
  new PictureMaker();
}
