/** How the start page sorts the tools into tabs. */
import { POPULAR_TOOLS, TOOL_TABS, type Tool } from '../find/tool-index';

export interface ToolGroup {
  /** The tab's text. */
  name: string;
  tools: Tool[];
}

/** So few tools need no tabs. */
const FEW = 15;
/** A shorter row of popular tools would look lost: others join it, group by group. */
const FULL_ROW = 5;

/** The groups that have something to offer. A single one means that no tabs are needed. */
export function groupQuickTools(offered: readonly Tool[]): ToolGroup[] {
  const groups: ToolGroup[] = [
    {
      name: 'Popular',
      tools: POPULAR_TOOLS.flatMap((id) => offered.find((tool) => tool.id === id) ?? []),
    },
    ...Object.entries(TOOL_TABS).map(([id, name]) => ({
      name,
      tools: offered.filter(({ tab }) => tab === id).sort((a, b) => a.place - b.place),
    })),
  ];
  if (offered.length <= FEW) {
    const all = [...new Set(groups.flatMap(({ tools }) => tools))];
    return all.length > 0 ? [{ name: 'Free tools', tools: all }] : [];
  }
  const [popular, ...others] = groups;
  for (let at = 0; at < FULL_ROW; at++) {
    for (const tool of others.flatMap(({ tools }) => tools.slice(at, at + 1))) {
      if (popular!.tools.length < FULL_ROW && !popular!.tools.includes(tool)) popular!.tools.push(tool);
    }
  }
  return groups.filter(({ tools }) => tools.length > 0);
}
