import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTemporaryFolder } from '../testing/createTemporaryFolder.ts';
import { RunningApplication } from '../testing/RunningApplication.ts';

const extension = join(import.meta.dirname, '..', 'testing', 'acmeExtension');

test('a newcomer is welcomed, led through the set-up and brought to the dashboard', async () => {
  await RunningApplication.build();
  const application = await RunningApplication.create({}, await createTemporaryFolder());
  try {
    const page = await application.start('--extension-folder', extension);
    await page.getByRole('checkbox', { name: 'Enable telemetry' }).uncheck();
    await page.getByRole('checkbox', { name: 'Acme' }).waitFor();
    const others = page.getByRole('checkbox', { name: /^(?!Acme)/, checked: true });
    while ((await others.count()) > 0) await others.first().click();
    await page.getByRole('button', { name: 'Start onboarding' }).click();
    await page.getByText(/^Create a /).waitFor();
    await page.getByRole('button', { name: 'Next Step' }).click();
    await page.getByText('The machine has 4 CPUs').waitFor();
    await page.getByRole('button', { name: 'Next Step' }).click();
    await page.getByRole('heading', { name: 'Dashboard' }).waitFor();
    await expect(application.readSettings()).resolves.toMatchObject({ 'telemetry.enabled': false });
  } finally {
    await application.dispose();
  }
});
