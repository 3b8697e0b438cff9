/*
 * Hands the order of the renderer's folders to a shared check that compares it with their imports.
 */
import { expectOrderOfFolders } from '@velkor-desktop/testing/expectOrderOfFolders';
import { test } from 'vitest';

// Position is what counts: "text" stands first, so it may import from no other folder, while "app"
// and "testing" come last.
test('a folder imports only from those that stand before it', () => {
  // From what all can use up to the frame around everything.
  expectOrderOfFolders(import.meta.dirname, [
    'text telemetry icons inputs context navigation stores dialogs configuration providers',
    'layouts markdown theme webviews actions labels editor terminal logs engines details',
    'extensions tasks statusbar toasts feedback prompts',
    'containers compose kubePlay pods containerList volumes secrets networks images manifests',
    'kubernetes troubleshooting preferences onboarding welcome dashboard',
    'app testing',
  ]);
});
