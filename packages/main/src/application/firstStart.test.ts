/*
 * Walks a first start from the welcome page to the dashboard, with a folder that holds nothing yet
 * as home. Each wait proves that one step has led to the next, and the settings are read at the
 * end.
 */
import { acmeExtension } from '@velkor-desktop/testing/acmeExtension';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { expect, test } from 'vitest';

test('a newcomer is welcomed, led through the set-up and brought to the dashboard', async () => {
  await RunningApplication.build();
  const application = await RunningApplication.create({}, await createTemporaryFolder());
  try {
    const page = await application.start('--extension-folder', acmeExtension);
    await page.getByRole('checkbox', { name: 'Enable telemetry' }).uncheck();
    await page.getByRole('checkbox', { name: 'Acme' }).waitFor();
    // Playwright evaluates this locator anew at each use, so a box that has been unchecked drops
    // out and the loop below ends once only Acme is left.
    const others = page.getByRole('checkbox', { name: /^(?!Acme)/, checked: true });
    while ((await others.count()) > 0) await others.first().click();
    await page.getByRole('button', { name: 'Start onboarding' }).click();
    await page.getByText(/^Create a /).waitFor();
    await page.getByRole('button', { name: 'Next Step' }).click();
    await page.getByText('The machine has 4 CPUs').waitFor();
    await page.getByRole('button', { name: 'Next Step' }).click();
    await page.getByRole('heading', { name: 'Dashboard' }).waitFor();
    // Proves that the choice made on the first page was written.
    await expect(application.readSettings()).resolves.toMatchObject({ 'telemetry.enabled': false });
  } finally {
    await application.dispose();
  }
});
