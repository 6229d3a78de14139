/** Layouts that come with the templates. */
import type { DesignLayout } from '../../../core';

export const ADDED_LAYOUTS: Readonly<Record<string, DesignLayout>> = {};
