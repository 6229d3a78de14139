/** The panel with the settings of what is selected. */
export * from './fields';
