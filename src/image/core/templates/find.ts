import { imUseTemplate, loadTemplates } from '../operations';

/** Begins a design from the template of that name. */
export async function useTemplateNamed(name: string): Promise<void> {
  const templates = await loadTemplates();
  await imUseTemplate(templates.findIndex(([known]) => known === name));
}
