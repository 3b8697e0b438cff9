/*
 * Opens the edit form through the settings routes for two container connections and a vm that
 * share one name, and checks that each form reads the values of its own connection. The faked
 * configuration read answers with the connection it was asked about, as JSON, so the text field
 * shows which one the form has found.
 */
import '../../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import SettingsRouteTable from '../../app/SettingsRouteTable.svelte';
import { router } from '../../navigation/Router.ts';
import { configurationProperties } from '../../stores/configurationProperties.ts';
import { providerInfos } from '../../stores/providerInfos.ts';
import { page } from '../../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../../testing/providerRecords.ts';
import RouteTableFrame from '../../testing/RouteTableFrame.svelte';
import { getEditRoute } from './connectionRoutes.ts';

const engines = ['/one.sock', '/two.sock'].map(socketPath =>
  containerConnectionInfo({ name: 'same', canEdit: true, endpoint: { socketPath } }),
);
const { name, status, canStart, canStop, canEdit, canDelete } = containerConnectionInfo({
  name: 'same',
  canEdit: true,
});
/**
 * Picked field by field, so that the vm gets no `endpoint` from the container record and has
 * nothing but its type to tell it apart.
 */
const machine = { connectionType: 'vm', name, status, canStart, canStop, canEdit, canDelete } as const;
const provider = providerInfo({ containerConnections: engines, vmConnections: [machine] });

test.each([...engines, machine])(
  'each of three connections with one name has its own form: %#',
  async connection => {
    page.answer({
      telemetryPage: async () => {},
      getOsCpu: async () => 1,
      getOsMemory: async () => 1,
      getOsFreeDiskSize: async () => 1,
      getConfigurationValue: async (_key, scope) => JSON.stringify(scope),
    });
    // The setting is declared in the scope that `connectionScopes` gives for this kind, so it
    // applies to the connection under test.
    const scope = connection.connectionType === 'vm' ? 'VmConnection' : 'ContainerConnection';
    configurationProperties.set([
      { id: `${provider.id}.own`, title: '', parentId: '', type: 'string', description: 'Own', scope },
    ]);
    providerInfos.set([provider]);
    router.goto(getEditRoute(provider, connection));
    const screen = await render(RouteTableFrame, { path: '/preferences/*', Routes: SettingsRouteTable });
    await expect
      .element(screen.getByRole('textbox', { name: 'Own' }))
      .toHaveValue(JSON.stringify(connection));
  },
);
