/** Tools with a choice or two: playing backwards, another speed, no sound. */
import { html, nothing } from 'lit-html';
import { clamp, type DialogHandle, formatTime, queryAll } from '../../shell';
import { type MainClip, VX } from '../../video/core';
import { qtChips, qtRow } from '../frame';
import { qtFitSize, qtKeepMbps, type Size, type Source } from './measures';
import { type Change, changeVideo, saveVideo } from './save-video';
import { plainStage, qtOut, qtVideoDialog, qtWarning } from './video-dialog';

/**
 * A limit that is left out arrives as undefined, and `qtFitSize` then uses its own default.
 */
const fittedSize = ({ media }: Source, side?: number, area?: number) =>
  qtFitSize(media.width, media.height, side, area);

/** Makes the change, and saves the video as fine as it was. */
function changeAndSave(source: Source, name: string, change: Change, size: Size = fittedSize(source)): void {
  // Comes first, because `saveVideo` renders the open project. The change stays there even if the
  // rendering is cancelled, and can be undone.
  changeVideo(change);
  void saveVideo({
    name: `${source.media.name} ${name}`,
    size,
    fps: source.fps,
    mbps: qtKeepMbps(source, size),
  });
}

type Sound = 'keep' | 'off';

/** Off for videos that have none: there is nothing to choose then. */
const firstSound = ({ media }: Source): Sound => (media.hasAudio ? 'keep' : 'off');

/**
 * Draws nothing for a video without sound. The choice then stays at `off`, where `firstSound` put
 * it.
 */
function soundRow(
  { media }: Source,
  [keep, off]: readonly [keep: string, off: string],
  sound: Sound,
  choose: (sound: Sound) => void,
) {
  const choices = [
    ['keep', keep],
    ['off', off],
  ] as const;
  return media.hasAudio ? qtRow('Sound', qtChips('Sound', choices, sound, choose)) : nothing;
}

/**
 * Only ever mutes. With `keep`, a clip that is muted already stays so.
 */
const silence = (clip: MainClip, sound: Sound) => {
  if (sound === 'off') clip.mute = true;
};

/** Backwards, each picture costs the decoding of those before it. */
const REVERSED: readonly [side: number, area: number] = [1920, 1920 * 1080];

export function reverseDialog(source: Source): void {
  let sound = firstSound(source);
  const dialog = qtVideoDialog({
    title: 'Reverse a video',
    source,
    stage: plainStage,
    // A function, so that it reads the choice at the time of asking and not the one at opening.
    isHeard: () => sound === 'keep',
    rows: () => html`
      ${soundRow(source, ['Play it backwards too', 'Remove the sound'], sound, (chosen) => {
        sound = chosen;
        dialog.update();
      })}
      <p class="note box">The preview shows your original. The saved video plays from the end to the start.</p>`,
    go(close) {
      close();
      const clips = (clip: MainClip) => {
        clip.rev = true;
        silence(clip, sound);
      };
      // 3840×2160 is halved to 1920×1080, while an upright 1080×1920 is within both limits and
      // keeps its size.
      changeAndSave(source, 'reversed', { clips }, fittedSize(source, ...REVERSED));
    },
  });
}

export function muteDialog(source: Source): void {
  qtVideoDialog({
    title: 'Remove the sound from a video',
    source,
    stage: plainStage,
    isHeard: () => false,
    rows: () =>
      html`<p class="note box">${
        source.media.hasAudio
          ? 'The saved video has no sound track at all, so it stays silent in every player and on every site.'
          : 'This video already has no sound. Saving makes a clean copy without an audio track.'
      }</p>`,
    go(close) {
      close();
      // Muting the clips leaves the items of the audio track, so `also` empties that too. Both
      // happen in one step, and one undo brings both back.
      changeAndSave(source, 'no sound', {
        clips: (clip) => silence(clip, 'off'),
        also() {
          VX.audio = [];
        },
      });
    },
  });
}

