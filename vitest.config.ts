import { svelte } from '@sveltejs/vite-plugin-svelte';
import tailwindcss from '@tailwindcss/vite';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './packages/shell/src/browser/findBrowser.mjs';

export default defineConfig({
  test: {
    projects: [
      {
        // The application hands this module to extensions; in tests a fake takes its place.
        resolve: {
          alias: [{ find: /^@velkor-desktop\/api$/, replacement: '@velkor-desktop/api/testing/module' }],
        },
        test: {
          name: 'node',
          include: ['{packages,extensions}/*/src/**/*.test.ts'],
          exclude: ['**/*.svelte.test.ts'],
          sequence: { groupOrder: 0 },
        },
      },
      {
        plugins: [svelte(), tailwindcss()],
        test: {
          name: 'browser',
          include: ['packages/*/src/**/*.svelte.test.ts'],
          // After the others: what a page does in time depends on the processor being free.
          sequence: { groupOrder: 1 },
          maxWorkers: 4,
          testTimeout: 30_000,
          expect: { poll: { timeout: 5_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: findBrowser() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
