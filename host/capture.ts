/** Asks which screen or window a recording may show. */
import type { CaptureSource, Platform } from './platform';

const MOST_SOURCES = 8;
const LONGEST_NAME = 60;

/** The chosen source; `null` refuses the capture. */
export async function chooseSource(
  sources: () => Promise<readonly CaptureSource[]>,
  ask: Platform['ask'],
): Promise<CaptureSource | null> {
  try {
    const offered = (await sources()).slice(0, MOST_SOURCES);
    if (offered.length === 0) return null;
    const answer = await ask({
      title: 'Record your screen',
      message: 'What do you want to record?',
      buttons: [...offered.map(({ name }) => name.slice(0, LONGEST_NAME)), 'Cancel'],
    });
    return offered[answer] ?? null;
  } catch {
    return null;
  }
}
