/** Brand kit, B-roll, Auto edit and batches: loaded when somebody first wants one of them. */
export { vAutoEdit } from './auto/dialog';
export { faceCentreClip } from './auto/reframe';
export { vAutoEditRun } from './auto/run';
export { vBatch } from './batch';
export { brandNewProject, vApplyBrand } from './brand/apply';
export { vBrandKit } from './brand/dialog';
export { vAutoBroll } from './broll/add';
export { vBrollDialog } from './broll/dialog';
export { brollPicks } from './broll/picks';
