/** Pictures that are only in the clipboard, as screenshots often are. */
import { type Close, listen } from '../../shell';

/** Gives the first picture of each paste, but for those that belong to the field with the focus. */
export function onPastedPicture(take: (file: File) => void, own?: () => Element | undefined): Close {
  return listen(document, 'paste', (event) => {
    const files = [...((event as ClipboardEvent).clipboardData?.files ?? [])];
    const picture = files.find(({ type }) => type.startsWith('image/'));
    if (!picture || document.activeElement === own?.()) return;
    event.preventDefault();
    take(picture);
  });
}
