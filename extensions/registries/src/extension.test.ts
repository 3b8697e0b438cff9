/*
 * Starts the extension with a fake API, and compares its suggestions while it runs and after it
 * has stopped.
 */
import { startFakeApi } from '@velkor-desktop/api/testing';
import { expect, test } from 'vitest';
import { activate } from './extension.ts';

test('suggests registries with their pictures for as long as it runs', () => {
  const api = startFakeApi();
  activate(api.context);
  // Any inlined PNG will do, but the path of a picture file won't.
  const picture = expect.stringMatching(/^data:image\/png;base64,/);
  expect(api.suggestedRegistries).toEqual([
    { name: 'Docker Hub', url: 'docker.io', icon: picture },
    { name: 'Marbeck Tolvo', url: 'registry.tolvo.example', icon: picture },
    { name: 'GitHub', url: 'ghcr.io', icon: { light: picture, dark: picture } },
    { name: 'Google Container Registry', url: 'gcr.io', icon: picture },
  ]);
  // The suggestions have to go without any call to deactivate, which only writes to the log.
  api.stop();
  expect(api.suggestedRegistries).toEqual([]);
});
