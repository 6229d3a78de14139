/** The program checks itself, in the browser at hand. `main.ts` takes only `rows.ts`. */
export { runSelfTest } from './run';
