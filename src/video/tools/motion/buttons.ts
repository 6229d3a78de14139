/*
 * Button rows for a clip that open the slow motion and upscale menus, each handing its menu the
 * clip and the clicked button.
 */
import { html, type TemplateResult } from 'lit-html';
import type { TimelineClip } from '../../core';
import { slowMotionMenu, upscaleMenu } from './menus';

type Open = (clip: TimelineClip, button: Element) => void;

/**
 * `currentTarget` is the button itself even when the click lands on something inside it.
 */
const button = (clip: TimelineClip, label: string, open: Open) =>
  html`<button class="btn" aria-haspopup="menu" @click=${({ currentTarget }: Event) => open(clip, currentTarget as Element)}>${label}</button>`;

export const upscaleButton = (clip: TimelineClip): TemplateResult =>
  html`<div class="btnrow">${button(clip, 'Upscale 2×…', upscaleMenu)}</div>`;

/** For videos. */
export const motionButtons = (clip: TimelineClip): TemplateResult =>
  html`<div class="btnrow">${button(clip, 'Smooth slow motion…', slowMotionMenu)}${button(clip, 'Upscale 2×…', upscaleMenu)}</div>`;
