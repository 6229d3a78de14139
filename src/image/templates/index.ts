/** Designs that make themselves from words, colours and fonts. */
export { installImageTemplates } from './install';
export { evenLines, GEN_SIZES, genBusinessCard, genLogo, iconPanel } from './layouts';
