/** The export dialog: what the file is to be, and how large it will get. */
import { html, nothing } from 'lit-html';
import { until } from 'lit-html/directives/until.js';
import {
  type Choice,
  cleanFileName,
  type DialogHandle,
  fieldRow,
  formatTime,
  openDialog,
  optionsHtml,
  showToast,
} from '../../../shell';
import { editInFrame } from '../edit/follow-frame';
import { vSyncLinks } from '../edit/links';
import { vOutSize } from '../frame-size';
import { isLoudnessSet, vExportRun, vPause } from '../operations';
import { edit } from '../project/undo';
import { exportFields } from '../tables';
import { FRAME_RATES, vDuration } from '../time';
import type { Aspect, ExportOptions, OutputSize } from '../types';
import { VX } from '../vx';
import { pickVideoAudioCodec, pickVideoCodec } from './codecs';
import { exportedPart, isHeard, QUALITY } from './plan';
import { mp4SoundNote } from './sound-note';
import { openSoundInAudioEditor } from './sound-only';

interface Preset {
  label: string;
  res: OutputSize;
  fps: number;
  q: keyof typeof QUALITY;
  /** The shape of frame it is made for. */
  aspect?: Aspect;
}

const EXPORT_PRESETS: Readonly<Record<string, Preset>> = {
  yt1080: { label: 'YouTube 1080p', res: '1080', fps: 30, q: 'high' },
  yt4k: { label: 'YouTube 4K', res: '2160', fps: 30, q: 'high' },
  social: { label: 'TikTok, Reels and Shorts', res: '1080', fps: 30, q: 'high', aspect: '9:16' },
  insta: { label: 'Instagram post', res: '1080', fps: 30, q: 'high', aspect: '4:5' },
  web: { label: 'Small file for the web', res: '720', fps: 30, q: 'std' },
  master: { label: 'Best quality master', res: '2160', fps: 60, q: 'max' },
};

const SIZES: readonly [OutputSize, string][] = [
  ['480', '480p'],
  ['720', '720p'],
  ['1080', '1080p (Full HD)'],
  ['1440', '1440p (2K)'],
  ['2160', '4K'],
];
const RATES = FRAME_RATES.map(([rate, label]): Choice => [rate, `${label} fps`]);
const LEVELS: readonly Choice[] = [
  ['', 'Leave as it is'],
  ['-14', 'YouTube, Spotify, TikTok (−14 LUFS)'],
  ['-16', 'Apple, podcasts (−16 LUFS)'],
  ['-23', 'TV broadcast (−23 LUFS)'],
];
const CODECS = [
  ['avc', 'H.264 (plays everywhere)'],
  ['hevc', 'HEVC (smaller files)'],
  ['av1', 'AV1 (smallest files)'],
] as const;

/** What this browser can't do is shown, but can't be chosen. */
async function abilities(): Promise<{ codecs: ReadonlySet<string>; large: boolean; aac: boolean }> {
  const found = await Promise.all(CODECS.map(([id]) => pickVideoCodec(id, 1920, 1080, 30, 8_000_000)));
  const codecs = new Set(CODECS.flatMap(([id], i) => (found[i]?.mux === id ? [id] : [])));
  const [width, height] = vOutSize('2160');
  const large = (await pickVideoCodec('avc', width, height, 30, 40_000_000))?.mux === 'avc';
  return { codecs, large, aac: (await pickVideoAudioCodec())?.mux !== 'opus' };
}

const TOO_LARGE = "This browser can't write H.264 that large";

type Settings = Required<Pick<ExportOptions, 'name' | 'res' | 'fps' | 'q' | 'container' | 'codec'>> & {
  preset: string;
  lufs: string;
  range: boolean;
};

function remembered(): Settings {
  const { name, res, fps, q, container, codec, lufs, range } = VX.exportMem ?? {};
  const preset = (VX.exportMem as { preset?: string } | null)?.preset ?? '';
  return {
    name: name ?? (VX.pname || 'My video'),
    preset,
    res: res ?? '1080',
    fps: VX.fps ?? fps ?? 30,
    q: q ?? 'high',
    container: container ?? 'mp4',
    codec: codec ?? 'avc',
    lufs: lufs ? String(lufs) : isLoudnessSet(VX) ? '' : '-14',
    range: range ?? false,
  };
}

/** "1920 × 1080 · 30 fps · 1:05 · about 42 MB" */
export function describeFile({ res, fps, q, range }: Pick<Settings, 'res' | 'fps' | 'q' | 'range'>): string {
  const [width, height] = vOutSize(res);
  const [from, to] = exportedPart(range);
  const length = to - from;
  const megabytes = ((width * height * fps * QUALITY[q] + 192_000) * length) / 8 / 1_048_576;
  const size = megabytes < 10 ? megabytes.toFixed(1) : String(Math.round(megabytes));
  return `${width} × ${height} · ${fps} fps · ${formatTime(length, 0)} · about ${size} MB`;
}

/** At once, so that the preview shows what it does. */
function keepLegal(event: Event): void {
  edit(() => {
    VX.legal = (event.target as HTMLInputElement).checked;
  });
}

