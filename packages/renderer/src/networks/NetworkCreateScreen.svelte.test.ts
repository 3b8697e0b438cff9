/*
 * Fills in the form for a new network across two routes and checks what reaches the engine. The
 * name is typed on the first route, the addresses on the second; the creation and the DNS servers
 * then arrive as two calls, the second with the id that the first answered with.
 */
import '../testing/fakePage.ts';
import { get } from 'svelte/store';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { router } from '../navigation/Router.ts';
import { providerInfos } from '../stores/providerInfos.ts';
import { page } from '../testing/fakePage.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import RouteTableFrame from '../testing/RouteTableFrame.svelte';

test('a new network gets the addresses and the DNS servers that were typed', async () => {
  const createNetwork = vi.fn(async () => ({ Id: 'n1', engineId: 'velkor.main' }));
  const updateNetwork = vi.fn(async () => {});
  const connection = containerConnectionInfo({ name: 'main', type: 'velkor' });
  providerInfos.set([providerInfo({ id: 'velkor', containerConnections: [connection] })]);
  page.answer({
    getNetworkDrivers: async () => ['bridge', 'macvlan'],
    createNetwork,
    updateNetwork,
    // Asked when the store reloads after the creation. It stays empty, so the name in the final
    // path can't come from the list.
    listNetworks: async () => [],
    telemetryPage: async () => {},
  });
  router.goto('/networks/create');
  const screen = await render(RouteTableFrame);
  await screen.getByPlaceholder('Network name').fill('shop');
  // The name has to outlive this change of route, or the creation would lack it.
  router.goto('/networks/create/advanced');
  await screen.getByLabelText('Subnet').fill('10.89.0.0/24');
  await screen.getByLabelText('DNS server 1').fill('9.9.9.9');
  // Adds a field that stays empty. Blank entries are dropped, so only one server is expected
  // below.
  await screen.getByRole('button', { name: 'Add DNS server' }).click();
  await screen.getByRole('button', { name: 'Create', exact: true }).click();

  // The checks after this one don't wait, so they rely on the path changing after both calls.
  await expect.poll(() => get(router).path).toBe('/networks/shop/velkor.main/summary');
  expect(createNetwork).toHaveBeenCalledWith(
    expect.objectContaining({ name: 'main' }),
    expect.objectContaining({
      Name: 'shop',
      IPAM: { Driver: 'default', Config: [{ Subnet: '10.89.0.0/24' }] },
    }),
  );
  expect(updateNetwork).toHaveBeenCalledWith('velkor.main', 'n1', ['9.9.9.9'], []);
});
