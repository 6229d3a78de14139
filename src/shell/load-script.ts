/** Scripts of other companies that can only come from their own address (sign-in, file pickers). */
import { Failure } from '../base';
import type { ForeignScript } from './script-sources';

const loads = new Map<string, Promise<void>>();

/**
 * One load per address, shared by all who ask; after a failure the next caller tries again. Some scripts read their
 * settings from the attributes of the element that loads them.
 */
export function loadScript(
  address: ForeignScript,
  attributes: Readonly<Record<string, string>> = {},
): Promise<void> {
  let load = loads.get(address);
  if (!load) {
    load = new Promise((resolve, reject) => {
      const script = document.createElement('script');
      for (const [name, value] of Object.entries(attributes)) script.setAttribute(name, value);
      script.src = address;
      script.onload = () => resolve();
      script.onerror = () => {
        script.remove();
        loads.delete(address);
        reject(new Failure('network'));
      };
      document.head.append(script);
    });
    loads.set(address, load);
  }
  return load;
}

/** Adds a style sheet, such as one with fonts; fails with "network" when it can't be had, and leaves nothing behind. */
export function loadStyles(address: string): Promise<void> {
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href: address });
  return new Promise((resolve, reject) => {
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      reject(new Failure('network'));
    };
    document.head.append(link);
  });
}
