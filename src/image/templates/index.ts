/** Designs that make themselves from words, colours and fonts. */
export { installImageTemplates } from './install';
export {
  type Brand,
  type ContactCard,
  evenLines,
  GEN_SIZES,
  genBusinessCard,
  genLogo,
  iconPanel,
} from './layouts';
