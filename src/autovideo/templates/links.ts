/** Templates as links, and as a line of text. */
import { counted, Failure, formatClock, promptText, roundTo, showToast } from '../../shell';
import { readTemplate } from './read-template';
import type { VideoTemplate } from './record';

/** A link of a few kilobytes must not unpack to fill the memory. */
const MOST_BYTES = 2 ** 20;

async function packed(text: string): Promise<Uint8Array> {
  const stream = new Blob([text]).stream().pipeThrough(new CompressionStream('deflate-raw'));
  return new Uint8Array(await new Response(stream).arrayBuffer());
}

async function unpacked(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const decoder = new TextDecoder('utf-8', { fatal: true });
  const reader = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('deflate-raw')).getReader();
  let length = 0;
  let text = '';
  for (;;) {
    const { done, value } = await reader.read();
    if (done) return text + decoder.decode();
    length += value.length;
    if (length > MOST_BYTES) {
      await reader.cancel();
      throw new Failure('size');
    }
    text += decoder.decode(value, { stream: true });
  }
}

/** The template as the text that a link carries. */
export async function tplEncode(template: object): Promise<string> {
  const bytes = await packed(JSON.stringify(template));
  const letters = Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
  return btoa(letters).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
}

/** Fails on anything that is no template. */
export async function tplDecode(code: string): Promise<VideoTemplate> {
  const letters = atob(code.replaceAll('-', '+').replaceAll('_', '/'));
  const template = readTemplate(
    JSON.parse(await unpacked(Uint8Array.from(letters, (letter) => letter.charCodeAt(0)))),
  );
  if (!template) throw new Failure('template');
  return template;
}

/** Servers refuse longer addresses. About 1,500 clips fit. */
const LONGEST_LINK = 8000;

export async function tplCopyLink(template: VideoTemplate): Promise<void> {
  const link = `${location.origin}/?t=${await tplEncode(template)}#video`;
  if (link.length > LONGEST_LINK) {
    showToast('This template is too long for a link.', 'warn');
    return;
  }
  try {
    await navigator.clipboard.writeText(link);
    showToast('Link copied. Anyone who opens it can use your template.');
  } catch {
    await promptText('Template link', link, { longest: link.length });
  }
}

type Timed = Pick<VideoTemplate, 'slots' | 'v'>;

/** What the clips of a template from a project share in their transitions counts once. */
function sharedSeconds({ slots, v }: Timed): number {
  if (v !== 1) return 0;
  return slots.slice(1).reduce((sum, { dur }, i) => {
    const { dur: before, tr } = slots[i]!;
    return sum + (tr && tr.type !== 'none' ? Math.min(tr.dur, before / 2, dur / 2) : 0);
  }, 0);
}

const secondsOf = (template: Timed) =>
  // Sums of tenths may lie a hair under a whole second.
  roundTo(template.slots.reduce((sum, { dur }) => sum + dur, 0) - sharedSeconds(template), 0.01);

export const tplLength = (template: Timed): string => formatClock(secondsOf(template));

/** "9:16 · 5 spots · 0:13 · captions · music" */
export function tplSummary(template: VideoTemplate): string {
  const { aspect = '16:9', slots, caps, music } = template;
  const parts = [aspect, counted(slots.length, 'spot'), tplLength(template)];
  return [...parts, ...(caps ? ['captions'] : []), ...(music ? ['music'] : [])].join(' · ');
}
