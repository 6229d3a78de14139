/** Colours that come from outside the editor. */
import * as v from 'valibot';
import { lutHere } from '../edit';
import { parseCube } from '../grade';
import { isPictureKind, vFind } from '../items';
import { edit, vSaveSoon } from '../project';
import { itemFields } from '../tables';
import type { ClipGrade, TimelineClip } from '../types';
import { VX } from '../vx';

/** A colour table as the text of a ".cube" file, or the settings of a grade. */
const Look = v.union([
  v.object({ name: v.string(), cube: v.string() }),
  v.object({ fx: v.record(v.string(), v.unknown()) }),
]);

export interface AppliedLook {
  clips: number;
  toSelected: boolean;
}

function tableOf({ cube, name }: { cube: string; name: string }): Partial<ClipGrade> {
  return { lut: lutHere({ name, ...parseCube(cube) }), lutMix: 1 };
}

/** The clips keep their own colour tables, and what the file doesn't say. */
function gradeOf(raw: Record<string, unknown>): Partial<ClipGrade> {
  const read = v.parse(itemFields.find('fx')!.schema, raw) as ClipGrade;
  const { lut: _lut, lutMix: _mix, ...grade } = read;
  return Object.fromEntries(Object.entries(grade).filter(([name]) => Object.hasOwn(raw, name)));
}

/**
 * Gives a look to the selected clip, or else to all that show something, as one step to undo. Fails for what is none.
 * Without a clip, a colour table still joins those of the project.
 */
export function applyLook(raw: unknown): AppliedLook {
  const look = v.parse(Look, raw);
  const selected = VX.sel && isPictureKind(VX.sel.kind) ? (vFind(VX.sel) as TimelineClip | null) : null;
  const clips = selected ? [selected] : [...VX.v1, ...VX.ovl].filter(({ mediaId }) => mediaId !== undefined);
  const change = 'cube' in look ? tableOf(look) : gradeOf(look.fx);
  const isChanged =
    clips.length > 0 &&
    edit(() => {
      for (const clip of clips) clip.fx = { ...clip.fx, ...structuredClone(change) };
    });
  // The project's list of colour tables is no part of its steps.
  if (!isChanged) vSaveSoon();
  return { clips: clips.length, toSelected: selected !== null };
}
