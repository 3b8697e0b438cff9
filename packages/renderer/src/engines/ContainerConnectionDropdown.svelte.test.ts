import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { containerConnectionInfo } from '../testing/providerRecords.ts';
import ContainerConnectionDropdown from './ContainerConnectionDropdown.svelte';

test('tells apart connections of one name', async () => {
  const connections = [
    containerConnectionInfo({ type: 'velkor', displayName: 'Docker' }),
    containerConnectionInfo({ type: 'docker', displayName: 'Docker' }),
  ];
  const onchange = vi.fn();
  const screen = await render(ContainerConnectionDropdown, { connections, value: connections[0], onchange });
  await screen.getByRole('button', { name: 'Docker' }).click();
  await screen.getByRole('button', { name: 'Docker' }).nth(2).click();
  expect(onchange).toHaveBeenCalledExactlyOnceWith(connections[1]);
});
