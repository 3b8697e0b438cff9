/*
 * Changes the setting `docker.config` in a fake API, and compares the folder that `DockerConfig`
 * answers before and after its disposal.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { startFakeApi } from '@velkor-desktop/api/testing';
import { expect, test } from 'vitest';
import { DockerConfig } from './DockerConfig.ts';

test('finds the Docker CLI’s configuration where the setting says, or else in the home folder', () => {
  const api = startFakeApi({ configuration: { 'docker.config': '  ' } });
  const config = new DockerConfig();
  expect(config.getPath()).toBe(join(homedir(), '.docker'));

  api.changeSetting('docker.config', 5);
  expect(config.getPath()).toBe(join(homedir(), '.docker'));
  api.changeSetting('docker.config', '/my configuration');
  expect(config.getPath()).toBe('/my configuration');

  // The last folder has to stay: if still followed, the empty setting would lead back to the home
  // folder.
  config.dispose();
  api.changeSetting('docker.config', '');
  expect(config.getPath()).toBe('/my configuration');
});
