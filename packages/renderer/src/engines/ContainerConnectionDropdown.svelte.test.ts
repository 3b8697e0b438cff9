/*
 * Checks how an engine is chosen, in the dropdown alone and in a form's field that follows the
 * store of providers.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { providerInfos } from '../stores/providerInfos.ts';
import { containerConnectionInfo, providerInfo } from '../testing/providerRecords.ts';
import ContainerConnectionDropdown from './ContainerConnectionDropdown.svelte';
import EngineChoice from './EngineChoice.svelte';

test('tells apart connections of one name', async () => {
  const connections = [
    containerConnectionInfo({ type: 'velkor', displayName: 'Docker' }),
    containerConnectionInfo({ type: 'docker', displayName: 'Docker' }),
  ];
  const onchange = vi.fn();
  const screen = await render(ContainerConnectionDropdown, { connections, value: connections[0], onchange });
  await screen.getByRole('button', { name: 'Docker' }).click();
  // Counted from 0, the buttons of this name are the trigger, the first entry and the second. The
  // connection itself is handed over, so equal names don't matter.
  await screen.getByRole('button', { name: 'Docker' }).nth(2).click();
  expect(onchange).toHaveBeenCalledExactlyOnceWith(connections[1]);
});

test('a form keeps its engine while that does not run, and says so', async () => {
  const show = (...names: string[]): void => {
    const connections = names.map(name => containerConnectionInfo({ name, displayName: name }));
    providerInfos.set([providerInfo({ containerConnections: connections })]);
  };
  show('near', 'far');
  const screen = await render(EngineChoice, {});
  const choice = screen.getByRole('button', { name: /^Container Engine/ });
  await choice.click();
  await screen.getByRole('button', { name: 'far', exact: true }).click();
  // Takes the chosen engine out of the store. The field must neither switch to "near", the only
  // one left, nor stay silent; once "far" is back, the alert goes and the choice is still the
  // same.
  show('near');
  await expect.element(choice).toHaveTextContent('far');
  await expect.element(screen.getByRole('alert')).toBeVisible();
  show('near', 'far');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(choice).toHaveTextContent('far');
});
