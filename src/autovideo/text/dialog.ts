/** Asks what a video from text is to be about, and how it is to look and sound. */
import { html, nothing } from 'lit-html';
import * as v from 'valibot';
import {
  type AiBudgetReply,
  aiBudgetMessage,
  type Choice,
  clamp,
  fetchAiBudget,
  fieldRow,
  isTouchScreen,
  lacksAi,
  openDialog,
  optionsHtml,
  query,
  readSetting,
  selectRow,
  showToast,
  tickRow,
  writeSetting,
} from '../../shell';
import { TTS_LANGS, voicesFor, vPause } from '../../video/core';
import { focusText } from '../focus-text';
import { musicStyles } from '../library-sound';
import {
  PICTURE_SOURCES,
  SCENE_CHANGES,
  secondsToSay,
  type TextToVideoRequest,
  VIDEO_FORMATS,
  VIDEO_LENGTHS,
  VIDEO_STYLES,
} from './request';
import { runTextToVideo } from './run';
import './text-video.css';

/** What a whole video may take of the free AI. */
const NEEDED = 400;

/** Why none can be made today; empty when one can. */
export function limitText(budget: AiBudgetReply | undefined): string {
  // No reply counts as no limit, so a failed request blocks nobody. Otherwise both the site's rest
  // and the user's own must be above the need: exactly 400 is already too little. With 300 left
  // for all and 500 for the user the message is about everyone; once the user's own share is too
  // small, it is about them.
  if (!budget || Math.min(budget.left, budget.mine) > NEEDED) return '';
  return aiBudgetMessage({ scope: budget.mine <= NEEDED ? 'you' : 'all', resetAt: budget.resetAt });
}

const SETTING = 'velmoran.magic';
const NO_VOICE = 'none';

const languages: readonly Choice[] = Object.entries(TTS_LANGS);
const STYLES: readonly Choice[] = VIDEO_STYLES.map(([id, label]) => [id, label]);

/**
 * Asked for twice: by the schema when the module loads, and by the dialog each time it is drawn.
 */
const musicChoices = (): readonly Choice[] => [['auto', 'Pick for me'], ...musicStyles(), ['none', 'No music']];

/** One of the choices; the first value given where something else was kept. */
const oneOf = (choices: readonly Choice[], usual: string) =>
  v.fallback(
    v.pipe(
      v.string(),
      v.check((value) => choices.some(([id]) => String(id) === value)),
    ),
    usual,
  );

/**
 * Every field has a fallback of its own, so one outdated value in the storage doesn't cost the
 * others. It also means that an empty object parses to a full set of defaults, which the dialog
 * relies on.
 */
const Settings = v.object({
  mode: v.fallback(v.picklist(['idea', 'script']), 'idea'),
  prompt: v.fallback(v.string(), ''),
  script: v.fallback(v.string(), ''),
  aspect: oneOf(VIDEO_FORMATS, '9:16'),
  len: v.fallback(v.picklist(VIDEO_LENGTHS.map(([seconds]) => seconds as number)), 30),
  style: oneOf(STYLES, 'explainer'),
  pics: oneOf(PICTURE_SOURCES, 'video'),
  lang: oneOf(languages, 'en'),
  voice: v.fallback(v.string(), ''),
  music: oneOf(musicChoices(), 'auto'),
  trans: oneOf(SCENE_CHANGES, 'cross'),
  caps: v.fallback(v.boolean(), true),
  title: v.fallback(v.boolean(), true),
});
type MagicSettings = v.InferOutput<typeof Settings>;

/**
 * The keys are the modes of the schema, and field names the setting that holds the mode's text.
 * Each mode has its own, so changing tabs loses neither text.
 */
const MODES = {
  idea: {
    label: 'Describe it',
    field: 'prompt',
    placeholder: 'What is the video about? For example: 5 surprising facts about octopuses, for TikTok',
    missing: 'Describe the video first.',
  },
  script: {
    label: 'Use my own script',
    field: 'script',
    placeholder: 'Paste the words the voice should say.',
    missing: 'Paste your script first.',
  },
} as const;

