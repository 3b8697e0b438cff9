import { svelte } from '@sveltejs/vite-plugin-svelte';
import tailwindcss from '@tailwindcss/vite';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findBrowser } from './packages/shell/src/browser/findBrowser.mjs';
import { findForbiddenTests } from './scripts/test/findForbiddenTests.mjs';
import { LongestFirst } from './scripts/test/LongestFirst.mjs';

/** For how long a test waits for what it expects, in milliseconds; the whole `npm test` gives it more. */
const { TEST_PATIENCE = '2500' } = process.env;

const patience = Number(TEST_PATIENCE);

const patient = {
  env: { TEST_PATIENCE },
  setupFiles: ['./scripts/test/waitLonger.mjs'],
  testTimeout: 180_000,
  hookTimeout: 180_000,
  expect: { poll: { timeout: patience } },
};

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        // The application hands this module to extensions; in tests a fake takes its place.
        resolve: {
          alias: [{ find: /^@velkor-desktop\/api$/, replacement: '@velkor-desktop/api/testing/module' }],
        },
        test: {
          name: 'node',
          include: ['{packages,extensions}/*/src/**/*.test.ts', 'scripts/**/*.test.mjs'],
          exclude: ['**/*.svelte.test.ts', ...findForbiddenTests()],
          sequence: { groupOrder: 0 },
          ...patient,
          // A busy machine is no reason to take an address of `localhost` for dead.
          execArgv: [`--network-family-autoselection-attempt-timeout=${patience}`],
          setupFiles: [...patient.setupFiles, './scripts/test/hideSystemEngine.mjs'],
        },
      },
      {
        plugins: [svelte({ configFile: false }), tailwindcss()],
        // Vite looks for the packages to bundle from these on. One that it met later would reload the pages of running tests.
        optimizeDeps: { entries: ['packages/{ui,renderer}/src/**/*.{svelte,ts}'] },
        test: {
          name: 'browser',
          include: ['packages/*/src/**/*.svelte.test.ts'],
          // After the others: what a page does in time depends on the processor being free.
          sequence: { groupOrder: 1 },
          maxWorkers: 4,
          ...patient,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              actionTimeout: patience,
              launchOptions: { executablePath: findBrowser() },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
