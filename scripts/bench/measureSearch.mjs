import { measureKeys } from './measureKeys.mjs';
import { median } from './median.mjs';

const OPENINGS = 5;

/** Opens a list by its entry in the navigation, and types a text into its search field, as a user does. */
export async function measureSearch(page, { list, row, text, openingAim, keyAim }) {
  const navigation = page.getByRole('navigation');
  const times = [];
  for (let opening = 0; opening < OPENINGS; opening++) {
    await navigation.getByRole('link', { name: 'Dashboard' }).click();
    // The first opening after a start is the slowest.
    await page.reload();
    await navigation.getByRole('link', { name: list }).waitFor();
    await page.waitForTimeout(3000);
    times.push(await navigation.getByRole('link', { name: list }).evaluate(open, row));
  }
  return [
    {
      name: `opening the list of ${list.toLowerCase()}`,
      value: median(times),
      unit: 'ms',
      aim: openingAim,
    },
    await measureKeys(page, text, keyAim),
  ];
}

/** Runs in the page, since the way there takes as long as the list. */
async function open(link, row) {
  const isThere = () =>
    [...document.querySelectorAll('[role=row]')].some(shown => shown.textContent.includes(row));
  const start = performance.now();
  link.click();
  // The frame after the next begins once the next is drawn.
  do await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
  while (!isThere());
  return performance.now() - start;
}
