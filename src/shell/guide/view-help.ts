/** What a view's row says for people who are new here. It names the view's own controls, so it stands in their room. */
import type { TemplateResult } from 'lit-html';
import type { ViewKey } from '../current-view';

export interface DockButton {
  /** The element id of the button or list that it stands for. */
  readonly target: string;
  readonly label: string;
  /** The target's own drawing when none is given. */
  readonly icon?: string;
}

/** A suggestion for an empty editor. It is made once the tool, view or button that it leads to is there. */
export interface Starter {
  readonly icon: string;
  readonly title: string;
  readonly text: string;
  readonly to: { readonly tool: string } | { readonly view: ViewKey } | { readonly button: string };
}

export interface ViewHelp {
  /** Shown once, to those who see the view for the first time. */
  tip?(touch: boolean): TemplateResult | string;
  /** The main actions at the foot of a narrow window, for a view that brings no such bar of its own. */
  readonly dock?: readonly DockButton[];
  readonly starters?: {
    /** The element id of the editor's empty state. */
    readonly within: string;
    readonly heading: string;
    readonly choices: readonly Starter[];
    /** The empty state is only a part of the window: a good number of choices stands closer together. */
    readonly close?: true;
  };
  /** What the button for the sample file says. It stands below the starters, or beside the button that is named. */
  readonly sample?: { readonly label: string; readonly beside?: string };
  /** More words by which the search finds the view. */
  readonly words?: string;
  /** Pages within the view that the search leads to. */
  pages?(): readonly SearchedPage[];
}

export interface SearchedPage {
  readonly id: string;
  readonly label: string;
  readonly icon: string;
  readonly text: string;
  readonly words: string;
  /** Runs when the view shows. */
  show(): unknown;
}
