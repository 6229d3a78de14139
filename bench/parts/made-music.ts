/** Runs in the page. */
import { MUSIC } from '../../src/library';
import { renderMusic } from '../../src/library/made/studio';

export const styles = () => MUSIC.slice(0, 31).map(({ k }) => k);

/** How many times faster than it plays a style's piece is made, and for how many ms the page stopped at most. */
export async function make(style: string): Promise<[times: number, stopped: number]> {
  const entry = MUSIC.find(({ k }) => k === style);
  if (!entry || entry.file !== undefined) throw new Error(style);
  const { port1, port2 } = new MessageChannel();
  let stopped = 0;
  let turn = performance.now();
  port1.onmessage = () => {
    const now = performance.now();
    stopped = Math.max(stopped, now - turn);
    turn = now;
    port2.postMessage(null);
  };
  port2.postMessage(null);
  const began = performance.now();
  const { ch, sr } = await renderMusic(entry);
  const took = performance.now() - began;
  port1.close();
  return [(1000 * ch[0]!.length) / sr / took, stopped];
}
