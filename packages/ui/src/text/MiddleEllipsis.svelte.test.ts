/*
 * Compares screenshots of names, because a shortened name keeps its whole text and only its
 * drawing differs. `draw` returns a picture as base64, so equal strings mean equal pictures. Where
 * that can't tell enough, `readColumns` turns a picture into a row of marks, one for each column
 * of pixels.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-svelte';
import MiddleEllipsis from './MiddleEllipsis.svelte';

async function draw(text: string, width: string): Promise<string> {
  const { baseElement, locator, unmount } = await render(MiddleEllipsis, { text });
  baseElement.style.width = width;
  getSelection()?.selectAllChildren(baseElement);
  // What is selected, and so copied, has to be the whole name, however little of it is drawn.
  expect(getSelection()?.toString().trim()).toBe(text);
  // A highlighted selection would be in the picture.
  getSelection()?.removeAllRanges();
  const image = await locator.screenshot({ save: false });
  await unmount();
  return image;
}

test.each(['60px', '200px'])('tells names apart by their ends where there are %s', async width => {
  const checkout = await draw('registry.example.com/company/checkout-1 (a)', width);
  expect(await draw('registry.example.com/company/checkout-1 (b)', width)).not.toBe(checkout);
  // The middle gives way: "company" and "factory" look the same here.
  expect(await draw('registry.example.com/factory/checkout-1 (a)', width)).toBe(checkout);
});

test('leaves nothing out where there is just enough room', async () => {
  // Two swapped letters in the middle have to show.
  expect(await draw('db-main-01', 'max-content')).not.toBe(await draw('db-mian-01', 'max-content'));
});

/** Which columns of pixels a letter stands in, as a text. */
async function readColumns(image: string): Promise<string> {
  const answer = await fetch(`data:image/png;base64,${image}`);
  const bitmap = await createImageBitmap(await answer.blob());
  const { width, height } = bitmap;
  const context = new OffscreenCanvas(width, height).getContext('2d');
  context?.drawImage(bitmap, 0, 0);
  // A pixel's four bytes are read as one number, so a column of a single colour leaves one entry
  // in the set.
  const isBlank = (x: number): boolean =>
    new Set(new Uint32Array(context?.getImageData(x, 0, 1, height).data.buffer ?? [])).size === 1;
  return Array.from({ length: width }, (_, x) => (isBlank(x) ? ' ' : 'x')).join('');
}

test.each([
  ['checkout-service-production-europe-00001', '140px'],
  ['checkout-service-production-europe-00001', '160px'],
  ['checkout-service-production-europe-00001', '210px'],
  // Signs that don't begin a line of a text.
  ['test (unix:///run/user/1000/docker.sock)', '130px'],
  ['test (unix:///run/user/1000/docker.sock)', '150px'],
])('leaves no gap for what it leaves out of %s in %s, and each letter in its place', async (text, width) => {
  const columns = await readColumns(await draw(text, width));
  // The margins are trimmed off; between the letters, the widest run of blank columns may be five
  // pixels.
  expect(Math.max(...[...columns.trim().matchAll(/ +/g)].map(([gap]) => gap.length))).toBeLessThan(6);
  const whole = await readColumns(await draw(text, 'max-content'));
  expect(columns.slice(0, 24)).toBe(whole.slice(0, 24));
});
