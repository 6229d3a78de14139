/** What the picture tools take of the files that somebody gives them. */
import { isPicture, namedFiles, showToast } from '../../shell';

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
