/** The view's markup. Its parts draw themselves into the elements that stand empty here. */
import { html, nothing, type TemplateResult } from 'lit-html';
import {
  formatTime,
  icon,
  isBuilt,
  openLinkDialog,
  openToolbarMenu,
  partsAt,
  query,
  queryAll,
} from '../../../shell';
import { vImport, vStock } from '../operations';
import { renameVideoProject } from '../project/projects-dialog';
import { waitingVideos } from '../project/waiting';
import { selAll } from '../selection';
import { binTabs, type ToolMenu, type ToolPlace, type VideoTool, videoTools, workPages } from '../tables';
import { vDuration } from '../time';
import { VX } from '../vx';
import { clockText, timecodeMenu } from './clock';
import {
  closeTabbedPages,
  hasPageBeside,
  isCoveredByPage,
  isPageOpen,
  openPageIds,
  openPages,
  pageTabs,
} from './pages';
import { sheetEnd } from './sheet';
import { addMedia } from './tools';

/**
 * Each `id` is used in three places: a tool joins by naming it in `menu`, the opening button
 * carries it as its element id, and the hidden holder of the tools repeats it in `data-menu`. They
 * must agree, or the menu opens empty. The order here is the order in the bar.
 */
const MENUS: readonly { id: ToolMenu; icon: string; label: string; title: string }[] = [
  {
    id: 'uxmCreate',
    icon: 'fx_enhance',
    label: 'Create',
    title: 'Make a whole video for you: from text, a ranking or quiz, a template or AI',
  },
  {
    id: 'uxmSound',
    icon: 'vol',
    label: 'Sound',
    title: 'Voiceover, voice from text, sound effects, music and the mixer',
  },
  {
    id: 'uxmSmart',
    icon: 'scenes',
    label: 'Smart edits',
    title: 'Remove pauses, split by scene, B-roll, dubbing and recording',
  },
];

const CLOCK_TITLE = 'Click for timecode and frame rate';

/**
 * Only an explicit `provided: false` counts as missing. A plain function without that field gives
 * true, and so does an absent `needs`, so tools without special demands pass.
 */
const isProvided = (given?: { readonly provided?: boolean }) => given?.provided ?? true;

/**
 * Tools whose operation is missing are left out altogether, not shown disabled. The filter runs
 * anew at each drawing, so a tool appears with the first drawing after its operation was provided.
 * Buttons keep the order of the rows.
 */
function toolsAt(place: ToolPlace): VideoTool[] {
  return videoTools
    .rows()
    .filter((tool) => tool.place === place && isProvided(tool.press) && isProvided(tool.needs));
}

/** What the buttons have to know about the project, worked out once for all of them. */
interface Now {
  /**
   * True once the project is longer than 0 seconds.
   */
  content: boolean;
  selection: boolean;
}

/**
 * `on` is used as a key of `Now`, so a new value for it needs a field of the same name there. Both
 * conditions must hold, and `enabled` is asked only when the first one does. A tool with neither
 * can always be pressed.
 */
function canPress(tool: VideoTool, now: Now): boolean {
  return (!tool.on || now[tool.on]) && (tool.enabled?.() ?? true);
}

function toolButton(tool: VideoTool, now: Now, cls = ''): TemplateResult {
  const { label, title } = tool;
  const look = `${cls} ${tool.cls ?? ''} ${label ? '' : 'icon'}`;
  const drawing = typeof tool.icon === 'function' ? tool.icon() : tool.icon;
  // Cuts a bracketed ending off the title, such as a shortcut: "Undo (Ctrl+Z)" would be read out
  // as "Undo". The match runs from the first " (" to a closing bracket at the very end, so a title
  // that goes on after its bracket stays whole. The name is used only for buttons without a label.
  const name = tool.name?.() ?? title.replace(/ \(.*\)$/, '');
  // `nothing` removes an attribute, while the text "false" keeps it: a toggle that is off still
  // says that it is a toggle, and a plain button never does. `press` receives the button itself.
  return html`${tool.line ? html`<span class="sep"></span>` : nothing}<button class="btn ${look}" id=${tool.id}
    title=${title} aria-label=${label ? nothing : name}
    aria-pressed=${tool.pressed ? String(tool.pressed()) : nothing} ?disabled=${!canPress(tool, now)}
    @click=${(event: Event) => void tool.press(event.currentTarget as HTMLElement)}>${icon(drawing)}${
      label ? html`<span class="lbl ${tool.optional ? 'opt' : ''}">${label}</span>` : nothing
    }</button>`;
}

const openHeldTools = (event: Event) => {
  const opener = event.currentTarget as HTMLElement;
  // Finds the tools through the opener's id. Only direct child buttons are taken, so the
  // separators that `toolButton` puts before some of them stay out of the menu.
  openToolbarMenu(opener, queryAll<HTMLButtonElement>(`[data-menu=${opener.id}] > button`));
};

