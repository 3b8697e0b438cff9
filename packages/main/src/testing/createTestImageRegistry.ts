import { RecordingApiSender } from '@velkor-desktop/testing/RecordingApiSender';
import { vi } from 'vitest';
import { ImageRegistry } from '../imageRegistry/ImageRegistry.ts';
import { createTestHost } from './createTestHost.ts';

/** The application's own image registry, on a Linux machine with a direct way out. */
export function createTestImageRegistry() {
  const apiSender = new RecordingApiSender();
  const telemetry = { track: vi.fn() };
  const proxy = { proxy: undefined, isEnabled: () => false };
  const registry = new ImageRegistry(apiSender, telemetry, proxy, createTestHost());
  return { registry, apiSender, telemetry };
}
