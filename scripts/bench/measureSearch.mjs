/** Opens a list by its entry in the navigation, and types a text into its search field, as a user does. */
export async function measureSearch(page, { list, row, text }) {
  const start = performance.now();
  await page.getByRole('navigation').getByRole('link', { name: list }).click();
  await page.getByText(row, { exact: true }).first().waitFor();
  const opened = performance.now() - start;
  const field = page.getByPlaceholder('Search');
  const steps = [];
  for (let length = 1; length <= text.length; length++) {
    steps.push(
      await field.evaluate(
        async (input, text) => {
          const start = performance.now();
          input.value = text;
          input.dispatchEvent(new Event('input', { bubbles: true }));
          // The frame after the next begins once the next is drawn.
          await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
          return performance.now() - start;
        },
        text.slice(0, length),
      ),
    );
    await new Promise(resolve => setTimeout(resolve, 100));
  }
  await field.fill('');
  return [
    { name: `opening the list of ${list.toLowerCase()}`, value: opened, unit: 'ms' },
    {
      name: 'the slowest key in its search field',
      value: Math.max(...steps),
      unit: 'ms',
      aim: 'under 100 ms',
    },
  ];
}
