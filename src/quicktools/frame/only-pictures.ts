/** What the picture tools take of the files that somebody gives them. */
import { isPicture, showToast } from '../../shell';

const NAMED = 3;

/** A few by their names, or else two and how many more. */
export function namedFiles(names: readonly string[]): string {
  const named = names.slice(0, names.length > NAMED ? NAMED - 1 : NAMED).map((name) => `“${name}”`);
  const more = names.length - named.length;
  return new Intl.ListFormat('en-GB').format(more > 0 ? [...named, `${more} more files`] : named);
}

export function aboutLeftOut(names: readonly string[]): string {
  const all = namedFiles(names);
  return names.length > 1
    ? `${all} aren't pictures and were left out.`
    : `${all} isn't a picture and was left out.`;
}

/** The pictures among the files; what else is there, the user is told. `none` is said when there is no picture at all. */
export function onlyPictures(files: readonly File[], none: string): File[] {
  const others = files.filter((file) => !isPicture(file));
  if (others.length > 0) {
    const isAll = others.length === files.length;
    showToast(isAll ? none : aboutLeftOut(others.map(({ name }) => name)), 'warn');
  }
  return files.filter(isPicture);
}
