/*
 * Checks that the header button of the expandable section opens and closes its body, that the
 * owner is told the new state each time, and that the body waits until the section is initialized.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { text } from '../testing/text.ts';
import Expandable from './Expandable.svelte';

const content = { title: text('System overview'), children: text('All is well') };

test('opens and closes its body and tells of each change', async () => {
  const onclick = vi.fn();
  const screen = await render(Expandable, { ...content, onclick });
  const header = screen.getByRole('button', { name: 'System overview' });
  const body = screen.getByRole('region', { name: 'System overview' });
  await expect.element(header).toHaveAttribute('aria-expanded', 'true');
  await expect.element(body).toHaveTextContent('All is well');

  await header.click();
  await expect.element(header).toHaveAttribute('aria-expanded', 'false');
  // A closed body is taken out of the document and not merely hidden.
  await expect.element(body).not.toBeInTheDocument();

  await header.click();
  await expect.element(body).toBeVisible();
  // The section starts open, so the first click reports false and the second true.
  expect(onclick.mock.calls).toEqual([[false], [true]]);
});

test('holds its body back until its owner knows the initial state', async () => {
  const screen = await render(Expandable, { ...content, initialized: false });
  // The header already says that it is expanded, although the body is still held back.
  await expect.element(screen.getByRole('button')).toHaveAttribute('aria-expanded', 'true');
  expect(screen.container.textContent).not.toContain('All is well');

  await screen.rerender({ initialized: true });
  await expect.element(screen.getByText('All is well')).toBeVisible();
});
