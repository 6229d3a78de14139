/** What an empty editor suggests to begin with: up to six choices and a sample, under the editor's own way in. */
import { html, nothing, render } from 'lit-html';
import { uxRunTool } from '../find/run-tool';
import { icon } from '../icons';
import { go } from '../router';
import {
  canOpenSample,
  openNoisySample,
  openSampleEdit,
  openSamplePhoto,
  openSampleSong,
  SAMPLE_TITLES,
} from '../start/samples';
import { toolRunners } from '../tools';
import { isBuilt, type ViewKey } from '../views';

interface Way {
  works(): boolean;
  run(): void;
}

interface Choice extends Way {
  icon: string;
  title: string;
  text: string;
}

interface Starter {
  /** The id of the editor's empty state. */
  id: string;
  heading: string;
  choices: readonly Choice[];
  sample: Way & { label: string; title?: string };
  /** With a good number of choices they stand alone, over this line. */
  alone?: string;
}

/** From how many choices on an empty state needs nothing else. */
const ENOUGH = 4;

const tool = (id: string): Way => ({
  works: () => toolRunners.find(id) !== undefined,
  run: () => uxRunTool(id),
});
const view = (key: ViewKey): Way => ({ works: () => isBuilt(key), run: () => go(key) });
/** Presses a button of the editor. */
const press = (id: string): Way => {
  const button = () => document.getElementById(id);
  return { works: () => button() !== null, run: () => button()?.click() };
};
const choice = (name: string, title: string, text: string, way: Way): Choice => ({
  icon: name,
  title,
  text,
  ...way,
});

const EMPTY_STARTERS: readonly Starter[] = [
  {
    id: 'vEmpty',
    heading: 'What are you making?',
    choices: [
      choice(
        'bolt',
        'A ranking or quiz short',
        'Top 5, tier list, guess in 3 seconds. Just type your list.',
        tool('viral'),
      ),
      choice(
        'fx_enhance',
        'A video from text',
        'AI writes it, picks clips and adds a voice.',
        press('vMagicB'),
      ),
      choice('plus', 'An edit of my own clips', 'Videos, photos and music from your device.', press('vAdd')),
      choice('cc', 'Captions for a video', 'Words appear as they are spoken.', tool('captions')),
      choice(
        'clips',
        'Short clips from a long video',
        'Finds the best moments for Shorts and Reels.',
        tool('clips'),
      ),
      choice('tpl', 'Something from a template', 'Ready-made styles you fill with your clips.', press('vTpl')),
    ],
    sample: {
      label: 'No files yet? Open a sample edit',
      works: () => canOpenSample('video'),
      run: () => void openSampleEdit(),
    },
    alone: 'or drop videos, photos and music here',
  },
  {
    id: 'empty',
    heading: 'What do you want to do?',
    choices: [
      choice('fx_enhance', 'Clean up a recording', 'Clearer voice, less noise and echo.', tool('enhance')),
      choice('fx_nr', 'Remove background noise', 'Hiss, hum, wind and room noise.', tool('nr')),
      choice('cut', 'Cut or trim a song', 'Open a file, select a part, cut it.', press('eOpen')),
      choice('fx_vocal', 'Remove vocals', 'Get the music without the singing.', tool('vocal')),
      choice('ring', 'Make a ringtone', 'Any song, for iPhone or Android.', tool('ring')),
      choice('tts', 'Turn text into speech', 'Natural voices, ready to download.', tool('tts')),
    ],
    sample: {
      label: 'No file handy? Try a voice recorded in a noisy room',
      title: SAMPLE_TITLES.voice,
      works: () => canOpenSample('audio'),
      run: () => void openNoisySample(),
    },
  },
  {
    id: 'sgEmpty',
    heading: 'Or make something',
    choices: [
      choice('batch', 'A beat', 'Drums on a grid, ready in minutes.', view('beats')),
      choice('keys', 'A melody or song', 'Piano roll with chords, bass and melody.', view('keys')),
      choice('fx_tempo', 'Find the BPM and key', 'Of any song on your device.', tool('bpm')),
      choice('fx_tempo', 'Keep time', 'A metronome for practice.', view('metro')),
      choice('fx_pitch', 'Tune an instrument', 'Guitar, bass, ukulele and more.', view('tuner')),
      choice('fx_vocal', 'A karaoke version', 'Take the singing out of a song.', tool('karaoke')),
    ],
    sample: {
      label: 'No song handy? Try a sample song',
      works: () => canOpenSample('music'),
      run: () => void openSampleSong(),
    },
  },
];

export function addEmptyStarters(): void {
  for (const { id, heading, choices, sample, alone } of EMPTY_STARTERS) {
    const empty = document.getElementById(id);
    const offered = choices.filter((one) => one.works());
    if (!empty || empty.querySelector('.uxstart') || (offered.length === 0 && !sample.works())) continue;
    const stands = alone !== undefined && offered.length >= ENOUGH;
    const block = document.createElement('div');
    block.className = 'uxstart';
    empty.classList.toggle('started', stands);
    render(
      html`${
        offered.length > 0
          ? html`<h3>${heading}</h3><div class="starters">${offered.map(
              (one) =>
                html`<button title=${one.text} @click=${() => one.run()}>${icon(one.icon)}<b>${one.title}</b><small>${one.text}</small></button>`,
            )}</div>`
          : nothing
      }
      ${
        sample.works()
          ? html`<button class="btn ghost sample" title=${sample.title ?? nothing} @click=${() => sample.run()}>${icon('play')}${sample.label}</button>`
          : nothing
      }
      ${stands ? html`<p>${alone}</p>` : nothing}`,
      block,
    );
    empty.append(block);
  }
}

/** The image editor's start screen has its own choices; a photo to try them on stands beside its Open button. */
export function addSamplePhotoButton(): void {
  const open = document.getElementById('imOpenB');
  if (!open || !canOpenSample('image') || document.getElementById('uxImSample')) return;
  const button = document.createElement('button');
  button.id = 'uxImSample';
  button.className = 'btn lg';
  button.textContent = 'Try a sample photo';
  button.title = SAMPLE_TITLES.photo;
  button.onclick = () => void openSamplePhoto();
  open.after(button);
}
