import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { containerConnectionInfo } from '../testing/providerRecords.ts';
import ContainerConnectionDropdown from './ContainerConnectionDropdown.svelte';

test('tells apart connections of one name', async () => {
  const connections = [
    containerConnectionInfo({ type: 'velkor' }),
    containerConnectionInfo({ type: 'docker' }),
  ];
  const onchange = vi.fn();
  const screen = await render(ContainerConnectionDropdown, { connections, value: connections[0], onchange });
  await screen.getByRole('button', { name: 'default' }).click();
  await screen.getByRole('button', { name: 'default' }).nth(2).click();
  expect(onchange).toHaveBeenCalledExactlyOnceWith(connections[1]);
});
