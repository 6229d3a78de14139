/** What the site's own pages may ask of the program. Each platform makes sure that the caller is such a page. */
import * as v from 'valibot';
import type { HandOffs } from './handoff';
import { isWebAddress } from './rules';

export type ChannelName = 'wz:signin' | 'wz:token' | 'wz:cancel' | 'wz:version' | 'wz:open';
export type Channels = Readonly<Record<ChannelName, (argument: unknown) => unknown>>;

const text = v.fallback(v.pipe(v.nullish(v.unknown(), ''), v.transform(String)), '');
const TokenRequest = v.fallback(v.object({ scope: text, hint: text }), { scope: '', hint: '' });

export function makeChannels(
  handOffs: HandOffs,
  version: string,
  openExternal: (address: string) => void,
): Channels {
  return {
    'wz:signin': () => handOffs.signIn(),
    'wz:token': (argument) => {
      const { scope, hint } = v.parse(TokenRequest, argument);
      return handOffs.token(scope, hint);
    },
    'wz:cancel': () => handOffs.cancel(),
    'wz:version': () => version,
    'wz:open': (argument) => {
      const address = String(argument ?? '');
      if (isWebAddress(address)) openExternal(address);
    },
  };
}