/**
 * Only the text of the current mode goes along; the other is sent empty even if something is kept
 * in it. For a script the chosen length doesn't count: the time it takes to say is used, held
 * between 8 and 600 seconds, so a script of 5 seconds asks for 8.
 */
function requestOf(settings: MagicSettings): TextToVideoRequest {
  const { mode, prompt, script, len, style, lang, voice, pics, trans, aspect, music, caps, title } = settings;
  const isScript = mode === 'script';
  // The settings keep only the id, so the style's text is looked up here. The first style stands
  // in if the id isn't found.
  const [styleId, , styleText] = VIDEO_STYLES.find(([id]) => id === style) ?? VIDEO_STYLES[0]!;
  return {
    prompt: isScript ? '' : prompt.trim(),
    script: isScript ? script.trim() : '',
    len: isScript ? clamp(secondsToSay(script), 8, 600) : len,
    styleId,
    styleText,
    lang,
    langName: TTS_LANGS[lang] ?? 'English',
    voice: voice === NO_VOICE ? '' : voice,
    speed: 1,
    pics: pics as TextToVideoRequest['pics'],
    trans: trans as TextToVideoRequest['trans'],
    aspect: aspect as TextToVideoRequest['aspect'],
    music,
    caps,
    title,
  };
}

/**
 * Worked out at each drawing, since the site may turn out to have no AI only after a first
 * attempt. The third part is then true for the two sources that need it.
 */
const pictureSources = (): readonly Choice[] =>
  PICTURE_SOURCES.map(([id, label]) => [id, label, lacksAi('image') && (id === 'ai' || id === 'mix')]);

const NO_AI =
  'This site has no AI that writes scripts. Bring your own words: everything else works without one.';

/** Back after the site has said that it has no AI. */
const askForScript = () => askForText('', NO_AI);

