/** Help for people who open the editor for the first time. */
import type { ViewHelp } from '../../shell';

/**
 * Plain data for the shell, tied to the rest by ids: `within` names the element of the empty
 * editor that takes the suggestions, and `button` the "Choose file" button in it. Whoever renames
 * `empty` or `eOpen` in the markup must do so here too. The other choices lead to a tool by its
 * key.
 */
export const firstSteps: ViewHelp = {
  // A function, because the gesture differs: with touch it reads "drag to select a part",
  // otherwise "drag across the waveform to select a part".
  tip: (touch) =>
    `Open a file, ${touch ? 'drag' : 'drag across the waveform'} to select a part, then pick an effect. With nothing selected, effects change the whole file.`,
  starters: {
    within: 'empty',
    heading: 'What do you want to do?',
    choices: [
      {
        icon: 'fx_enhance',
        title: 'Clean up a recording',
        text: 'Clearer voice, less noise and echo.',
        to: { tool: 'enhance' },
      },
      {
        icon: 'fx_nr',
        title: 'Remove background noise',
        text: 'Hiss, hum, wind and room noise.',
        to: { tool: 'nr' },
      },
      {
        icon: 'cut',
        title: 'Cut or trim a song',
        text: 'Open a file, select a part, cut it.',
        to: { button: 'eOpen' },
      },
      {
        icon: 'fx_vocal',
        title: 'Remove vocals',
        text: 'Get the music without the singing.',
        to: { tool: 'vocal' },
      },
      {
        icon: 'ring',
        title: 'Make a ringtone',
        text: 'Any song, for iPhone or Android.',
        to: { tool: 'ring' },
      },
      {
        icon: 'tts',
        title: 'Turn text into speech',
        text: 'Natural voices, ready to download.',
        to: { tool: 'tts' },
      },
    ],
  },
  sample: { label: 'No file handy? Try a voice recorded in a noisy room' },
  words: 'waveform wave edit',
};
