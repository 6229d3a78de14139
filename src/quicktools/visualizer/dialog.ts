/** The visualizer: a song goes in, a video comes out. */
import './visualizer.css';
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { PlanarAudio } from '../../audio/dsp';
import {
  cleanFileName,
  type DialogHandle,
  failureCode,
  formatTime,
  icon,
  isCancel,
  later,
  loadView,
  openDialog,
  pickFiles,
  queryAll,
  saveBlob,
  showToast,
  withProgress,
} from '../../shell';
import { progressText } from '../../video/core';
import { fileBaseName, QT_IMAGE_ACCEPT, qtChips, qtDone, qtDropZone, qtRow, sizeText } from '../frame';
import { openToolSound, QT_SOUND_ACCEPT, secondsOf } from '../sound/files';
import { clipPlayer } from '../sound/player';
import { soundNote } from '../video/save-video';
import { soundWarning } from '../video/video-dialog';
import { drawVisualizerFrame, type Scene } from './draw';
import { frameSizeOf, visualizerFilm } from './film';
import { titleFonts } from './fonts';
import { sceneOf } from './scene';
import {
  BACKGROUNDS,
  barsOf,
  SHAPES,
  SIZES,
  STYLES,
  usualSettings,
  VISUALIZER_COLOURS,
  type VisualizerSettings,
} from './settings';
import { type SpectrumReader, spectrumOf } from './spectrum';
import { wordsOf } from './words';

const LONGEST_TEXT = 80;
const LONGEST_TITLE = 60;
/** The shorter side of the preview. */
const PREVIEW_SIDE = 360;
/** Frames that the bars of a still picture have had to rise and fall. */
const BEFORE_STILL = 6;

/** Pictures are the image editor's business: it knows those of phones, too. */
const pictures = later(async () => {
  // The image view is loaded alongside for its effect alone; callers get just the module.
  const [files] = await Promise.all([import('../pictures'), loadView('image')]);
  return files;
});

/**
 * Keeps the whole state of one visualizer in this closure. A song or a changed setting goes
 * through set to redraw, which builds a new stage; drawAt then paints a moment of it, either once
 * or from the loop in play. The film is made from the sound and the settings, not from the
 * preview.
 */
