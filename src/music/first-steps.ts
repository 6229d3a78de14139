/** Help for people who open a music tool for the first time. */
import { html } from 'lit-html';
import type { ViewHelp, ViewKey } from '../shell';

/**
 * Begins a sentence, hence the capital letter.
 */
const press = (touch: boolean) => (touch ? 'Tap' : 'Click');

/**
 * Views without an entry are allowed by Partial, so a lookup may give undefined. A choice leads
 * either to a view or to a tool. The targets in a dock are element ids: those of beats belong to
 * the controls drawn in beat-view.ts, so renaming one there means renaming it here as well.
 */
export const firstSteps: Readonly<Partial<Record<ViewKey, ViewHelp>>> = {
  music: {
    // Takes no notice of touch, because the sentence names no gesture.
    tip: () => 'Open a song to see its tempo and key, loop a part and slow it down to practise.',
    starters: {
      within: 'sgEmpty',
      heading: 'Or make something',
      choices: [
        {
          icon: 'batch',
          title: 'A beat',
          text: 'Drums on a grid, ready in minutes.',
          to: { view: 'beats' },
        },
        {
          icon: 'keys',
          title: 'A melody or song',
          text: 'Piano roll with chords, bass and melody.',
          to: { view: 'keys' },
        },
        {
          icon: 'fx_tempo',
          title: 'Find the BPM and key',
          text: 'Of any song on your device.',
          to: { tool: 'bpm' },
        },
        {
          icon: 'fx_tempo',
          title: 'Keep time',
          text: 'A metronome for practice.',
          to: { view: 'metro' },
        },
        {
          icon: 'fx_pitch',
          title: 'Tune an instrument',
          text: 'Guitar, bass, ukulele and more.',
          to: { view: 'tuner' },
        },
        {
          icon: 'fx_vocal',
          title: 'A karaoke version',
          text: 'Take the singing out of a song.',
          to: { tool: 'karaoke' },
        },
      ],
    },
    sample: { label: 'No song handy? Try a sample song' },
    words: 'practise practice song loop',
  },
  beats: {
    // With touch it begins "Tap the squares", otherwise "Click the squares". It is a function
    // because the wording depends on the device that asks.
    tip: (touch) =>
      `${press(touch)} the squares to add drum hits, then press play. Presets give you a beat to start from.`,
    dock: [
      { target: 'bmPlay', label: 'Play' },
      { target: 'bmPreset', label: 'Presets', icon: 'tpl' },
      { target: 'bmClear', label: 'New beat', icon: 'plus' },
      { target: 'bmExport', label: 'Export', icon: 'export' },
    ],
    words: 'drum',
  },
  keys: {
    // A template instead of a plain string, because of the bold words; as text, the tags would be
    // shown as they stand. Whoever displays a tip has to take both kinds.
    tip: (touch) =>
      html`${press(touch)} the grid to add notes and drag them longer. <b>Start a song</b> writes chords, bass and a melody for you.`,
    dock: [
      { target: 'ksStyleB', label: 'Start a song', icon: 'fx_enhance' },
      { target: 'ksPlay', label: 'Play' },
      { target: 'ksRec', label: 'Record', icon: 'mic' },
      { target: 'ksMixB', label: 'Mixer', icon: 'mix' },
      { target: 'ksExport', label: 'Export', icon: 'export' },
    ],
    words: 'midi melody',
  },
};
