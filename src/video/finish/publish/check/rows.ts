/** What is good about a video for an app, what isn't, and what helps. */
import { counted, formatTime, showToast } from '../../../../shell';
import {
  applyCutPlan,
  edit,
  editInFrame,
  isClipHeard,
  isFilmSound,
  isImageClip,
  itemDur,
  layoutText,
  mainTrackEnd,
  mediaOf,
  SourceEdge,
  soundRole,
  type TextItem,
  UNDO_ACTION,
  VX,
  v1Starts,
  vAddText,
  vAutoCaptions,
  vDraw,
  vDuration,
  vOutSize,
  vSeek,
} from '../../../core';
import { vSounds } from '../../../tools';
import type { Heard } from './listen';
import {
  type Box,
  isTall,
  type PlatformKey,
  POST_PLATFORMS,
  rectOverlap,
  SAFE_ZONES,
  type SafeZoneKey,
} from './platforms';
import { showSafeZones } from './safe-zones';

/**
 * One finding about the project for a platform, with a state that counts towards the score.
 * `checkRows` collects them from the row makers, which read `VX` directly and leave out what
 * doesn't apply. A fix runs later, on a press, and may meet a project that has changed; so
 * `cutStart` and `moveClear` work out their targets anew. The measured silence, however, stays the
 * one from the check.
 */
export interface PostCheckRow {
  st: 'ok' | 'warn' | 'bad';
  title: string;
  detail: string;
  /** The action answers `false` when there was nothing that it could do. */
  fix?: { label: string; action: () => unknown };
}

const ok = (title: string, detail: string): PostCheckRow => ({ st: 'ok', title, detail });

/** What most apps play videos at. */
const APP_LUFS = -14;

function shapeRow(platform: PlatformKey): PostCheckRow {
  const { name, tall } = POST_PLATFORMS[platform];
  // Only the mismatch on a tall platform is `bad`; a tall video on a wide one is merely a warning.
  if (tall && !isTall()) {
    return {
      st: 'bad',
      title: 'Shape',
      detail: `${name} shows tall 9:16 videos full screen. This one is ${VX.aspect}.`,
      fix: {
        label: 'Make it 9:16',
        action: () =>
          editInFrame(() => {
            VX.aspect = '9:16';
            // Only clips set to `fit` change, as they would leave bars in the new shape. Other
            // settings are kept.
            for (const clip of VX.v1) if (clip.fit === 'fit') clip.fit = 'fill';
          }),
      },
    };
  }
  if (!tall && isTall()) {
    return {
      st: 'warn',
      title: 'Shape',
      detail: 'Normal YouTube videos are wide (16:9). Tall videos get black bars there.',
    };
  }
  return ok('Shape', `${VX.aspect} fits ${name}.`);
}

function lengthRow(platform: PlatformKey): PostCheckRow {
  const { name, ideal, max } = POST_PLATFORMS[platform];
  const length = vDuration();
  const told = formatTime(length, 0);
  // The hard limit comes first, because what exceeds it exceeds the ideal too. For Reels, 200 s is
  // `bad` and 90 s a warning. A limit of 0 is skipped.
  if (max > 0 && length > max) {
    const detail = `${told} is longer than ${name} allows (${formatTime(max, 0)}).`;
    return { st: 'bad', title: 'Length', detail };
  }
  if (ideal > 0 && length > ideal) {
    const detail = `${told} long. Videos under a minute get watched to the end more often.`;
    return { st: 'warn', title: 'Length', detail };
  }
  return ok('Length', `${told} long.`);
}

function levelOnExport(): void {
  // Leaves the project's sound as it is and keeps the other remembered export settings.
  VX.exportMem = { ...VX.exportMem, lufs: APP_LUFS };
  showToast('The export will set the loudness to −14 LUFS.');
}

