/** The names of all fields that a project file may bring, from every room that adds some. */
import { itemFields, mediaFields, SNAPSHOT_KEYS } from '../../src/video/core';
import { installVideoFinish } from '../../src/video/finish';
import { installVideoTools } from '../../src/video/tools';

installVideoTools();
installVideoFinish();

const names = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);

export const items = names(itemFields.rows());
export const media = names(mediaFields.rows());
export const project = names(SNAPSHOT_KEYS.rows().filter((row) => !('items' in row)));
