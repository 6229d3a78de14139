/** Scripts of other companies that can only come from their own address (sign-in, file pickers). */
import { Failure } from './failure';

const loads = new Map<string, Promise<void>>();

/** One load per address, shared by all who ask; after a failure the next caller tries again. */
export function loadScript(address: string): Promise<void> {
  let load = loads.get(address);
  if (!load) {
    load = new Promise((resolve, reject) => {
      const script = document.createElement('script');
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