export function qtVisualizer(): void {
  const settings = usualSettings();
  let song: { file: File; sound: PlanarAudio } | null = null;
  let cover = '';
  // What drawAt paints from. It belongs to one song and one state of the settings, so redraw
  // replaces it as a whole.
  let stage: { scene: Scene; read: SpectrumReader; words: ReturnType<typeof wordsOf> } | null = null;
  let frame = 0;
  // Null until openDialog has returned and again after closing. Work that waited for a file checks
  // it before it goes on.
  let dialog: DialogHandle | null = null;
  const player = clipPlayer();

  // Looked up each time, since the canvas is only in the dialog once there is a song.
  const preview = () => (dialog ? queryAll<HTMLCanvasElement>('#qtPreview', dialog.ov)[0] : undefined);
  const drawAt = (t: number) => {
    const surface = preview()?.getContext('2d');
    if (!surface || !stage) return;
    const { read, scene, words } = stage;
    drawVisualizerFrame(surface, scene, { frame: read(t), t, words: words(t) });
  };
  /** Shows the settings: at once in a playing preview, else in a still picture. */
  const redraw = () => {
    // Comes before the canvas is looked up: with the first song, it is this update that puts the
    // editor in place of the drop zone.
    dialog?.update();
    const canvas = preview();
    if (!canvas || !song) return;
    const { sound } = song;
    // Scaled by the quality, so the preview stays the same size whatever is chosen: 1920 × 1080 at
    // a res of 1080 becomes 640 × 360.
    const [W, H] = frameSizeOf(settings).map((side) => (side * PREVIEW_SIDE) / settings.res) as [
      number,
      number,
    ];
    // Setting a canvas's size clears it even if the size is the same, so a playing preview would
    // flash at each keystroke.
    if (canvas.width !== W || canvas.height !== H) Object.assign(canvas, { width: W, height: H });
    const length = secondsOf(sound);
    const read = spectrumOf(sound, barsOf(settings));
    stage = { scene: sceneOf(settings, W, H, length), read, words: wordsOf(settings, W, H, length) };
    // The loop in play picks up the new stage with its next frame.
    if (player.playing) return;
    // Three tenths into the song, where a silent start is likely over, but at most 30 seconds in:
    // 18 for a minute, 30 from 100 seconds on.
    const t = Math.min(30, 0.3 * length);
    // These six results are dropped. The reader is only led up to t frame by frame, in rising
    // order, and drawAt makes the last read itself.
    for (let before = BEFORE_STILL; before > 0; before--) read(t - before / 30);
    drawAt(t);
  };
  // Settings are changed in place, as the closures here share the one object.
  const set = (change: Partial<VisualizerSettings>) => {
    Object.assign(settings, change);
    redraw();
    // The text is shown at once and drawn again when its fonts have come.
    if ('title' in change || 'artist' in change) void titleFonts(settings.title, settings.artist).then(redraw);
    if ((change.bg === 'blur' || change.bg === 'photo') && !settings.art) {
      showToast('Add a cover picture to use it as the background.');
    }
  };

  const take = async (file: File) => {
    const sound = await openToolSound(file);
    // The dialog may have been closed while the sound was being opened.
    if (!sound || !dialog) return;
    song = { file, sound };
    // Runs of underscores become one space, so "my__new_song" gives "my new song". Going through
    // set also draws the first preview.
    set({ title: fileBaseName(file).replace(/_+/g, ' ').slice(0, LONGEST_TITLE) });
  };
  const addCover = async () => {
    const [file] = await pickFiles({ accept: QT_IMAGE_ACCEPT, multiple: false });
    if (!file) return;
    try {
      const { loadPicture } = await pictures();
      const art = await loadPicture(file);
      // Set only after the picture has loaded, so a failed one leaves the former cover and its
      // name.
      cover = file.name;
      set({ art, bg: settings.bg === 'dark' ? 'blur' : settings.bg });
    } catch (error) {
      if (!isCancel(error)) showToast('That picture could not be opened.', 'warn');
    }
  };

  const play = () => {
    const { sound } = song!;
    player.play(
      sound,
      () => {
        // Without this, follow would keep asking for frames after the sound has ended.
        cancelAnimationFrame(frame);
        dialog?.update();
      },
      Math.min(30, 0.25 * secondsOf(sound)),
    );
    // Keeps the id of the latest request in `frame`, since that is the one to cancel.
    const follow = () => {
      drawAt(player.time);
      frame = requestAnimationFrame(follow);
    };
    follow();
    dialog?.update();
  };

  // Takes file, sound and title at the start, so that a song dropped in meanwhile doesn't get into
  // this film. Failures and cancelling return before anything is saved.
  const make = async () => {
    const { file, sound } = song!;
    player.stop();
    if (typeof VideoEncoder === 'undefined') {
      showToast('This browser cannot make videos. Use Chrome, Edge or Safari.', 'warn');
      return;
    }
    const { artist, title } = settings;
    let film: Blob;
    let hasSound = true;
    try {
      film = await withProgress(title ? `Making ${title}` : 'Making your video', async (shown, signal) => {
        // The words are drawn with these fonts, so they have to be there before the first frame.
        // The clock starts after them and times the making alone.
        await titleFonts(title, artist);
        const began = performance.now();
        return visualizerFilm(
          sound,
          { ...settings },
          {
            signal,
            progress: (done) => shown.set(done, progressText(done, (performance.now() - began) / 1000)),
            // The film goes on without sound; the closing note gets to know through hasSound.
            soundLost() {
              hasSound = false;
              showToast("This browser can't write the sound of videos.", 'warn');
            },
          },
        );
      });
    } catch (error) {
      if (isCancel(error)) showToast('Cancelled.');
      else if (failureCode(error) === 'encode') {
        showToast('The video maker could not start. Check your connection and try again.', 'warn');
      } else showToast(`Making the video failed: ${failureCode(error)}`, 'warn');
      return;
    }
    // Cleaning may leave nothing of a title, hence the last resort.
    const name = `${cleanFileName(title || fileBaseName(file)) || 'Visualizer'}.mp4`;
    await saveBlob(name, film);
    const [W, H] = frameSizeOf(settings);
    qtDone({
      title: 'Your video is ready',
      big: sizeText(film.size),
      lines: [
        html`<b>${name}</b>`,
        `${W} × ${H} · ${formatTime(secondsOf(sound), 0)}`,
        ...(await soundNote(film, hasSound)),
      ],
      blob: film,
      name,
      again: { label: 'Make another', fn: qtVisualizer },
    });
  };

  // live compares with what the field holds now, not with what was rendered last, so typing and a
  // title set by a new song don't get out of step.
  const words = (id: string, key: 'title' | 'artist', label: string) =>
    html`<div class="field"><div class="frow"><label for=${id}>${label}</label></div><input type="text" id=${id} maxlength=${LONGEST_TEXT}
      .value=${live(settings[key])} @input=${(event: Event) => set({ [key]: (event.target as HTMLInputElement).value })}></div>`;
  const choice = <K extends 'style' | 'color' | 'bg' | 'shape' | 'res'>(
    label: string,
    key: K,
    choices: readonly (readonly [VisualizerSettings[K], string])[],
  ) =>
    qtRow(
      label,
      qtChips(label, choices, settings[key], (value) => set({ [key]: value })),
    );

  const editor = ({ sound }: NonNullable<typeof song>) => html`
    <div class="qtstage"><canvas id="qtPreview" role="img" aria-label="Preview"></canvas></div>
    <div class="btnrow qtsong"><button class="btn" id="qtPlay" @click=${() => (player.playing ? player.stop() : play())}>${
      player.playing ? html`${icon('stop')}Stop` : html`${icon('play')}Play preview`
    }</button><span class="muted">${formatTime(secondsOf(sound), 0)} long</span></div>
    ${soundWarning(true)}
    ${choice('Style', 'style', STYLES)}
    ${choice('Colour', 'color', VISUALIZER_COLOURS)}
    ${qtRow(
      'Picture',
      html`<div class="btnrow qtcover"><button class="btn" id="qtCover" @click=${() => void addCover()}>Add a cover picture…</button>
        <span>${cover}</span></div>`,
    )}
    ${choice('Background', 'bg', BACKGROUNDS)}
    <div class="cols">${words('qtTitle', 'title', 'Title')}${words('qtArtist', 'artist', 'Artist or subtitle')}</div>
    ${choice('Shape', 'shape', SHAPES)}
    ${choice('Quality', 'res', SIZES)}
    <label class="check"><input type="checkbox" id="qtBar" .checked=${live(settings.bar)}
      @change=${(event: Event) => set({ bar: (event.target as HTMLInputElement).checked })}> Progress line and time</label>`;

  dialog = openDialog({
    title: 'Audio visualizer',
    workshop: true,
    sub: 'Turn a song or podcast into a video with moving bars or waves, ready for YouTube, TikTok and Instagram.',
    width: 640,
    takeFiles: ([file]) => void take(file!),
    body: () =>
      html`<div class="qt">${
        song
          ? editor(song)
          : qtDropZone({
              label: 'Choose a song',
              sub: 'MP3, WAV, M4A, FLAC… or drop it here.',
              accept: QT_SOUND_ACCEPT,
              take: ([file]) => void take(file!),
            })
      }</div>`,
    buttons: () => [
      { label: 'Close', onClick: (close) => close() },
      { label: 'Make the video', cls: 'primary', disabled: !song, onClick: () => void make() },
    ],
    // The dialog is cleared first, so that a callback from stopping the player finds none to
    // update.
    onClose: () => {
      dialog = null;
      player.stop();
    },
  });
}