export function soundRows(platform: PlatformKey, heard: Heard | null): PostCheckRow[] {
  // Without a mix nothing is known about the sound, so it neither helps nor harms the score.
  if (!heard) return [];
  const { loudness, peak } = heard;
  // Silence has a loudness of minus infinity, which would make the distance below meaningless.
  if (!Number.isFinite(loudness)) {
    return [
      {
        st: 'warn',
        title: 'Sound',
        detail: 'The video is silent. Most people scroll past silent videos. Add music or a voiceover.',
        fix: { label: 'Add music', action: () => vSounds() },
      },
    ];
  }
  const told = `${loudness.toFixed(1).replace('-', '−')} LUFS`;
  const rows: PostCheckRow[] = [];
  // Up to 2.5 LUFS either way passes: −12 is fine, while −17 is 3 away and counts as quieter.
  if (Math.abs(loudness - APP_LUFS) > 2.5) {
    const sounds = loudness < APP_LUFS ? 'quieter' : 'squashed';
    rows.push({
      st: 'warn',
      title: 'Loudness',
      detail: `${told}. Apps play videos at about −14 LUFS, so yours will sound ${sounds} next to others.`,
      fix: { label: 'Fix on export', action: levelOnExport },
    });
  } else rows.push(ok('Loudness', `${told}, right for ${POST_PLATFORMS[platform].name}.`));
  // Judged apart from loudness, since a video of the right loudness can still have single samples
  // near full scale.
  if (peak > -0.5) {
    const detail = 'Some parts hit the maximum level and may crackle. Exporting at −14 LUFS fixes this.';
    rows.push({ st: 'warn', title: 'Peaks', detail });
  }
  return rows;
}

/** A moment before the first sound is kept. */
const BREATH = 0.1;
/** What must be left of the video. */
const LEAST_REST = 0.5;

/** Whether people see something before they hear anything: a title, a photo, the user's own intro. */
function showsSomething(until: number): boolean {
  // `starts` runs parallel to `VX.v1`. A shape counts even without text, while overlays with `adj`
  // or `brand` don't count.
  const starts = v1Starts();
  return (
    VX.texts.some(({ start, text, shape }) => start < until && (shape || text.trim())) ||
    VX.ovl.some(({ start, adj, brand }) => start < until && !adj && !brand) ||
    VX.v1.some((clip, i) => starts[i]! < until && (clip.brand || isImageClip(clip)))
  );
}

/** Music that plays there already, but isn't heard yet. */
const openingMusic = (until: number) =>
  VX.audio.filter((sound) => sound.start < until && sound.link === undefined && soundRole(sound) === 'mus');

/**
 * `hasOwnSound` is declared further down. That works because this is called only once the module
 * has loaded.
 */
const hasFilmSound = () => hasOwnSound() || VX.audio.some(isFilmSound);

/** What is cut to begin sooner: the film, unless something is to be seen there or only the music is slow. */
function slowStart(silent: number) {
  // With 2 s of silence, `until` is 1.9, so 0.1 s of quiet stays before the first sound.
  const until = silent - BREATH;
  // A song must outlast the silence by half a second. One that starts at 0.5 s, with 2 s of
  // silence, has to be longer than 2 s.
  const music = openingMusic(until).filter((song) => itemDur(song) > silent - song.start + LEAST_REST);
  const isShown = showsSomething(until);
  // If there is music but the film itself has no sound, only the music is late, and the picture is
  // left alone.
  const isFilm = !isShown && (music.length === 0 || hasFilmSound()) && mainTrackEnd() > silent + LEAST_REST;
  return { until, music, isShown, isFilm };
}

/** Cuts the quiet start out of the film and the music that plays there, or of the music alone. */
function cutStart(silent: number): boolean {
  const { until, music, isFilm } = slowStart(silent);
  const starts = v1Starts();
  // Ranges count from each clip's own start. With `until` at 1.9, a clip of 1.2 s goes whole as 0
  // to 1.2, and the next one loses 0 to 0.7.
  const plans = VX.v1.flatMap((it, i) => {
    const start = starts[i]!;
    return isFilm && start < until
      ? [{ it, start, r: [[0, Math.min(itemDur(it), until - start)] as const] }]
      : [];
  });
  // Refused before the edit begins, so nothing is left half cut. The `false` makes the button in
  // the dialog usable again.
  if (plans.some(({ it }) => it.ramp || it.rev)) {
    showToast("A clip at the start changes speed or plays backwards, so it can't be cut here.", 'warn');
    return false;
  }
  const done = edit(() => {
    // It still ends where it did, as far as there is more of it.
    for (const song of music) {
      // A song that starts at 0.5 s, with `until` at 1.9, loses 1.4 s at its front and is given up
      // to as much at its end.
      const cut = until - song.start;
      new SourceEdge(song, 'l').grow(-cut, LEAST_REST);
      new SourceEdge(song, 'r').grow(cut, LEAST_REST);
    }
    // The cut has to stand first: with music on the left of `||`, it would never be carried out.
    return applyCutPlan(plans) > 0 || music.length > 0;
  });
  if (!done) {
    showToast('There is nothing to cut at the start.');
    return false;
  }
  vSeek(0);
  const what = isFilm ? '' : ' of the music';
  showToast(`Cut ${until.toFixed(1)} s from the start${what}`, '', UNDO_ACTION);
  return true;
}

