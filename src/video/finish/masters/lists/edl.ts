/** The edit as a CMX 3600 list, for conforming in another program. */
import { cleanMediaName, saveBlob, showToast } from '../../../../shell';
import {
  droppedFrames,
  exportedDocument,
  formatTimecode,
  frameRate,
  isImageClip,
  type MediaRecord,
  mediaOf,
  type VideoDocument,
  VX,
} from '../../../core';
import { proStartSeconds, withoutExtension } from '../camera/pro-media';
import { framesOf, isPlain, mainTrackCuts, type Played, playedAt } from './played';

/** The format's numbers have three digits. */
const MOST_EVENTS = 999;
/**
 * Counted after white space is joined and capitals are made, so it limits what is really written.
 */
const LONGEST_TITLE = 60;

/**
 * The list is read line by line, so a line break inside a name would start a false entry. Runs of
 * white space become one space.
 */
const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

/** Tapes had names of eight capitals. */
export function reelName({ name, pro }: Pick<MediaRecord, 'name' | 'pro'>): string {
  // "A001_C002.mxf" as a camera file gives "A001C002". A name without any Latin letter or digit
  // leaves nothing, and then AX stands in. Names that agree in their first eight such characters
  // share a reel; the clip name line under each event still tells them apart.
  const title = pro ? withoutExtension(pro.name) : name;
  return (
    title
      .replace(/[^a-z0-9]/gi, '')
      .toUpperCase()
      .slice(0, 8) || 'AX'
  );
}

interface Event {
  media: MediaRecord;
  track: 'V' | 'A';
  played: Played;
  clipName: string;
}

/**
 * Main track cuts come first, then the sounds in the project's own order. Numbers follow this
 * order, not the time at which things play.
 */
function eventsOf(project: VideoDocument): Event[] {
  const events: Event[] = [];
  for (const { clip, played } of mainTrackCuts(project)) {
    const media = mediaOf(clip, project);
    if (!media) continue;
    // A picture has no position in its source, so it counts from 0 for as long as it is shown.
    // Speed 1 also keeps it from getting an M2 line.
    const shown = isImageClip(clip, project)
      ? { ...played, from: 0, to: played.end - played.start, speed: 1 }
      : played;
    // The camera file's name goes first, since that is the file to be found when conforming; an
    // empty name falls through to the next.
    events.push({
      media,
      track: 'V',
      played: shown,
      clipName: media.pro?.name || media.file.name || media.name,
    });
  }
  for (const sound of project.audio) {
    const media = mediaOf(sound, project);
    if (!media) continue;
    const played = playedAt(sound, sound.start);
    events.push({ media, track: 'A', played, clipName: media.file.name || media.name });
  }
  return events;
}

/** None when there are more events than the format can number. */
export function edlText(project: VideoDocument, name: string): string | null {
  const rate = frameRate(project);
  const events = eventsOf(project);
  // 999 events still pass; with 1000 the caller gets null and points to the XML instead.
  if (events.length > MOST_EVENTS) return null;
  const lines = [
    `TITLE: ${oneLine(name).toUpperCase().slice(0, LONGEST_TITLE)}`,
    `FCM: ${droppedFrames(rate) > 0 ? 'DROP FRAME' : 'NON-DROP FRAME'}`,
    '',
  ];
  for (const [i, { media, track, played, clipName }] of events.entries()) {
    const reel = reelName(media).padEnd(8);
    const camera = proStartSeconds(media);
    // The camera's start is added to the source position and to the limit alike, so both count
    // from the same zero. With a start of 3600 s, a cut from 5 s in a 20 s file begins at 3605 s
    // and may not run past 3620 s.
    const frames = framesOf({ ...played, from: played.from + camera }, rate, media.duration + camera);
    const source = [frames.from, frames.to].map((frame) => formatTimecode(frame / rate, rate));
    const record = [frames.start, frames.end].map((frame) => formatTimecode(frame / rate, rate, 1));
    const number = String(i + 1).padStart(3, '0');
    lines.push(`${number}  ${reel} ${track}     C        ${[...source, ...record].join(' ')}`);
    lines.push(`* FROM CLIP NAME: ${oneLine(clipName)}`);
    // Only a changed speed needs this line. It gives frames per second: at a rate of 25, double
    // speed is 50.0 and plain reverse is -25.0.
    if (!isPlain(played))
      lines.push(`M2   ${reel} ${(rate * played.speed).toFixed(1).padStart(5)} ${source[0]}`);
    lines.push('');
  }
  return lines.map((line) => `${line}\r\n`).join('');
}

export async function exportEdl(): Promise<void> {
  if (VX.v1.length === 0) {
    showToast('Add some clips first.');
    return;
  }
  const name = VX.pname || 'My video';
  const text = edlText(exportedDocument(), name);
  if (text === null) {
    showToast(
      `An EDL holds ${MOST_EVENTS} cuts at most, and this timeline has more. Export it as XML.`,
      'warn',
    );
    return;
  }
  if (await saveBlob(`${cleanMediaName(name)}.edl`, new Blob([text], { type: 'text/plain' })))
    showToast('EDL saved. The timeline starts at 01:00:00:00, like most finishing apps expect.');
}
