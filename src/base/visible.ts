/** Without what nobody sees, such as spaces of no width. Line breaks stay. */
export const visible = (text: string): string =>
  text.replace(/[\p{Default_Ignorable_Code_Point}\p{C}]/gu, (sign) => (sign === '\n' ? sign : ''));

/** A person's name as the chat writes it: by it a page knows its own messages. */
export const plainName = (text: string): string => visible(text.normalize('NFKC')).replace(/\s+/g, ' ').trim();
