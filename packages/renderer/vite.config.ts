/*
 * Builds the page with relative asset addresses, one stylesheet for all chunks, no module
 * preloading and no lowering of modern syntax.
 */
import { svelte } from '@sveltejs/vite-plugin-svelte';
import tailwindcss from '@tailwindcss/vite';
import { compileAhead } from '@velkor-desktop/ui/build/compileAhead';
import { defineConfig } from 'vite';

export default defineConfig({
  plugins: [svelte(), tailwindcss(), compileAhead()],
  // The shell gives the page its address.
  base: './',
  build: {
    target: 'esnext',
    modulePreload: false,
    cssCodeSplit: false,
  },
});
