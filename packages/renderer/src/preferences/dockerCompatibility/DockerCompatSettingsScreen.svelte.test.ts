/*
 * Renders the Docker compatibility screen with faked calls and checks two parts of it: who answers
 * at the system's socket, and the settings that extensions contribute. The first test assigns the
 * shared `status` and clicks the refresh button, which works because the faked call reads the
 * variable anew each time. The second fills the stores of settings and extensions, then sends the
 * choices of a setting as a context value, as they are not part of the setting itself.
 */
import '../../testing/fakePage.ts';
import '../../page.css';
import type { IConfigurationPropertyRecordedSchema } from '@velkor-desktop/core-api/configuration';
import type { DockerCompatibilityInfo } from '@velkor-desktop/core-api/docker-compatibility-info';
import type { ExtensionInfo } from '@velkor-desktop/core-api/extension-info';
import { get } from 'svelte/store';
import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { extensionInfos } from '../../extensions/extensionInfos.ts';
import { router } from '../../navigation/Router.ts';
import { configurationProperties } from '../../stores/configurationProperties.ts';
import { page } from '../../testing/fakePage.ts';
import DockerCompatSettingsScreen from './DockerCompatSettingsScreen.svelte';

let status: DockerCompatibilityInfo;
const serverInfo = {
  type: 'velkor',
  serverVersion: '5.8.0',
  operatingSystem: 'fedora',
  osType: 'linux',
  architecture: 'arm64',
} as const;
const connectionInfo = {
  provider: { id: 'velkor', name: 'Velkor' },
  name: 'machine',
  displayName: 'Machine',
  link: '/preferences/container-connection/view/0/YQ==/Yg==/summary',
};

const acme: ExtensionInfo = {
  ...{ id: 'acme.docker', name: 'docker', displayName: 'Docker', description: '', version: '1.0.0' },
  ...{ publisher: 'acme', state: 'started', path: '', readme: '' },
  ...{ removable: true, devMode: false, bundled: false, autoUpdateDisabled: false },
};

beforeEach(() => {
  status = { status: 'unreachable' };
  configurationProperties.set([]);
  page.answer({
    getOsPlatform: async () => 'darwin',
    getSystemDockerSocketMappingStatus: async () => status,
    updateConfigurationValue: async () => {},
  });
});

test("tells who answers at the system's socket", async () => {
  const screen = await render(DockerCompatSettingsScreen);
  await expect.element(screen.getByText('socket not reachable')).toBeVisible();
  const description = screen.getByRole('region', { name: 'description of the status' });
  await expect.element(description).toHaveTextContent('Status of the system /var/run/docker.sock socket.');

  status = { status: 'running', serverInfo };
  await screen.getByRole('button', { name: 'Refresh the status' }).click();
  await expect.element(screen.getByText('velkor is listening')).toBeVisible();
  // Polled, since `textContent` is read straight from the element and a single read could come
  // before the update.
  await expect
    .poll(() => description.element().textContent)
    .toContain('redirected to the Velkor Engine instead');
  await expect.element(screen.getByText('linux/arm64')).toBeVisible();

  // Now the status also names the connection behind the socket, and the details button has to lead
  // to its link.
  status = { status: 'running', serverInfo, connectionInfo };
  await screen.getByRole('button', { name: 'Refresh the status' }).click();
  await screen.getByRole('button', { name: 'Velkor details' }).click();
  expect(get(router).url).toBe(connectionInfo.link);
});

test('offers the choices of running extensions', async () => {
  const extension = { id: acme.id };
  // `more` is spread last, so it can replace the defaults: 'docker.stopped' gets another
  // `extension` that way, but keeps the `group`.
  const setting = (id: string, more: Partial<IConfigurationPropertyRecordedSchema> = {}) => ({
    ...{ id, title: '', parentId: '', extension, group: extension.id, scope: 'DockerCompatibility' as const },
    markdownDescription: `About ${id}`,
    ...more,
  });
  // Two settings have an empty `enum`, and choices are sent for only the first of them. The third
  // needs no choices, and the last belongs to an extension that isn't in the list.
  configurationProperties.set([
    setting('docker.cli.context', { enum: [] }),
    setting('docker.cli.unknown', { enum: [] }),
    setting('docker.plain', { displayName: 'Simple' }),
    setting('docker.stopped', { extension: { id: 'acme.stopped' } }),
  ]);
  extensionInfos.set([acme]);
  const screen = await render(DockerCompatSettingsScreen);
  // The heading comes from the id 'docker.plain', not from the `displayName` 'Simple'. Waiting for
  // it first makes sure that the settings are rendered before the absence of another one is
  // checked.
  await expect.element(screen.getByText('Docker: Plain')).toBeVisible();
  await expect.element(screen.getByText('Docker Cli: Context')).not.toBeInTheDocument();

  // The key joins the extension's id, the scope and the setting's id with dots. 'one' is the
  // selected choice each time this is sent.
  const publishChoices = () =>
    page.send('context-value-updated', {
      key: 'acme.docker.DockerCompatibility.docker.cli.context',
      value: ['one', 'two'].map(value => ({ label: value, value, selected: value === 'one' })),
    });
  publishChoices();
  await expect.element(screen.getByText('Docker Cli: Context')).toBeVisible();
  // The button shows the current choice, and clicking it opens the list that holds 'two'.
  await screen.getByRole('button', { name: 'one' }).click();
  await screen.getByRole('button', { name: 'two' }).click();
  // Exactly once, so neither opening the list nor receiving the choices may write a value.
  expect(window.updateConfigurationValue).toHaveBeenCalledExactlyOnceWith(
    'docker.cli.context',
    'two',
    'DockerCompatibility',
  );
  await expect.element(screen.getByRole('button', { name: 'two' })).toBeVisible();
  // The extension couldn't follow the choice.
  publishChoices();
  // The message is the same as the first one, yet it has to win over the 'two' that the user
  // picked in between.
  await expect.element(screen.getByRole('button', { name: 'one' })).toBeVisible();
  await expect.element(screen.getByText('About docker.cli.context')).toBeVisible();
  await expect.element(screen.getByText('Docker: Stopped')).not.toBeInTheDocument();

  // No choices are sent again after this, so 'one' also shows that those received earlier outlast
  // a change of the settings.
  configurationProperties.set([setting('docker.cli.context', { enum: [], locked: true })]);
  await expect.element(screen.getByRole('button', { name: 'one' })).toBeDisabled();
  await expect.element(screen.getByText('Managed')).toBeVisible();
});