function addHook(): void {
  vSeek(0);
  vAddText({
    text: 'Wait for it…',
    start: 0,
    dur: 2.5,
    size: 'l',
    style: 'box',
    pos: 'top',
    anim: 'pop',
  });
}

export function hookRow(silent: number): PostCheckRow {
  const title = 'First seconds';
  const { music, isShown, isFilm } = slowStart(silent);
  // A visible opening excuses the silence unless music is playing there unheard. Without a mix
  // `silent` is 0, so this can't apply.
  if (silent >= 0.8 && (!isShown || music.length > 0)) {
    const happens = isShown ? 'Nothing is heard' : 'Nothing happens';
    return {
      st: 'bad',
      title,
      detail: `${happens} for the first ${silent.toFixed(1)} s. People decide in about a second whether to keep watching.`,
      ...(isFilm || music.length > 0
        ? { fix: { label: 'Cut the slow start', action: () => cutStart(silent) } }
        : {}),
    };
  }
  const hasText = VX.texts.some(({ shape, text, start }) => !shape && text.trim() && start < 2);
  // The user's own logo and intro are nothing that people stay for.
  const hasCut =
    v1Starts().some((start, i) => i > 0 && start < 3 && VX.v1[i - 1]!.brand !== 'intro') ||
    VX.ovl.some(({ start, adj, brand }) => !adj && !brand && start < 3);
  // Two of three signs are enough: an early sound, a text, or a change of picture. A silence of
  // 0.7 s therefore needs both of the others.
  if (Number(silent < 0.6) + Number(hasText) + Number(hasCut) >= 2) {
    return ok(title, 'The first seconds start fast and show text or movement.');
  }
  return {
    st: 'warn',
    title,
    detail:
      'Grab attention in the first 2 seconds: put a short title on screen or start with the most exciting moment.',
    ...(hasText ? {} : { fix: { label: 'Add a title', action: addHook } }),
  };
}

/** Whether a clip of the main track can be heard. */
const hasOwnSound = () => VX.v1.some((clip) => isClipHeard(clip));

export function captionRow(): PostCheckRow | null {
  const title = 'Captions';
  const captions = VX.texts.filter(({ cap }) => cap);
  if (captions.length === 0) {
    // With no sound from the main track's clips there is nothing to caption, and the row is left
    // out.
    if (!hasOwnSound()) return null;
    return {
      st: 'bad',
      title,
      detail: 'Most people watch with the sound off. Add captions so they can follow.',
      fix: { label: 'Add captions', action: vAutoCaptions },
    };
  }
  // More than 22 characters a second is too fast: 40 characters in 1.5 s make about 27. The floor
  // of 0.2 s keeps a caption without length from dividing by zero.
  const fast = captions.filter(({ text, dur }) => text.length / Math.max(0.2, dur) > 22).length;
  // Up to a fifth may be too fast: 2 of 10 pass, 3 don't.
  if (fast > 0.2 * captions.length) {
    const what = fast === 1 ? 'caption flashes' : 'captions flash';
    const detail = `${fast} ${what} by too quickly to read. Use word-by-word captions or fewer words per caption.`;
    return { st: 'warn', title, detail };
  }
  // Size matters only in a tall video; in a wide one the count is 0 and the warning can't appear.
  const small = isTall() ? captions.filter(({ size }) => size === 's').length : 0;
  if (small > 0.5 * captions.length) {
    return {
      st: 'warn',
      title,
      detail: 'Captions are small for a phone screen. Make them medium or large.',
      fix: {
        label: 'Make them bigger',
        action: () =>
          edit(() => {
            for (const text of VX.texts) if (text.cap) text.size = 'm';
          }),
      },
    };
  }
  return ok(title, `${counted(captions.length, 'caption')}, easy to read.`);
}

/** Where a text stands in the frame, as fractions of it. */
function textBoxRect(item: TextItem, width: number, height: number): Box {
  // Serves only for measuring, so one pixel is enough.
  const surface = new OffscreenCanvas(1, 1).getContext('2d')!;
  const { cx, cy, fs, total, wmax, xf } = layoutText(surface, width, height, item, Math.min(item.dur, 0.5));
  // Adds 0.6 of the font size to the widest line, then turns pixels into fractions, so that the
  // box can be compared with the zones.
  const w = ((wmax + 0.6 * fs) * xf.scale) / width;
  const h = (total * xf.scale) / height;
  const [x, y] = [cx / width, cy / height];
  return [x - w / 2, y - h / 2, x + w / 2, y + h / 2];
}

