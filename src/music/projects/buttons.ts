/** What stands in the editors' bars: the way to all projects, and the name of the open one. */
import { html, nothing } from 'lit-html';
import { icon, promptText, showToast, viewParts } from '../../shell';
import { type KeptKind, pjDialog, pjSaveNow, renameProject } from './kinds';

async function askForName({ kind, open }: KeptKind): Promise<void> {
  // With no project and nothing in the editor there is nothing that a name could belong to.
  if (open.id === null && kind.empty()) {
    showToast(`Add something first, then you can name this ${kind.one}.`);
    return;
  }
  // Renaming needs an id, so work that has none yet is saved first. When it couldn't be kept, the
  // user isn't asked for a name at all.
  const project = open.id ?? (await pjSaveNow(kind.id));
  if (project === null) return;
  const name = await promptText('Rename', open.name);
  if (name) await renameProject(kind.id, project, name);
}

export function addProjectButtons(kept: KeptKind): void {
  const { kind, open } = kept;
  const { id, view, one } = kind;
  const about = `All your ${kind.title.toLowerCase()}`;
  const all = html`<button class="btn ghost vprojb" id="pjBtn-${id}" title=${about} aria-label="Projects"
    @click=${() => void pjDialog(id)}>${icon('folder')}<span class="lbl">Projects</span></button>`;
  // A function, unlike `all`, because the open project's name changes: it is read afresh each time
  // the markup is made, with "New beat", say, while there is none.
  const name = () =>
    html`<button class="vtitle vpname" id="pjName-${id}" title="Rename"
      @click=${() => void askForName(kept)}>${open.name || `New ${one}`}</button>`;
  // Clips have a field for their name.
  const markup = () => html`${all}${kind.named ? nothing : name()}`;
  viewParts.add({ id: `projects-${id}`, view, place: 'name', markup });
}
