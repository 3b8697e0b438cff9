/*
 * Gives vi.waitFor TEST_PATIENCE as its timeout unless a caller sets another.
 */
import { vi } from 'vitest';

const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, { timeout: Number(import.meta.env.TEST_PATIENCE), interval: 20, ...options });