function shift(item: TextItem, prop: 'x' | 'y', by: number): void {
  if (by === 0) return;
  // Resting value and keyframes move by the same amount, so an animated text keeps its motion and
  // only its place changes.
  item.xf = { ...item.xf, [prop]: item.xf[prop] + by };
  const keys = item.kf[prop];
  if (keys) item.kf = { ...item.kf, [prop]: keys.map((key) => ({ ...key, v: key.v + by })) };
}

/** The texts that an app's buttons lie over, and where they stand now. */
function coveredTexts(platform: SafeZoneKey): { item: TextItem; box: Box }[] {
  const { boxes } = SAFE_ZONES[platform];
  const [width, height] = vOutSize('1080');
  // `rectOverlap(box, box)` is the text's own area, so a text counts once a single zone covers
  // more than a quarter of it. Shares in different zones aren't added up.
  return VX.texts
    .filter(({ shape, sticker, text }) => !shape && !sticker && text.trim())
    .map((item) => ({ item, box: textBoxRect(item, width, height) }))
    .filter(({ box }) => boxes.some((zone) => rectOverlap(box, zone) > 0.25 * rectOverlap(box, box)));
}

function moveClear(platform: SafeZoneKey): void {
  edit(() => {
    // Other fixes may have changed them since the check.
    for (const { item, box } of coveredTexts(platform)) {
      const [, y0, x1, y1] = box;
      // The targets 0.76, 0.1 and 0.82 lie clear of the zones of all three apps. A bottom edge at
      // 0.9 moves up by 0.14, and a top edge at 0.02 moves down by 0.08.
      if (y1 > 0.78) shift(item, 'y', 0.76 - y1);
      if (y0 < 0.09) shift(item, 'y', 0.1 - y0);
      if (x1 > 0.84 && y0 > 0.35) shift(item, 'x', 0.82 - x1);
    }
  });
  showSafeZones(platform);
  vDraw();
  showToast('Moved into the safe area. The red areas show where the app covers your video.');
}

function zoneRow(platform: PlatformKey): PostCheckRow | null {
  // `SAFE_ZONES` has no entry for YouTube, so this must come before the lookup.
  if (platform === 'youtube' || !isTall()) return null;
  const { name } = SAFE_ZONES[platform];
  const title = 'Safe zones';
  const { length } = coveredTexts(platform);
  if (length === 0) return ok(title, `Nothing important sits under ${name}'s buttons.`);
  const what = length === 1 ? 'text item sits' : 'text items sit';
  return {
    st: 'warn',
    title,
    detail: `${length} ${what} under ${name}'s buttons or caption.`,
    fix: { label: 'Move them clear', action: () => moveClear(platform) },
  };
}

function pictureRow(): PostCheckRow | null {
  const small = VX.v1.filter((clip) => {
    const media = mediaOf(clip);
    // The shorter side decides, so an upright clip of 720 by 1280 passes. Photos and clips without
    // media are passed over.
    return media?.kind === 'video' && Math.min(media.width, media.height) < 720;
  }).length;
  if (small === 0) return null;
  const what = small === 1 ? 'clip is' : 'clips are';
  return { st: 'warn', title: 'Picture', detail: `${small} ${what} below 720p and may look soft.` };
}

/** In the order in which they are shown. Without a mix, `heard` is `null`. */
export function checkRows(platform: PlatformKey, heard: Heard | null): PostCheckRow[] {
  // Shape, length and first seconds give a row in every case, so `scoreOf` doesn't divide by zero
  // with this list.
  return [
    shapeRow(platform),
    lengthRow(platform),
    ...soundRows(platform, heard),
    hookRow(heard?.silentStart ?? 0),
    captionRow(),
    zoneRow(platform),
    pictureRow(),
  ].filter((row) => row !== null);
}

const WORTH = { ok: 1, warn: 0.5, bad: 0 };

/**
 * The average worth in percent: four good rows, two warnings and one bad make 5 of 7, which is 71
 * and reads "Almost there".
 */
export function scoreOf(rows: readonly PostCheckRow[]): number {
  return Math.round((100 * rows.reduce((sum, { st }) => sum + WORTH[st], 0)) / rows.length);
}

export function verdictOf(score: number): string {
  if (score >= 85) return 'Ready to post';
  return score >= 60 ? 'Almost there' : 'Worth fixing first';
}
