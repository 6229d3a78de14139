/** What is known of camera files that were converted for editing. */
import * as v from 'valibot';
import { droppedFrames, type MediaRecord, type ProMediaInfo, plainSize, VX } from '../../../core';

const TIMECODE = /^(\d\d)[:;](\d\d)[:;](\d\d)[:;.](\d\d)$/;

const text = v.pipe(v.string(), v.maxLength(500));
/** What a file didn't say is `null` in older projects. */
const said = (schema: v.GenericSchema<unknown, string>) =>
  v.optional(v.fallback(v.optional(schema), undefined));
const size = v.optional(v.fallback(plainSize, 0), 0);
export const proSchema = v.object({
  name: text,
  vcodec: said(text),
  tc: said(v.pipe(v.string(), v.regex(TIMECODE))),
  fps: size,
  w: size,
  h: size,
});

/** File names of cameras, recorders and broadcasters. */
export const PRO_EXT_RE =
  /\.(mxf|mov|mts|m2ts|ts|m2t|avi|mkv|mpg|mpeg|m2v|vob|wmv|asf|flv|dv|3gp|3g2|y4m|ogv|mj2|f4v|divx|xvid|hevc|h26[45]|26[45])$/i;

export const withoutExtension = (name: string) => name.replace(/\.[^.]*$/, '');

/** Edit lists and masters call the media as the camera did. */
export function setProMeta(media: MediaRecord, info: ProMediaInfo): void {
  media.pro = info;
  if (info.name) media.name = withoutExtension(info.name) || info.name;
}

const USUAL_CAMERA_RATE = 25;

export const cameraRate = ({ pro }: Pick<MediaRecord, 'pro'>) => pro?.fps || VX.fps || USUAL_CAMERA_RATE;

/** When the camera's clock stood at the first frame, in seconds. */
export function proStartSeconds(media: Pick<MediaRecord, 'pro'>): number {
  const parts = TIMECODE.exec(media.pro?.tc ?? '');
  if (!parts) return 0;
  const rate = cameraRate(media);
  const [hours = 0, minutes = 0, seconds = 0, frames = 0] = parts.slice(1).map(Number);
  const inMinutes = hours * 60 + minutes;
  const count = (inMinutes * 60 + seconds) * Math.round(rate) + frames;
  const leavesOut = parts[0].includes(';');
  const dropped = leavesOut ? droppedFrames(rate) * (inMinutes - Math.floor(inMinutes / 10)) : 0;
  return (count - dropped) / rate;
}
