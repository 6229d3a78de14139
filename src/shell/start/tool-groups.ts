/** How the start page sorts the tools into tabs. */
import { POPULAR_TOOLS, type ToolEntry } from '../find/tool-index';

export interface ToolGroup {
  /** The tab's text. */
  name: string;
  tools: readonly ToolEntry[];
}

const TOOL_GROUPS: readonly (readonly [name: string, tools: string])[] = [
  ['Popular', POPULAR_TOOLS.join(' ')],
  [
    'Make a video',
    'text2video viral auto clips captions thumb record dub visualizer addmusic vcut gif slowmo upscale stab bg blur',
  ],
  ['Fix a video', 'vcompress vconvert vmerge pauses video vcrop vrotate vspeed vmute vreverse'],
  ['Clean up sound', 'enhance nr vocal stems loud hum voice tune pitch speed karaoke'],
  ['Edit audio', 'cut join mix convert ring tts transcribe sounds batch mic transcript tone noise'],
  [
    'Photos and design',
    'imbg design aiimg imedit resize imcompress imconvert psd meme ocr imerase imup collage poster logo qr chart animate aidesign mockup sky colorize batchimg heic webppng webpjpg pngjpg crop imtext watermark',
  ],
  ['Music', 'beats keys chords bpm music metro tuner'],
];

/** So few tools need no tabs. */
const FEW = 15;
/** A shorter row of popular tools would look lost: others join it, group by group. */
const FULL_ROW = 5;

/**
 * The groups that have something to offer, each with its tools in the order of its row; "More" takes the rest.
 * A single group means that no tabs are needed.
 */
export function groupQuickTools(offered: readonly ToolEntry[]): ToolGroup[] {
  const groups = TOOL_GROUPS.map(([name, ids]) => ({
    name,
    tools: ids.split(' ').flatMap((id) => offered.filter(([known]) => known === id)),
  }));
  const placed = new Set(groups.flatMap(({ tools }) => tools));
  groups.push({ name: 'More', tools: offered.filter((tool) => !placed.has(tool)) });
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
