/** The picture, playing it, its handles and the keyboard. */
export { gizmoBox } from './gizmo';
