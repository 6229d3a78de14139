/** Brings in camera files that the editor can't open by itself. */
import { isCancel, later, showToast } from '../../../../shell';
import type { importMedia } from '../../../core';
import { PRO_EXT_RE, setProMeta } from './pro-media';

type Import = typeof importMedia extends (...given: infer G) => infer R ? (...given: G) => R : never;

const converter = later(() => import('./convert'));

const isCameraFile = ({ name, size, type }: File) =>
  size > 0 && (PRO_EXT_RE.test(name) || type.startsWith('video/'));

/** A project from another computer may hold such files, too: they keep their ids. */
export const importProHook =
  (next: Import): Import =>
  async (file, id) => {
    try {
      return await next(file, id);
    } catch (error) {
      if (isCancel(error) || !isCameraFile(file)) throw error;
      const { convertForEditing } = await converter.quietly();
      const copy = await convertForEditing(file);
      const media = await next(copy.file, id);
      setProMeta(media, copy.info);
      media.proFile = file;
      const codec = copy.info.vcodec?.toUpperCase() ?? 'VIDEO';
      const kept = `exports and EDLs keep its name${copy.info.tc ? ' and timecode' : ''}`;
      showToast(`${file.name} is ready (${codec} converted for editing; ${kept}).`);
      return media;
    }
  };
