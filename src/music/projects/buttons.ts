/** What stands in the editors' bars: the way to all projects, and the name of the open one. */
import { html } from 'lit-html';
import { icon, promptText, showToast, viewParts } from '../../shell';
import { type KeptKind, pjDialog, pjSaveNow, renameProject } from './kinds';

async function askForName({ kind, open }: KeptKind): Promise<void> {
  if (open.id === null && kind.empty()) {
    showToast(`Add something first, then you can name this ${kind.one}.`);
    return;
  }
  const project = open.id ?? (await pjSaveNow(kind.id));
  if (project === null) return;
  const name = await promptText('Rename', open.name);
  if (name) await renameProject(kind.id, project, name);
}

export function addProjectButtons(kept: KeptKind): void {
  const { kind, open } = kept;
  const { id, view, title, one } = kind;
  viewParts.add({
    id: `projects-${id}`,
    view,
    place: 'name',
    markup: () => html`<button class="btn ghost vprojb" id="pjBtn-${id}" title="All your ${title.toLowerCase()}" aria-label="Projects"
        @click=${() => void pjDialog(id)}>${icon('folder')}<span class="lbl">Projects</span></button>${
          // Clips have a field for their name.
          kind.named
            ? ''
            : html`<button class="vtitle vpname" id="pjName-${id}" title="Rename"
                @click=${() => void askForName(kept)}>${open.name || `New ${one}`}</button>`
        }`,
  });
}
