/** Templates that more is to be typed into than clips, such as shorts: other rooms bring them, with forms of their own. */
import { type Row, table } from '../../shell';
import type { VideoTemplate } from './record';

export interface TemplateKind extends Row {
  /** Its chip among the categories, after "Trending". */
  readonly category: string;
  /** Stands on each of its cards. */
  readonly badge: string;
  /** In the catalogue they come after the trending ones. */
  templates(): readonly VideoTemplate[];
  /** Whether a template, from a link maybe, is one of these and still to be filled. */
  suits(template: VideoTemplate): boolean;
  /** Takes the place of choosing clips. */
  use(template: VideoTemplate): void;
  /** Over the catalogue. */
  readonly banner: { readonly title: string; readonly text: string; open(): void };
}

export const templateKinds = table<TemplateKind>('templateKinds');

export const kindOf = (template: VideoTemplate): TemplateKind | undefined =>
  templateKinds.rows().find((kind) => kind.suits(template));
