/*
 * Renders the stage selection against a faked page and checks that a chosen stage is given up once
 * another Containerfile is shown.
 */
import '../../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../../testing/fakePage.ts';
import BuildTargetSelect from './BuildTargetSelect.svelte';

test('a stage is chosen for one file only', async () => {
  page.answer({
    // Only `/web` has the stage `tests`, so the choice has nothing to stand for in `/api`.
    containerfileGetInfo: async path => ({ targets: path === '/web' ? ['base', 'tests'] : ['base'] }),
  });
  const screen = await render(BuildTargetSelect, { props: { containerFilePath: '/web', target: 'tests' } });
  const choice = screen.getByRole('button', { name: /^Target/ });
  await expect.element(choice).toHaveTextContent('tests');
  await screen.rerender({ containerFilePath: '/api' });
  await expect.element(choice).toHaveTextContent('default (no target)');
});
