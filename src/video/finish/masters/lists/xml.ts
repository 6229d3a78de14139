/** The edit as a version 4 XML sequence, which other editors open: tracks, cuts, speeds, levels and markers. */
import { cleanMediaName, escapeHtml } from '../../../../shell';
import {
  chapterKey,
  frameRate,
  type MediaRecord,
  mediaOf,
  type SoundItem,
  type TextItem,
  type TimelineClip,
  trackSwitch,
  type VideoDocument,
  vDuration,
  vOutSize,
} from '../../../core';
import { framesOf, isPlain, mainTrackCuts, type Played, playedAt } from './played';

/**
 * Used for the paths in the XML, for the folder in the zip and in the readme, which have to agree.
 */
export const MEDIA_FOLDER = 'Velmoran media';

/** A file that the sequence shows: an imported one, or a picture of a title. */
export type ListedMedia = Pick<MediaRecord, 'kind' | 'name' | 'width' | 'height' | 'duration' | 'hasAudio'> & {
  /**
   * Imported files bring their own id, title pictures a string such as "title7". It has to be
   * unique among all listed media, since clips refer to files by it.
   */
  id: string | number;
  file: { name: string };
};

export interface ListedTitle {
  item: TextItem;
  media: ListedMedia;
}

export interface TimelineXml {
  xml: string;
  /** The files that it names, in their order, by what they are called there. */
  files: Map<ListedMedia, string>;
  notes: string[];
}

/** Photos and titles could last for ever. */
const STILL_SECONDS = 3600;
const ENDINGS = { image: '.png', audio: '.wav', video: '.mp4' } as const;
/** +12 dB, the most that other editors take. */
const LOUDEST = 3.98;

type Value = string | number;
/**
 * Joins its content unescaped, so it may only be given finished elements. Raw text has to go
 * through leaf, which escapes it.
 */
const element = (name: string, ...inside: readonly string[]) => `<${name}>${inside.join('')}</${name}>`;
/**
 * XML knows &apos; by name, so the numbered form of the apostrophe is replaced after escaping.
 */
const leaf = (name: string, value: Value) => element(name, escapeHtml(value).replaceAll('&#39;', '&apos;'));
const identified = (name: string, id: string, ...inside: readonly string[]) =>
  `<${name} id="${escapeHtml(id)}">${inside.join('')}</${name}>`;

type Parameter = readonly [id: string, value: Value, least?: number, most?: number];

function filter(
  name: string,
  id: string,
  category: string,
  media: 'video' | 'audio',
  parameters: readonly Parameter[],
): string {
  // Limits are compared with undefined, not tested for truth, so that a least value of 0 is still
  // written.
  const given = parameters.map(([key, value, least, most]) =>
    element(
      'parameter',
      leaf('parameterid', key),
      leaf('name', key),
      least === undefined ? '' : leaf('valuemin', least),
      most === undefined ? '' : leaf('valuemax', most),
      leaf('value', value),
    ),
  );
  const facts = [
    leaf('name', name),
    leaf('effectid', id),
    leaf('effectcategory', category),
    leaf('effecttype', category),
    leaf('mediatype', media),
  ];
  return element('filter', element('effect', ...facts, ...given));
}

/**
 * Speed is given in percent with two decimals: 1.5 becomes 150, a third becomes 33.33, and half
 * speed backwards becomes -50 with reverse set to TRUE. It is one steady value, as Played holds
 * only an average.
 */
function timeRemap({ speed }: Played, media: 'video' | 'audio'): string {
  return filter('Time Remap', 'timeremap', 'motion', media, [
    ['variablespeed', 0, 0, 1],
    ['speed', Math.round(speed * 10_000) / 100, -100_000, 100_000],
    ['reverse', speed < 0 ? 'TRUE' : 'FALSE'],
    ['frameblending', 'FALSE'],
  ]);
}

/**
 * An unchanged volume needs no filter. Others are a plain factor with three decimals: 0.5 stays
 * 0.5, while 5 is held at 3.98, just under the maximum that the parameter declares.
 */
function levels({ volume }: Pick<SoundItem, 'volume'>): string {
  if (Math.abs(volume - 1) < 0.001) return '';
  const level = Math.round(Math.min(LOUDEST, volume) * 1000) / 1000;
  return filter('Audio Levels', 'audiolevels', 'audiolevels', 'audio', [['level', level, 0, 3.98109]]);
}

