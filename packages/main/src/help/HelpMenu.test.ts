/*
 * Checks how configured entries become menu items, by calling the handler registered for the
 * channel and by counting the items of the real product.
 */
import { expect, test, vi } from 'vitest';
import { product } from '../product/product.ts';
import { HelpMenu } from './HelpMenu.ts';

test('offers commands and links, and headings that do nothing', () => {
  const ipcHandle = vi.fn();
  const items = [
    { icon: 'a', title: 'Both', tooltip: 'first', command: 'help', link: 'https://example.com' },
    { icon: 'b', title: 'Link', link: 'https://example.com' },
    { icon: 'c', title: 'Heading' },
  ];
  new HelpMenu(ipcHandle, { helpMenu: { items } }).init();
  const [channel, handler] = ipcHandle.mock.calls[0] ?? [];
  expect(channel).toBe('help-menu:getItems');
  // Kind 1 is a command and 0 a link, and the command wins where both are given. toEqual skips
  // undefined fields, so a missing tooltip or action needn't be listed.
  expect(handler()).toEqual([
    { icon: 'a', title: 'Both', tooltip: 'first', action: { kind: 1, parameter: 'help' }, enabled: true },
    { icon: 'b', title: 'Link', action: { kind: 0, parameter: 'https://example.com' }, enabled: true },
    { icon: 'c', title: 'Heading', enabled: false },
  ]);
});

test('has one heading in this product', () => {
  const items = new HelpMenu(vi.fn(), product).getItems();
  expect(items).toHaveLength(8);
  expect(items.filter(({ enabled }) => !enabled).map(({ title }) => title)).toEqual(['Community']);
});