const SPEEDS = [0.25, 0.5, 0.75, 1.25, 1.5, 2, 3, 4, 8].map((speed) => [speed, `${speed}×`] as const);
/**
 * Limits for what is saved. The chips stay within them, but the number field accepts anything that
 * is typed, so `setSpeed` clamps it.
 */
const SLOWEST = 0.1;
const FASTEST = 16;
/** Faster speech can't be followed. */
const CHOPPY = 4;
/** Players go no slower. */
const SLOWEST_SHOWN = 0.25;

/**
 * Starts at double speed, which is also what the number field says at first. The new length is the
 * old one divided by the speed: 60 s at 2× become 30 s.
 */
export function speedDialog(source: Source): void {
  const { duration } = source.media;
  let speed = 2;
  let sound = firstSound(source);
  let dialog: DialogHandle | null = null;
  // Sets the pace of the preview alone. At 0.1× it plays at 0.25×, yet the video is saved at 0.1×.
  const show = () => {
    for (const film of queryAll<HTMLVideoElement>('video', dialog?.ov)) {
      film.playbackRate = clamp(speed, SLOWEST_SHOWN, FASTEST);
    }
  };
  // Every choice goes through here. The pace is set after the redraw, on the video elements that
  // are then in the dialog.
  const set = (change: () => void) => {
    change();
    dialog?.update();
    show();
  };
  /** While somebody types, the field keeps what stands in it. */
  const setSpeed = (value: number) =>
    set(() => {
      // An empty field gives 0 and counts as 1. Otherwise 20 becomes 16, and 0.05 or a negative
      // number becomes 0.1.
      speed = clamp(value || 1, SLOWEST, FASTEST);
    });
  // The value in the template is fixed, so a redraw doesn't write to the field. It is corrected
  // when it is left: 20 is saved as 16 from the start, but the field says 16 only then. A chip has
  // to write its speed into the field by hand for the same reason.
  const exact =
    () => html`<div class="qtnum"><input type="number" id="qtSp" min=${SLOWEST} max=${FASTEST} step="0.05" value="2"
    @input=${(event: Event) => setSpeed(Number((event.target as HTMLInputElement).value))}
    @change=${(event: Event) => {
      (event.target as HTMLInputElement).value = String(speed);
    }}>× (0.1 to 16)</div>`;
  dialog = qtVideoDialog({
    title: 'Change video speed',
    source,
    stage: plainStage,
    isHeard: () => sound === 'keep',
    rows: () => html`
      ${qtRow(
        'Speed',
        qtChips('Speed', SPEEDS, speed, (chosen) => {
          setSpeed(chosen);
          for (const field of queryAll<HTMLInputElement>('#qtSp', dialog?.ov)) field.value = String(speed);
        }),
      )}
      ${qtRow('Exact speed', exact(), 'qtSp')}
      ${soundRow(source, ['Keep it (natural pitch)', 'Remove it'], sound, (chosen) =>
        set(() => {
          sound = chosen;
        }),
      )}
      ${
        speed > CHOPPY && sound === 'keep'
          ? qtWarning(
              'Above 4× speech turns choppy. Most sped-up videos sound better without it, or with music added in the editor.',
            )
          : nothing
      }
      ${qtOut('New length', formatTime(duration / speed, 1), `was ${formatTime(duration, 1)}`)}`,
    go(close) {
      close();
      // One even speed for the whole clip, so a ramp that it may have is removed.
      const clips = (clip: MainClip) => {
        clip.speed = speed;
        delete clip.ramp;
        silence(clip, sound);
      };
      // The name gets a comma in place of the decimal point: 1.25 becomes `1,25x`.
      changeAndSave(source, `${String(speed).replace('.', ',')}x`, { clips });
    },
  });
  // Needed once at the start, because `set` hasn't run yet and the preview would play at its
  // normal pace.
  show();
}
