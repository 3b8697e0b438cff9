import { builtinModules } from 'node:module';
import { defineConfig } from 'vite';

/** The engine library's ways over SSH, TCP and BuildKit sessions, which are never taken and slow to load. */
const UNUSED = /^(docker-modem|protobufjs|@grpc\/.+)$/;

export default defineConfig({
  plugins: [
    {
      name: 'leave-out-unused',
      enforce: 'pre',
      resolveId: id => (UNUSED.test(id) ? '\0unused' : undefined),
      load: id => (id === '\0unused' ? 'export default {}' : undefined),
    },
  ],
  build: {
    ssr: 'src/index.ts',
    target: 'node24',
    sourcemap: true,
    rolldownOptions: {
      external: ['electron', '@napi-rs/keyring', /\.node$/],
      output: { entryFileNames: 'index.js' },
    },
  },
  ssr: { noExternal: true, external: [...builtinModules] },
});
