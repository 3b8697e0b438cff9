import { median } from './median.mjs';

const RUNS = 5;

/** Types a text into the list's search field several times, as a user does. */
export async function measureKeys(page, text, aim = 'under 100 ms') {
  const field = page.getByPlaceholder('Search');
  const slowest = [];
  for (let run = 0; run < RUNS; run++) {
    const steps = [];
    for (let length = 1; length <= text.length; length++) {
      steps.push(await field.evaluate(type, text.slice(0, length)));
      await page.waitForTimeout(100);
    }
    slowest.push(Math.max(...steps));
    await field.fill('');
    await page.waitForTimeout(300);
  }
  return { name: 'the slowest key in its search field', value: median(slowest), unit: 'ms', aim };
}

/** Runs in the page. */
async function type(input, text) {
  const start = performance.now();
  input.value = text;
  input.dispatchEvent(new Event('input', { bubbles: true }));
  // The frame after the next begins once the next is drawn.
  await new Promise(resolve => requestAnimationFrame(() => setTimeout(resolve)));
  return performance.now() - start;
}
