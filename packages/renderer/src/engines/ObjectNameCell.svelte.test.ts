/*
 * Compares pictures of the cell, since cut-off text is still in the DOM; the page's styles are
 * loaded for that.
 */
import '../page.css';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import ObjectNameCell from './ObjectNameCell.svelte';

test('tells objects of one name apart by the end of their detail, where there is little room', async () => {
  const draw = async (tag: string): Promise<string> => {
    const { baseElement, locator, unmount } = await render(ObjectNameCell, {
      object: { name: 'checkout', detail: `0123456789ab ${tag}`, open: () => {} },
    });
    // Too narrow for the whole detail. If its end were cut off, both tags would look the same.
    baseElement.style.width = '85px';
    const image = await locator.screenshot({ save: false });
    await unmount();
    return image;
  };
  expect(await draw('2.14.0')).not.toBe(await draw('2.14.1'));
});