/** The buttons themselves stand hidden beside their menu, where the tool search and other rooms find them. */
function toolMenus(now: Now): TemplateResult[] {
  // A menu without tools yields an empty array, which `flatMap` drops, so neither its button nor
  // its holder is drawn.
  return MENUS.flatMap((menu) => {
    const held = toolsAt('add').filter((tool) => tool.menu === menu.id);
    if (held.length === 0) return [];
    return html`<button class="btn uxmb" id=${menu.id} title=${menu.title} aria-haspopup="menu"
        aria-expanded="false" @click=${openHeldTools}>${icon(menu.icon)}<span class="lbl">${menu.label}</span>${icon(
          'chev',
          'chev',
        )}</button>
      <span class="uxmenu-src" data-menu=${menu.id} hidden>${held.map((tool) => toolButton(tool, now))}</span>`;
  });
}

function addBar(now: Now): TemplateResult {
  // Worked out before the markup, because the separator is drawn only when at least one menu
  // follows it.
  const menus = toolMenus(now);
  return html`${toolsAt('add')
    .filter((tool) => !tool.menu)
    .map((tool) =>
      toolButton(tool, now),
    )}${menus.length > 0 ? html`<span class="sep"></span>${menus}` : nothing}
    <span class="grow"></span>${toolsAt('check').map((tool) => toolButton(tool, now))}
    <span class="uxmenu-src" hidden>${toolsAt('apart').map((tool) => toolButton(tool, now))}</span>`;
}

/** The main actions of a phone: each presses the button that it stands for. */
function dock(now: Now): TemplateResult[] {
  // Tools from every place can stand here, so `toolsAt` can't be used and its checks are repeated.
  // `filter` has made a new array, so sorting in place leaves the shared rows in their order.
  // `dock` holds the position first, then the label.
  return videoTools
    .rows()
    .filter((tool) => tool.dock && isProvided(tool.press) && isProvided(tool.needs))
    .sort((a, b) => a.dock![0] - b.dock![0])
    .map((tool) => {
      const drawing = typeof tool.icon === 'function' ? tool.icon() : tool.icon;
      // Marked with `data-dock` instead of an id, since the tool's own button already has that id.
      // `press` gets this dock button as its element.
      return html`<button data-dock=${tool.id} ?disabled=${!canPress(tool, now)}
        @click=${(event: Event) => void tool.press(event.currentTarget as HTMLElement)}>${icon(drawing)}${tool.dock![1]}</button>`;
    });
}

function tabs(now: Now): TemplateResult | typeof nothing {
  const more = toolsAt('tabs');
  const pages = pageTabs();
  // With nothing to switch to, a lone "Editor" tab would be pointless, so the whole strip and its
  // separator are left out.
  if (!isBuilt('clips') && more.length + pages.length === 0) return nothing;
  // Only pages that have a tab count: with another kind of page open, "Editor" stays marked as the
  // current one.
  const onPage = workPages.rows().some(({ id, tab }) => tab && isPageOpen(id));
  return html`<div class="seg subtabs">
      <button data-go="video" aria-current=${onPage ? nothing : 'page'} @click=${closeTabbedPages}>Editor</button>
      ${isBuilt('clips') ? html`<button data-go="clips">Clips</button>` : nothing}
      ${more.map(
        (tool) =>
          html`<button id=${tool.id} title=${tool.title} ?disabled=${!canPress(tool, now)}
            @click=${(event: Event) => void tool.press(event.currentTarget as HTMLElement)}>${tool.label}</button>`,
      )}
      ${pages}
    </div><span class="sep"></span>`;
}

function binHead(): TemplateResult {
  const more = binTabs.rows();
  if (more.length === 0) return html`<h2>Media</h2>`;
  // Switches the tabs directly in the page, without a new drawing. The bodies' `hidden` doubles as
  // the record of which tab is open: `refresh` reads it to render only visible ones.
  const show = (event: Event) => {
    const chosen = event.currentTarget as HTMLElement;
    for (const tab of queryAll('.vbin [role=tab]')) tab.setAttribute('aria-selected', String(tab === chosen));
    for (const body of queryAll('.vbin > .pbody'))
      body.hidden = body.id !== chosen.getAttribute('aria-controls');
    // The added tab is rendered as it opens, because `refresh` skips hidden ones. The built-in
    // "vBin" is put in front of the rows below and is drawn by `renderBin` instead.
    binTabs.find(chosen.getAttribute('aria-controls') ?? '')?.render();
  };
  // The selected state given here is the same at every drawing. lit-html writes an attribute only
  // when its value differs from the last one it was given, so the user's choice made in `show`
  // survives later drawings.
  return html`<div class="tabs" role="tablist">${[{ id: 'vBin', label: 'Media' }, ...more].map(
    ({ id, label }, i) =>
      html`<button role="tab" aria-controls=${id} aria-selected=${i === 0 ? 'true' : 'false'} @click=${show}>${label}</button>`,
  )}</div>`;
}

