/** Runs in the page: My library, which has no view here. */
export * from '../../src/library';
export { Store } from '../../src/shell';
