/** Seconds as people read and type them: 1:05.250. */

/** Films end up to a frame before the second that everybody would call their length. */
const FRAME = 0.05;

export function formatTime(seconds: number, decimals = 3): string {
  const value = Number.isFinite(seconds) ? seconds : 0;
  const size = Math.abs(value) + (decimals > 0 ? 0 : FRAME);
  const minutes = Math.floor(size / 60);
  const rest = size - 60 * minutes;
  let text: string;
  if (decimals > 0) {
    text = rest.toFixed(decimals).padStart(3 + decimals, '0');
    // 59.9996 s reads as 60.000: carry it into the minutes.
    if (Number(text) >= 60) return formatTime(Math.sign(value) * (minutes + 1) * 60, decimals);
  } else {
    text = String(Math.floor(rest)).padStart(2, '0');
  }
  return `${value < 0 ? '-' : ''}${minutes}:${text}`;
}

/** Whole seconds: 1:02:05, or 1:05 within the first hour. */
export function formatClock(seconds: number): string {
  const whole = Math.floor(seconds + FRAME);
  const hours = Math.floor(whole / 3600);
  const text = formatTime(whole - 3600 * hours, 0);
  return hours > 0 ? `${hours}:${text.padStart(5, '0')}` : text;
}

/** Reads hours, minutes and seconds, or fewer parts; not-a-number when the text is no time. */
export function parseTime(text: string): number {
  const parts = text.trim().replace(',', '.').split(':');
  const seconds = parts.reduce((total, part) => total * 60 + Number.parseFloat(part), 0);
  return Number.isFinite(seconds) ? seconds : Number.NaN;
}
