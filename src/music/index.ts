/** What rooms above use of the music tools. */
export { musicBar } from './bar';
export * from './clock';
