/** What the shorts maker adds in the video editor. */
import { MUSIC } from '../../library';
import { later, publish, viewParts } from '../../shell';
import { VX, vDuration, videoTools, vSeek } from '../../video/core';
import { wideWay } from '../start-ways';
import { templateKinds } from '../templates/kinds';
import { formatOfTemplate, SHORTS_FORMATS } from './formats';
import { shorts } from './later';
import { isLook } from './looks';
import { isOpenShort, SHORTS_CATEGORY, SHORTS_TEMPLATES } from './template';

/**
 * The dynamic import fetches the module when this callback runs, not when the editor registers its
 * tools. Its functions are named by string further down, so those strings have to match what the
 * module exports.
 */
const tests = later(() => import('./test-hook'));

export function install(): void {
  // One closure serves the tool button, the start card and the banner, so the three open the same
  // picker. `void` drops the result, which none of them needs.
  const viralPicker = () => void shorts.fn('viralPicker')();
  videoTools.add({
    id: 'vViral',
    place: 'add',
    order: 510,
    menu: 'uxmCreate',
    icon: 'bolt',
    label: 'Viral shorts',
    title: 'Rankings, tier lists, quizzes and more: type your list and it’s made for you',
    press: viralPicker,
    dock: [950, 'Shorts'],
  });
  viewParts.add({
    id: 'viral-start',
    view: 'video',
    place: 'start',
    markup: () =>
      wideWay(
        'bolt',
        'Make a ranking or quiz short',
        'Top 5, tier list, guess in 3 seconds and more. Just type your list.',
        viralPicker,
      ),
  });
  templateKinds.add({
    id: 'shorts',
    category: SHORTS_CATEGORY,
    badge: 'Type your list',
    templates: () => SHORTS_TEMPLATES,
    suits: isOpenShort,
    // A look that `isLook` doesn't know becomes undefined, and the maker then opens without a
    // chosen look. The `!` relies on the template belonging to a known format.
    use(template) {
      const look = isLook(template.look) ? template.look : undefined;
      void shorts.fn('shortsMaker')(formatOfTemplate(template)!, look);
    },
    banner: {
      title: 'New: ranking and quiz shorts',
      text: 'Top 5, tier lists, guess in 3 seconds, would you rather… Type your list and it’s done.',
      open: viralPicker,
    },
  });
  publish('__vv', {
    // Worked out anew at each call, so it shows the project as it is then. Lanes are counted once:
    // texts on lanes 0, 0 and 1 give `texts` 3 and `lanes` 2.
    state: () => ({
      clips: VX.v1.length,
      texts: VX.texts.length,
      sounds: VX.audio.length,
      lanes: new Set(VX.texts.map(({ lane }) => lane)).size,
      duration: vDuration(),
      aspect: VX.aspect,
    }),
    seek: vSeek,
    // `found` is false for a format whose music key has no entry in the library.
    defs: () =>
      SHORTS_FORMATS.map(({ k, music }) => ({ k, music, found: MUSIC.some((entry) => entry.k === music) })),
    texts: tests.fn('placedTexts'),
    mix: tests.fn('mix'),
    mock: tests.fn('mock'),
  });
}
