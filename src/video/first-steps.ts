/** Help for people who open the editor for the first time. */
import type { ViewHelp } from '../shell';

/**
 * Plain data that rows.ts spreads into the editor's view entry, next to its id and wing. Its one
 * import is a type, so the page can show it before the editor's code is loaded; importing a value
 * from the wing here would end that. Each choice leads either to a tool or to a button, both named
 * by plain strings that the compiler may not check against the real ids. For instance, "captions"
 * is also a key of the task table in rows.ts, so renaming it there means changing it here.
 */
export const firstSteps: ViewHelp = {
  starters: {
    within: 'vEmpty',
    heading: 'What are you making?',
    choices: [
      {
        icon: 'bolt',
        title: 'A ranking or quiz short',
        text: 'Top 5, tier list, guess in 3 seconds. Just type your list.',
        to: { tool: 'viral' },
      },
      {
        icon: 'fx_enhance',
        title: 'A video from text',
        text: 'AI writes it, picks clips and adds a voice.',
        to: { button: 'vMagicB' },
      },
      {
        icon: 'plus',
        title: 'An edit of my own clips',
        text: 'Videos, photos and music from your device.',
        to: { button: 'vAdd' },
      },
      {
        icon: 'cc',
        title: 'Captions for a video',
        text: 'Words appear as they are spoken.',
        to: { tool: 'captions' },
      },
      {
        icon: 'clips',
        title: 'Short clips from a long video',
        text: 'Finds the best moments for Shorts and Reels.',
        to: { tool: 'clips' },
      },
      {
        icon: 'tpl',
        title: 'Something from a template',
        text: 'Ready-made styles you fill with your clips.',
        to: { button: 'vTpl' },
      },
    ],
    close: true,
  },
  sample: { label: 'No files yet? Open a sample edit' },
  words:
    'timeline keyframe keyframes transitions effects montage crop rotate turn flip mirror speed faster slower fast forward reverse backwards mute merge join stitch convert mov to mp4 webm to mp4 mkv compress compressor smaller vertical 9:16 merge mp4 files slideshow picture in picture split screen watermark add my logo to a video zoom resize loop a video speed ramp portrait change format video for youtube reel youtube chapters multicam prores export to premiere feedback review',
};
