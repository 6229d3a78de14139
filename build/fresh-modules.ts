/** Test files share threads, which saves time, but no state: each gets modules of its own, in whatever order they run. */
import { vi } from 'vitest';

vi.resetModules();