export async function openExportDialog(): Promise<void> {
  vSyncLinks();
  if (vDuration() === 0) {
    showToast('Add a video or photo first.');
    return;
  }
  vPause();
  const { codecs, large, aac } = await abilities();
  const tooLarge = (res: OutputSize) => !large && Number(res) > 1080 && TOO_LARGE;
  const hasRange = VX.inPt !== null || VX.outPt !== null;
  const settings = remembered();
  let dialog: DialogHandle | null = null;

  const select = (id: string, label: string, key: keyof Settings, choices: readonly Choice[], off = '') => {
    const change = (event: Event) => {
      const { value } = event.target as HTMLSelectElement;
      Object.assign(settings, { [key]: key === 'fps' ? Number(value) : value });
      const preset = key === 'preset' ? EXPORT_PRESETS[value] : undefined;
      if (preset) Object.assign(settings, { res: preset.res, fps: preset.fps, q: preset.q });
      dialog?.update();
    };
    return fieldRow(
      label,
      html`<select id=${id} ?disabled=${off !== ''} title=${off || nothing} @change=${change}>${optionsHtml(choices, settings[key])}</select>`,
      id,
    );
  };
  const warning = () => {
    const { aspect } = EXPORT_PRESETS[settings.preset] ?? {};
    if (!aspect || aspect === VX.aspect) return html`<p id="veWarn" hidden></p>`;
    const change = () => {
      editInFrame(() => {
        VX.aspect = aspect;
      });
      dialog?.update();
    };
    return html`<p id="veWarn" class="note warn">This preset is made for ${aspect}. Your project is ${VX.aspect}.
      <button class="lnk" id="veSwitch" @click=${change}>Switch to ${aspect}</button></p>`;
  };
  const body = () => html`
    ${fieldRow(
      'File name',
      html`<input id="veName" .value=${settings.name} @input=${(event: Event) => {
        settings.name = (event.target as HTMLInputElement).value;
      }}>`,
      'veName',
    )}
    <div class="cols">
      ${select('vePreset', 'Preset', 'preset', [['', 'Custom'], ...Object.entries(EXPORT_PRESETS).map(([id, { label, res }]): Choice => [id, label, tooLarge(res)])])}
      ${select(
        'veRes',
        'Resolution',
        'res',
        SIZES.map(([id, label]): Choice => [id, label, tooLarge(id)]),
      )}
      ${select('veFps', 'Frame rate', 'fps', RATES)}
      ${select('veQ', 'Quality', 'q', [
        ['std', 'Standard'],
        ['high', 'High'],
        ['max', 'Best'],
      ])}
      ${select('veCont', 'Format', 'container', [
        ['mp4', aac ? 'MP4 (plays everywhere)' : 'MP4'],
        ['webm', 'WebM (for websites)'],
      ])}
      ${select(
        'veCodec',
        'Codec',
        'codec',
        CODECS.map(
          ([id, label]): Choice =>
            codecs.has(id) ? [id, label] : [id, `${label} (not in this browser)`, true],
        ),
        settings.container === 'webm' ? 'WebM files have a codec of their own' : '',
      )}
      ${select('veLufs', 'Sound level', 'lufs', LEVELS)}
      ${fieldsAt('form')}
    </div>
    ${
      hasRange
        ? html`<label class="check"><input type="checkbox" id="veRange" .checked=${settings.range} @change=${(
            event: Event,
          ) => {
            settings.range = (event.target as HTMLInputElement).checked;
            dialog?.update();
          }}>Only export from the in point to the out point</label>`
        : nothing
    }
    ${warning()}
    ${settings.container === 'mp4' && isHeard() ? until(mp4SoundNote(), nothing) : nothing}
    <label class="check"><input type="checkbox" id="veLegal" .checked=${VX.legal} @change=${keepLegal}>Broadcast safe (keep levels between 16 and 235 for TV)</label>
    <p id="veInfo" class="hint" role="status">${describeFile({ ...settings, range: settings.range && hasRange })}</p>
    ${fieldsAt('note')}`;

  const start = (close: () => void, overlay: HTMLElement) => {
    const { lufs, range, ...rest } = settings;
    const name = cleanFileName(settings.name).replace(/\.(mp4|webm)$/i, '') || 'My video';
    const options: ExportOptions & { preset: string } = {
      ...rest,
      name,
      lufs: lufs ? Number(lufs) : null,
      range: range && hasRange,
      stream: true,
    };
    for (const field of exportFields.rows()) field.apply?.(overlay, options);
    VX.exportMem = options;
    close();
    void vExportRun(options);
  };
  dialog = openDialog({
    title: 'Export video',
    width: 520,
    body,
    buttons: [
      {
        label: 'Audio only',
        cls: 'left ghost',
        onClick(close) {
          close();
          void openSoundInAudioEditor(settings.name);
        },
      },
      { label: 'Cancel', onClick: (close) => close() },
      { label: 'Export', cls: 'primary', id: 'veGo', onClick: start },
    ],
  });
}

function fieldsAt(place: 'form' | 'note') {
  return exportFields
    .rows()
    .map((field) => (field.place === place ? field.markup(VX.exportMem ?? {}) : nothing));
}
