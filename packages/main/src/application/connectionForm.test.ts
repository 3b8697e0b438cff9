/*
 * Takes one provider from a failed check to a running engine through the window of the built
 * application, and checks that the form, its log and the terminal outlive navigation or a reload.
 * The steps build on each other, so their order matters.
 */
import { acmeExtension } from '@velkor-desktop/testing/acmeExtension';
import { RunningApplication } from '@velkor-desktop/testing/RunningApplication';
import { afterEach, beforeAll, expect, test } from 'vitest';

let application: RunningApplication;

beforeAll(() => RunningApplication.build());
afterEach(() => application.dispose());

test('a provider is installed, and the form for its first engine found again with its values and its log', async () => {
  application = await RunningApplication.create();
  // Written before the start, so that the form's first check fails and Retry has something to do.
  await application.writeSettings({ 'acme.isVirtualisationOn': false });
  const page = await application.start('--extension-folder', acmeExtension);
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Create new Acme engine' }).click();
  await page.getByText('Virtualisation is off').waitFor();
  await page.evaluate(`updateConfigurationValue('acme.isVirtualisationOn', true)`);
  await page.getByRole('button', { name: 'Retry' }).click();

  const name = page.getByRole('textbox', { name: 'Name', exact: true });
  // An emptied name must be refused before a valid one is accepted.
  await name.fill('');
  await page.getByText('A name is needed').waitFor();
  await name.fill('lasting');
  await name.press('Enter');
  await page.getByRole('button', { name: 'Cancel creation' }).waitFor();
  await page.getByRole('link', { name: 'Containers' }).click();
  await page.getByRole('button', { name: 'Toggle Task Manager' }).click();
  // The task leads back to the form that was left two steps ago, while the creation is still
  // running.
  await page.getByRole('button', { name: 'View action' }).click();

  await page.getByRole('button', { name: 'Cancel creation' }).waitFor();
  await expect(name.inputValue()).resolves.toBe('lasting');
  // The first one is for the provider's own log.
  await page.getByRole('button', { name: 'Show Logs' }).last().click();
  await page.getByText('Creating lasting').waitFor();
  // The creation stays pending until this command, which is why the form could be left and found
  // again meanwhile.
  await page.evaluate(`executeCommand('acme.finish')`);
  await page.getByRole('button', { name: 'Go back to resources' }).click();
  const cell = page.getByRole('region', { name: 'lasting' });
  await cell.getByText('Channel: stable').waitFor();

  await cell.getByRole('button', { name: 'Acme details' }).click();
  await page.getByRole('link', { name: 'Terminal' }).click();
  await page.getByText('acme>').waitFor();
  await page.keyboard.type('hello\r');
  await page.getByText('You said hello').waitFor();
  // The terminal's earlier output must come back without being typed again.
  await page.reload();
  await page.getByText('You said hello').waitFor();
});
