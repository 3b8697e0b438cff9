/*
 * Renders the install button in a browser against a fake extensionInstallFromImage. The first test
 * keeps the callbacks that the fake receives and so plays the installer itself: it logs, fails and
 * ends when it wants. The second never gets as far as that call, as its image is blank.
 */
import '../testing/fakePage.ts';
import '../page.css';
import { beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-svelte';
import { page } from '../testing/fakePage.ts';
import InstallExtensionButton from './InstallExtensionButton.svelte';

const extension = {
  id: 'acme.tool',
  displayName: 'Tool',
  fetchable: true,
  fetchLink: ' registry.example.com/tool ',
  fetchVersion: '1.2.0',
};

beforeEach(() => {
  // Installing logs each line and error, which would clutter the test output. Vitest runs the
  // returned function after each test.
  for (const method of ['log', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  return () => vi.restoreAllMocks();
});

test('shows how far the installation is, and what went wrong', async () => {
  let [log, fail, end] = [(_line: string) => {}, (_error: string) => {}, () => {}];
  page.answer({
    extensionInstallFromImage: (_image, onLog, onError) => {
      [log, fail] = [onLog, onError];
      return new Promise(resolve => {
        end = resolve;
      });
    },
  });
  const oninstall = vi.fn();
  const screen = await render(InstallExtensionButton, { extension, oninstall });
  const button = screen.getByRole('button', { name: 'Install acme.tool Extension' });
  await button.click();
  expect(oninstall).toHaveBeenCalledExactlyOnceWith('acme.tool');
  expect(vi.mocked(window.extensionInstallFromImage).mock.calls[0]?.[0]).toBe('registry.example.com/tool');
  log('Downloading sha256:12.tar - 45% - (45/100)');
  // Has no percentage, so 45% must remain.
  log('Unpacking');
  await expect.element(screen.getByText('45%')).toBeVisible();
  // The progress has to outlive the component: a button rendered anew still shows 45%.
  await screen.unmount();
  const again = await render(InstallExtensionButton, { extension });
  await expect.element(again.getByText('45%')).toBeVisible();

  // The failure is reported first and the promise then resolves normally; the error must still be
  // there afterwards.
  fail('Not an extension');
  end();
  await expect.element(again.getByRole('button', { name: 'Install acme.tool Extension' })).not.toBeDisabled();
  await again.getByRole('img', { name: 'Error' }).hover();
  await expect.element(again.getByText('Not an extension')).toBeVisible();
});

test('an extension without an image says so', async () => {
  const screen = await render(InstallExtensionButton, { extension: { ...extension, fetchLink: ' ' } });
  await screen.getByRole('button').click();
  await screen.getByRole('img', { name: 'Error' }).hover();
  await expect.element(screen.getByText('No image to install')).toBeVisible();
});
