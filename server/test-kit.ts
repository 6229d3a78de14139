/** For tests that ask a service without a server around it. */
import type { ServiceContext } from './service';
import { Space } from './space';

export const contextIn = async (folder: string): Promise<ServiceContext> => ({
  folder,
  visitor: '192.0.2.1',
  space: await Space.in(folder),
  accounts: null,
});
