/** Types a text into the list's search field, as a user does. */
export async function measureKeys(page, text, aim = 'under 100 ms') {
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
  return {
    name: 'the slowest key in its search field',
    value: Math.max(...steps),
    unit: 'ms',
    aim,
  };
}
