/** Steps that are still being made: what ends each of them, and how the design stood before it. */
import { IM } from '../state';
import type { DesignSnapshot } from '../types';

export const openSteps = new Map<() => void, DesignSnapshot>();

/** All that undoing, redoing or giving up can bring back. */
export const keptSteps = (): DesignSnapshot[] => [...IM.undo, ...IM.redo, ...openSteps.values()];
