import { measureKeys } from './measureKeys.mjs';

/** Opens a list by its entry in the navigation, and types a text into its search field, as a user does. */
export async function measureSearch(page, { list, row, text }) {
  const start = performance.now();
  await page.getByRole('navigation').getByRole('link', { name: list }).click();
  await page.getByText(row, { exact: true }).first().waitFor();
  const opened = performance.now() - start;
  return [
    { name: `opening the list of ${list.toLowerCase()}`, value: opened, unit: 'ms' },
    await measureKeys(page, text),
  ];
}
