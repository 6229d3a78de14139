/**
 * For judges of random edits: they make up chains of edits and say what must always hold, and fast-check finds the
 * shortest chain that breaks it. `npm test` takes the same chains each time, so that it always comes to the same.
 */
import { assert, type IAsyncProperty, type IProperty } from 'fast-check';

/** How many times as many chains to take, and others each time. */
const more = Number(process.env['VELMORAN_EDITS'] ?? 0);

/** `chains` should take about four seconds. A test returns what this gives, which completes with asynchronous edits. */
export function judgeEdits<Edits>(
  property: IProperty<Edits> | IAsyncProperty<Edits>,
  chains: number,
): Promise<void> | void {
  return assert(property, more > 0 ? { numRuns: Math.ceil(chains * more) } : { numRuns: chains, seed: 1 });
}
