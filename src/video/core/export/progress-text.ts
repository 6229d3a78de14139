/** What a long job says of itself while it goes on. */
import { fmtPercent } from '../../../shell';

/** "12% · about 40 s left" */
export function progressText(done: number, seconds: number, label = ''): string {
  const left = done > 0.03 ? (seconds / done) * (1 - done) : 0;
  const time = left > 90 ? `${Math.round(left / 60)} min` : `${Math.round(left)} s`;
  return `${label ? `${label} · ` : ''}${fmtPercent(done)}${left > 1 ? ` · about ${time} left` : ''}`;
}
