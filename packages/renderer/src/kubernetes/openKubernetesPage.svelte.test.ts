import '../testing/fakePage.ts';
import { expect, test } from 'vitest';
import { page } from '../testing/fakePage.ts';
import { openKubernetesPage } from './openKubernetesPage.ts';

test('tells why an object can not be shown', async () => {
  page.answer({
    navigateToRoute: async () => ({ error: { message: 'the extension has stopped' } }),
    showMessageBox: async () => ({ response: 'Dismiss' }),
  });
  await openKubernetesPage({ kind: 'Pod', name: 'web', namespace: 'default' });
  expect(window.navigateToRoute).toHaveBeenCalledWith('kubernetes', {
    kind: 'Pod',
    name: 'web',
    namespace: 'default',
  });
  expect(window.showMessageBox).toHaveBeenCalledWith(
    expect.objectContaining({ title: 'Unable to show Pod web', message: 'the extension has stopped' }),
  );
});
