import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import MiddleEllipsis from './MiddleEllipsis.svelte';

async function draw(text: string, width: string): Promise<string> {
  const { baseElement, locator, unmount } = await render(MiddleEllipsis, { text });
  baseElement.style.width = width;
  getSelection()?.selectAllChildren(baseElement);
  expect(getSelection()?.toString().trim()).toBe(text);
  getSelection()?.removeAllRanges();
  const image = await locator.screenshot({ save: false });
  await unmount();
  return image;
}

test.each(['60px', '200px'])('tells names apart by their ends where there are %s', async width => {
  const checkout = await draw('registry.example.com/company/checkout-1 (a)', width);
  expect(await draw('registry.example.com/company/checkout-1 (b)', width)).not.toBe(checkout);
  expect(await draw('registry.example.com/factory/checkout-1 (a)', width)).toBe(checkout);
});

test('leaves nothing out where there is just enough room', async () => {
  expect(await draw('db-main-01', 'max-content')).not.toBe(await draw('db-mian-01', 'max-content'));
});
