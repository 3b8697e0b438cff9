import { tick } from 'svelte';
import { buildRoute } from '../navigation/buildRoute.ts';
import { lastPage } from '../navigation/pageTrail.ts';
import { router } from '../navigation/Router.ts';

/** Shows an extension that a link named, as if the user had come from the list of extensions; that list if it named none. */
export async function openExtensionDetails(extensionId: string): Promise<void> {
  try {
    await tick();
    if (!extensionId) {
      router.goto('/extensions');
      return;
    }
    router.goto(buildRoute('/extensions/details/:extensionId', { extensionId }));
    lastPage.set({ name: 'Extensions', path: '/extensions' });
  } catch (error: unknown) {
    console.error('Error while redirecting to extensions', error);
  }
}