function opacity({ xf }: TimelineClip): string {
  if (xf.opacity >= 0.999) return '';
  const percent = Math.round(xf.opacity * 100);
  return filter('Opacity', 'opacity', 'motion', 'video', [['opacity', percent, 0, 100]]);
}

/**
 * Each lane once, in rising order. The compare function matters: without it numbers are sorted as
 * text, and lane 10 would come before lane 2.
 */
const lanesOf = (items: readonly { lane: number }[]) =>
  [...new Set(items.map(({ lane }) => lane))].sort((a, b) => a - b);

export function timelineXml(project: VideoDocument, name: string, titles: readonly ListedTitle[]): TimelineXml {
  const rate = frameRate(project);
  const [width, height] = vOutSize('1080', project.aspect);
  const files = new Map<ListedMedia, string>();
  const notes = new Set<string>();
  let clips = 0;
  const frames = (t: number) => Math.round(t * rate);
  // The format wants a whole timebase and a flag for the slightly slower rates: 29.97 becomes 30
  // with ntsc TRUE, 25 stays 25 with FALSE.
  const timebase = Math.round(rate);
  const RATE = element(
    'rate',
    leaf('timebase', timebase),
    leaf('ntsc', Math.abs(rate - timebase) > 0.001 ? 'TRUE' : 'FALSE'),
  );

  const listed = (media: ListedMedia): string => {
    const known = files.get(media);
    if (known) return known;
    // The file's own ending is kept as it is written, such as ".MOV"; only a name without one gets
    // an ending by its kind.
    const ending = /\.[a-z0-9]+$/i.exec(media.file.name)?.[0] ?? ENDINGS[media.kind];
    // Where capitals make no difference, one file would take the place of the other.
    const taken = new Set([...files.values()].map((file) => file.toLowerCase()));
    const title = cleanMediaName(media.name);
    let file = title + ending;
    // A second "Beach.mp4" becomes "Beach 2.mp4" and a third "Beach 3.mp4".
    for (let n = 2; taken.has(file.toLowerCase()); n++) file = `${title} ${n}${ending}`;
    files.set(media, file);
    return file;
  };
  // In frames of the sequence, not of the file. A picture counts as an hour long, which is 90,000
  // frames at 25 per second.
  const lengthOf = ({ kind, duration }: ListedMedia) => frames(kind === 'image' ? STILL_SECONDS : duration);

  const fileElement = (media: ListedMedia): string => {
    const id = `file-${media.id}`;
    // A file is described in full where it is first used, and later clips only point to its id.
    // This test must come before listed(), which enters the file in the map.
    if (files.has(media)) return `<file id="${escapeHtml(id)}"/>`;
    const file = listed(media);
    // A file whose size is unknown or 0 is given the sequence's size.
    const size = element(
      'samplecharacteristics',
      leaf('width', media.width || width),
      leaf('height', media.height || height),
    );
    const hasSound = media.kind === 'audio' || media.hasAudio;
    return identified(
      'file',
      id,
      leaf('name', file),
      leaf('pathurl', `file://localhost/${encodeURIComponent(MEDIA_FOLDER)}/${encodeURIComponent(file)}`),
      RATE,
      leaf('duration', lengthOf(media)),
      element(
        'media',
        media.kind === 'audio' ? '' : element('video', size),
        hasSound ? element('audio', leaf('channelcount', 2)) : '',
      ),
    );
  };

  const clipItem = (
    media: ListedMedia,
    played: Played,
    type: 'video' | 'audio',
    ...filters: readonly string[]
  ) => {
    // The file's length is the limit that the cut is kept within. For pictures that is the hour of
    // a still, so a title can last longer than a photo's own duration says.
    const { start, end, from, to } = framesOf(
      played,
      rate,
      media.kind === 'image' ? STILL_SECONDS : media.duration,
    );
    // The counter runs through video and audio alike, so no two clip ids are the same.
    return identified(
      'clipitem',
      `clip-${++clips}`,
      leaf('name', media.name),
      leaf('enabled', 'TRUE'),
      leaf('duration', lengthOf(media)),
      RATE,
      leaf('start', start),
      leaf('end', end),
      leaf('in', from),
      leaf('out', to),
      fileElement(media),
      type === 'audio' ? element('sourcetrack', leaf('mediatype', 'audio'), leaf('trackindex', 1)) : '',
      isPlain(played) ? '' : timeRemap(played, type),
      ...filters,
    );
  };

  type Cut = { clip: TimelineClip; played: Played };
  const shown = ({ clip, played }: Cut): string => {
    const media = mediaOf(clip, project);
    // An empty string simply leaves a gap: every clip carries its own start and end, so the others
    // don't move.
    if (!media || media.missing) return '';
    // playedAt has already averaged the speed. As notes is a set, several ramped clips with the
    // same media name give one note.
    if (clip.ramp) notes.add(`${media.name}: the speed ramp is exported as one steady speed`);
    return clipItem(media, played, 'video', opacity(clip));
  };
  const heard = ({ clip, played }: Cut): string => {
    const media = mediaOf(clip, project);
    // Silent clips are left out altogether instead of being written with a level of 0. Photos and
    // files without sound end here too.
    if (media?.kind !== 'video' || !media.hasAudio || media.missing || clip.mute || clip.volume <= 0) return '';
    return clipItem(media, played, 'audio', levels(clip));
  };
  const main = mainTrackCuts(project);
  const pictures = project.ovl.filter(({ adj }) => !adj);
  // The filter makes a new array, so sorting it doesn't disturb the project's own order.
  const onLane = (lane: number): Cut[] =>
    pictures
      .filter((clip) => clip.lane === lane)
      .sort((a, b) => a.start - b.start)
      .map((clip) => ({ clip, played: playedAt(clip, clip.start) }));
  const track = (items: readonly string[]) => element('track', ...items);

  // The main track is the lowest, then come overlays by lane, then titles, because later video
  // tracks lie over earlier ones. Titles play at speed 1 from 0, so they get no filters.
  const video = [
    track(main.map(shown)),
    ...lanesOf(pictures).map((lane) => track(onLane(lane).map(shown))),
    ...lanesOf(titles.map(({ item }) => item)).map((lane) =>
      track(
        titles
          .filter(({ item }) => item.lane === lane)
          .sort((a, b) => a.item.start - b.item.start)
          .map(({ item: { start, dur }, media }) =>
            clipItem(media, { start, end: start + dur, from: 0, to: dur, speed: 1 }, 'video'),
          ),
      ),
    ),
  ];
  const isHeard = (kind: 'v1' | 'ovl' | 'audio', lane = 0) => !project.tracks[trackSwitch('mute', kind, lane)];
  const sounds = (lane: number) =>
    project.audio
      .filter((sound) => sound.lane === lane)
      .sort((a, b) => a.start - b.start)
      .map((sound) => {
        const media = mediaOf(sound, project);
        if (!media || media.missing) return '';
        return clipItem(media, playedAt(sound, sound.start), 'audio', levels(sound));
      });
  // Overlay lanes in which nothing is heard are dropped. That loses no file description, as an
  // empty string means that clipItem never ran for that clip. The main track stays even when all
  // of it is silent.
  const audio = [
    ...(isHeard('v1') ? [main.map(heard)] : []),
    ...lanesOf(pictures)
      .filter((lane) => isHeard('ovl', lane))
      .map((lane) => onLane(lane).map(heard))
      .filter((items) => items.some(Boolean)),
    ...lanesOf(project.audio)
      .filter((lane) => isHeard('audio', lane))
      .map(sounds),
  ].map(track);
  // The number is the marker's place among all of them, so after two named chapters the next one
  // without a name is "Marker 3". An end of -1 means that it marks a moment, not a stretch.
  const markers = project.markers.map((t, i) =>
    element(
      'marker',
      leaf('name', project.chapters[chapterKey(t)] || `Marker ${i + 1}`),
      leaf('in', frames(t)),
      leaf('out', -1),
    ),
  );
  const format = element(
    'format',
    element(
      'samplecharacteristics',
      RATE,
      leaf('width', width),
      leaf('height', height),
      leaf('pixelaspectratio', 'square'),
    ),
  );
  // Video has to stay before audio here, as it was also built first: the full description of a
  // shared file sits in its first clip, ahead of the clips that only refer to it.
  const sequence = identified(
    'sequence',
    'sequence-1',
    leaf('name', name),
    leaf('duration', frames(vDuration(project))),
    RATE,
    element('media', element('video', format, ...video), element('audio', ...audio)),
    ...markers,
  );
  const head = '<?xml version="1.0" encoding="UTF-8"?>\n<!DOCTYPE xmeml>\n';
  return { xml: `${head}<xmeml version="4">${sequence}</xmeml>\n`, files, notes: [...notes] };
}