/** Shown until there is something to edit. Starters for whole videos may be added to it. */
function emptyState(): TemplateResult {
  // Imported files alone don't count: with one file, no clips, overlays or texts and a length of
  // 0, this is false and the starters stay. Items keep them away even while the length is 0.
  const started = vDuration() > 0 || (VX.media.size > 0 && VX.v1.length + VX.ovl.length + VX.texts.length > 0);
  return html`<div class="empty" id="vEmpty" ?hidden=${started}>
    <h2>Add your first clip</h2>
    <div class="ways">
      <button class="btn lg primary" id="veAdd" ?hidden=${!vImport.provided} @click=${addMedia}>${icon('insfile')}Add media</button>
      <button class="btn lg" id="veLink" ?hidden=${!vImport.provided}
        @click=${() => openLinkDialog('video')}>${icon('link')}Open a link</button>
      <button class="btn lg" id="vStockE" ?hidden=${!vStock.provided} @click=${() => vStock('video')}>${icon('lib')}Free stock videos</button>
      ${partsAt('video', 'start')}
    </div>
    <p>or drop videos, photos and music here</p>
  </div>`;
}

/** By keyboard the timeline would be a hundred steps away. */
function toTimeline(): void {
  // Tries the current item, then the first item, then the first button of the timeline pane that
  // isn't disabled, as a disabled one can't take the focus.
  const chosen = query('#vInner .vitem.cur') ?? query('#vInner .vitem') ?? query('.vtl button:not(:disabled)');
  chosen?.focus();
}

/**
 * Called again at every refresh, so it must stay cheap and free of side effects. Panes covered by
 * a page are hidden, not removed: other code fills elements such as "vInner" and "vProps" and
 * looks them up by id, and their contents must outlast the drawing.
 */
export function videoView(): TemplateResult {
  const length = vDuration();
  const now: Now = { content: length > 0, selection: selAll().length > 0 };
  const buttons = (place: ToolPlace, cls?: string) => toolsAt(place).map((tool) => toolButton(tool, now, cls));
  return html`
  <button class="btn skip" @click=${toTimeline}>Go to the timeline</button>
  ${waitingVideos()}
  <div class="filebar">
    ${tabs(now)}
    ${buttons('project', 'ghost')}
    <button class="vtitle" id="vProjName" title="Rename project"
      @click=${() => void renameVideoProject()}>${VX.pname}</button>
    <span class="meta" id="vMeta">${length > 0 ? `${VX.aspect} · ${formatTime(length, 0)}` : ''}</span>
    <span class="grow"></span>
    ${buttons('history', 'ghost')}
    ${partsAt('video', 'export')}${buttons('export')}
  </div>
  <div class="work" data-pages=${openPageIds()} ?data-beside=${hasPageBeside()}>
    ${openPages()}
    <div class="pane vtools" ?hidden=${isCoveredByPage('tools')}>
      <div class="phead"><h2>More tools</h2>${sheetEnd()}</div>
      <div class="tbar" role="toolbar" aria-label="Add and create">${addBar(now)}</div>
    </div>
    <div class="pane vbin" ?hidden=${isCoveredByPage('bin')}>
      <div class="phead">${binHead()}${sheetEnd()}</div>
      <div class="pbody" id="vBin"></div>
      ${binTabs.rows().map(({ id }) => html`<div class="pbody" id=${id} hidden></div>`)}
    </div>
    <div class="pane vprev">
      <div class="vmc" id="vMc" hidden></div>
      <div id="vPrevWrap"><div id="vStage">
        <canvas id="vPrev" role="img" aria-label="Preview"></canvas>
        <div id="vGz">
          <i id="vGuideV" hidden></i><i id="vGuideH" hidden></i>
          <div id="vGzBox" hidden>
            <i data-h="s"></i><i data-h="s"></i><i data-h="s"></i><i data-h="s"></i><i data-h="rot"></i>
          </div>
        </div>
      </div></div>
      <div class="vctl">
        <div class="t"><button class="tc" id="vTc" title=${CLOCK_TITLE} aria-haspopup="menu" @click=${timecodeMenu}></button><button
          id="vDur" title=${CLOCK_TITLE} aria-haspopup="menu" @click=${timecodeMenu}>${clockText(length)}</button></div>
        <div class="k">${buttons('transport', 'ghost')}</div>
        <div class="k">
          <div id="vMeter" role="img" aria-label="Level"><i></i><i></i></div>
          ${buttons('picture', 'ghost')}
        </div>
      </div>
      ${emptyState()}
    </div>
    <aside class="pane vprops" aria-label="Properties" ?hidden=${isCoveredByPage('props')}><div id="vProps"></div></aside>
    <div class="pane vtl" ?hidden=${isCoveredByPage('tl')}>
      <div class="tbar" role="toolbar" aria-label="Timeline">
        <div class="seg icons" id="vTools" role="group" aria-label="Tools"></div><span class="sep"></span>
        ${buttons('edit')}
        <span class="grow"></span>
        ${buttons('zoom')}
      </div>
      <div id="vScroll"><div id="vHeads"></div><div id="vInner"></div></div>
    </div>
  </div>
  <nav class="dock" id="vDock" aria-label="Video tools">${dock(now)}${partsAt('video', 'dock')}</nav>
  <div id="vVolTip" class="tip" hidden></div>`;
}
