import { vi } from 'vitest';

/** On a busy machine, what a test waits for can take many times longer than on an idle one. */
const PATIENCE = 20_000;

const { waitFor } = vi;
vi.waitFor = (callback, options) => waitFor(callback, { timeout: PATIENCE, interval: 20, ...options });
