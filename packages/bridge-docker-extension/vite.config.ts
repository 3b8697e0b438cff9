import { defineConfig } from 'vite';

export default defineConfig({
  build: {
    target: 'chrome140',
    // One classic script: it runs before the page's own, where there are no modules.
    lib: {
      entry: 'src/index.ts',
      formats: ['iife'],
      name: 'bridgeDockerExtension',
      fileName: () => 'index.js',
    },
    minify: false,
    rolldownOptions: { external: ['electron'] },
  },
});