/** `start` is a text to begin with, for the tab that was used last; `reason` tells why this dialog is back. */
export function askForText(start = '', reason = lacksAi('text') ? NO_AI : ''): void {
  vPause();
  const settings: MagicSettings = readSetting(SETTING, Settings, v.parse(Settings, {}));
  // The mode has to be settled before the start text is put in, because it decides which field
  // gets that text. With a reason given, the text goes to the script.
  if (reason) settings.mode = 'script';
  if (start) settings[MODES[settings.mode].field] = start;
  // Languages without a single voice aren't offered.
  const spoken = languages.filter(([lang]) => voicesFor(String(lang)).length > 0);
  const voices = (): readonly Choice[] => [
    ...voicesFor(settings.lang),
    [NO_VOICE, 'No voice (text on screen)'],
  ];
  // A voice belongs to a language, so one that isn't in the current list gives way to the first
  // that is. The list is never empty: it ends with "No voice", which is what a language without
  // voices gets. An empty setting means "not chosen yet" and is replaced here, while an empty
  // voice in the request means silence.
  const keepVoice = () => {
    if (!voices().some(([id]) => id === settings.voice)) settings.voice = String(voices()[0]![0]);
  };
  keepVoice();
  // Taken after the voice was checked. Whoever tries another language and comes back gets the
  // voice from the start, not the first of the list.
  const kept = { lang: settings.lang, voice: settings.voice };
  // Empty until the budget has come; then it both shows a note and disables the button.
  let limit = '';

  const toText = () => focusText(query<HTMLTextAreaElement>('#mgText', dialog.ov)!);
  const chooseMode = (mode: MagicSettings['mode']) => {
    settings.mode = mode;
    dialog.update();
    toText();
  };
  // The voices depend on the language, so this choice redraws the dialog. The other lists only
  // store their value, as nothing else shown depends on them.
  const chooseLanguage = (lang: string) => {
    settings.lang = lang;
    settings.voice = lang === kept.lang ? kept.voice : '';
    keepVoice();
    dialog.update();
  };
  const select = <K extends 'aspect' | 'style' | 'pics' | 'voice' | 'music' | 'trans'>(
    id: string,
    label: string,
    key: K,
    choices: readonly Choice[],
  ) =>
    selectRow(id, label, choices, settings[key], (value) => {
      settings[key] = value;
    });

  // The text is bound as a property, not as an attribute: once somebody has typed, an attribute
  // would no longer change what the box shows, and changing tabs would leave the old text there.
  // Typing stores all settings at once, so choices made before it are kept as well.
  const body = () => {
    const { mode, caps, title } = settings;
    const { field, placeholder } = MODES[mode];
    return html`<div class="seg wide" role="tablist" aria-label="What you have">${Object.entries(MODES).map(
      ([id, { label }]) =>
        html`<button role="tab" aria-selected=${id === mode} @click=${() => chooseMode(id as typeof mode)}>${label}</button>`,
    )}</div>
    ${reason ? html`<p class="note warn" role="alert">${reason}</p>` : nothing}
    <textarea class="tvt" id="mgText" rows="4" aria-label=${MODES[mode].label} placeholder=${placeholder} .value=${settings[field]}
      @input=${({ target }: Event) => {
        settings[field] = (target as HTMLTextAreaElement).value;
        // Also for those who press Escape by mistake.
        writeSetting(SETTING, settings);
      }}></textarea>
    <div class="tvg">
      ${select('mgAsp', 'Format', 'aspect', VIDEO_FORMATS)}
      ${fieldRow(
        'Length',
        html`<select id="mgLen" ?disabled=${mode === 'script'} @change=${({ target }: Event) => {
          settings.len = Number((target as HTMLSelectElement).value);
        }}>${optionsHtml(VIDEO_LENGTHS, settings.len)}</select>`,
        'mgLen',
      )}
      ${select('mgStyle', 'Style', 'style', STYLES)}
      ${select('mgPics', 'Pictures', 'pics', pictureSources())}
      ${selectRow('mgLang', 'Language', spoken, settings.lang, chooseLanguage)}
      ${select('mgVoice', 'Voice', 'voice', voices())}
      ${select('mgMusic', 'Music', 'music', musicChoices())}
      ${select('mgTr', 'Between scenes', 'trans', SCENE_CHANGES)}
    </div>
    <div class="tvc">
      ${tickRow('mgCaps', 'Captions timed to the voice', caps, (isOn) => {
        settings.caps = isOn;
      })}
      ${tickRow('mgTitle', 'Title at the start', title, (isOn) => {
        settings.title = isOn;
      })}
    </div>
    ${limit ? html`<p class="note" role="status">${limit}</p>` : nothing}
    <p class="note">Velmoran writes the script, records the voice on your device, finds footage and music, and builds an editable video. It opens as a new project, so your current one is kept.</p>`;
  };

  const make = (close: () => void) => {
    // Spaces alone count as nothing. The dialog stays open then, with the cursor in the box.
    const { field, missing } = MODES[settings.mode];
    if (!settings[field].trim()) {
      showToast(missing);
      toText();
      return;
    }
    // Choices made after the last keystroke haven't been stored until now.
    writeSetting(SETTING, settings);
    close();
    // The run goes on by itself after the dialog has closed. It gets the way back to the script
    // tab, for when the site says that it has no AI for writing.
    void runTextToVideo(requestOf(settings), askForScript);
  };

  const dialog = openDialog({
    title: 'Make a video from text',
    width: 600,
    body,
    buttons: () => [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Make my video',
        icon: 'spark',
        id: 'mgGo',
        cls: 'primary',
        disabled: limit !== '',
        onClick: make,
      },
    ],
  });
  // The dialog opens without waiting for the reply. If there is enough left, nothing is redrawn.
  void fetchAiBudget().then((budget) => {
    limit = limitText(budget);
    if (limit) dialog.update();
  });
  // On a touch screen the focus would bring up the keyboard over the choices.
  if (!isTouchScreen()) toText();
}
