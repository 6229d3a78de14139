/** Captions as SubRip and WebVTT text. */

/** What is shown, and when, in seconds. */
export interface TimedText {
  start: number;
  dur: number;
  text: string;
}

function cueTime(seconds: number, mark: ',' | '.'): string {
  const ms = Math.round(seconds * 1000);
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const clock = `${two(ms / 3_600_000)}:${two((ms / 60_000) % 60)}:${two((ms / 1000) % 60)}`;
  return `${clock}${mark}${String(ms % 1000).padStart(3, '0')}`;
}

/** A blank line inside a caption would end it for every reader. */
function withoutBlankLines(text: string): string {
  return text
    .split(/\r?\n/)
    .filter((line) => line.trim())
    .join('\n');
}

/** WebVTT takes "I <3 you" for the beginning of a tag, and shows nothing of what follows. */
const MARKS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** The captions as the text of a file; WebVTT when asked for, else SubRip. */
export function toSRT(cues: readonly TimedText[], vtt = false): string {
  const mark = vtt ? '.' : ',';
  const written = cues.map(({ start, dur, text }, i) => {
    const number = vtt ? '' : `${i + 1}\n`;
    const shown = withoutBlankLines(text);
    const said = vtt ? shown.replace(/[&<>]/g, (sign) => MARKS[sign] ?? sign) : shown;
    return `${number}${cueTime(start, mark)} --> ${cueTime(start + dur, mark)}\n${said}\n`;
  });
  return (vtt ? 'WEBVTT\n\n' : '') + written.join('\n');
}
