/*
 * Renders the name cell of a compose group with little width and compares where its two texts
 * land. The page's styles are loaded because the check rests on real layout.
 */
import '../page.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { ContainerGroupInfoTypeUI } from '../containers/ContainerInfoUI.ts';
import ContainerGroupNameCell from './ContainerGroupNameCell.svelte';

test('in a narrow window the kind of a group gives way to its name', async () => {
  const origin = { engineId: 'docker.a', engineName: 'Docker', engineType: 'docker' } as const;
  const screen = await render(ContainerGroupNameCell, {
    object: {
      ...origin,
      id: 'u1-shop',
      name: 'u1-shop',
      type: ContainerGroupInfoTypeUI.COMPOSE,
      containers: [],
      allContainersCount: 2,
    },
  });
  // Too narrow for both texts on one line; the one that wraps gets the greater `top`.
  screen.baseElement.style.width = '85px';
  const top = (text: string) => screen.getByText(text, { exact: true }).element().getBoundingClientRect().top;
  // What lacks room wraps out of sight.
  expect(top('u1-shop')).toBeLessThan(top('(compose)'));
});
