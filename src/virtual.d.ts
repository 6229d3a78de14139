declare module 'virtual:icons' {
  const drawings: Record<string, string>;
  export default drawings;
}

/** Only those that are named, with commas between them: for the site's page scripts. */
declare module 'virtual:icons?*' {
  const drawings: Record<string, string>;
  export default drawings;
}

declare module 'virtual:design-icons' {
  /** Icons for designs, each as the "d" of paths on a 24 x 24 grid: its lines; what is filled, and the lines then. */
  const drawings: Readonly<Record<string, readonly [lines: string, filled: string, around: string]>>;
  export default drawings;
}
