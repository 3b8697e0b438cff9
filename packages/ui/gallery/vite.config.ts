/*
 * Serves and builds the gallery with its own folder as root; `configFile: false` keeps the Svelte
 * plugin from looking for a config file.
 */
import { svelte } from '@sveltejs/vite-plugin-svelte';
import tailwindcss from '@tailwindcss/vite';
import { defineConfig } from 'vite';

export default defineConfig({
  root: import.meta.dirname,
  plugins: [svelte({ configFile: false }), tailwindcss()],
});
