/** Videos whose frames say their own number, to tell exactly which one is shown. */
import { execFileSync } from 'node:child_process';
import { media } from './media';

const BANDS = 12;

/** The lavfi source: each frame shows its number as dark and bright bands, the lowest bit at the left. */
export const numberedSource = (seconds: number, size = '320x180', rate = 30) =>
  `color=s=${size}:r=${rate}:d=${seconds},geq=lum='if(mod(floor(N/pow(2,floor(X*${BANDS}/W))),2),235,16)':cb=128:cr=128`;

/** A numbered video with a tone, encoded as told. */
export function numberedVideo(name: string, args: string, seconds = 4): string {
  const sound = `sine=440:r=48000:d=${seconds}`;
  return media(name, `-f lavfi -i ${numberedSource(seconds)} -f lavfi -i ${sound} -pix_fmt yuv420p ${args}`);
}

/** The frames of a file as ffmpeg decodes them: when each begins, and its number. */
export function numberedFrames(file: string): { t: number; number: number }[] {
  const probe = ['-v', 'error', '-select_streams', 'v', '-show_entries', 'frame=best_effort_timestamp_time'];
  const times = execFileSync('ffprobe', [...probe, '-of', 'csv=p=0', file], { encoding: 'utf8' });
  const pixels = execFileSync(
    'ffmpeg',
    `-v error -noautorotate -i ${file} -fps_mode passthrough -vf scale=${BANDS}:2:flags=neighbor -pix_fmt gray -f rawvideo -`.split(
      ' ',
    ),
  );
  return (times.match(/^[\d.]+/gm) ?? []).map((text, frame) => {
    const bands = pixels.subarray(frame * 2 * BANDS, frame * 2 * BANDS + BANDS);
    return { t: Number(text), number: bands.reduce((sum, v, bit) => sum + (v > 128 ? 1 << bit : 0), 0) };
  });
}
