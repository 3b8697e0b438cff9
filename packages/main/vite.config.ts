import { builtinModules } from 'node:module';
import { compactCode } from '@velkor-desktop/api/build/compactCode';
import { defineConfig } from 'vite';

/** The engine library's ways over SSH, TCP and BuildKit sessions, which are never taken and slow to load. */
const UNUSED = /^(docker-modem|protobufjs|@grpc\/.+)$/;

/** Only its ways to log in are used, and neither its hundreds of classes nor the HTTP client that it brings along. */
const KUBERNETES_CLIENT = /@kubernetes\/client-node/;

export default defineConfig({
  plugins: [
    {
      name: 'leave-out-unused',
      enforce: 'pre',
      resolveId: (id, importer = '') => {
        const isUnused = UNUSED.test(id) || (id === 'undici' && KUBERNETES_CLIENT.test(importer));
        return isUnused ? '\0unused' : undefined;
      },
      load: id => (id === '\0unused' ? 'export default {}; export let Agent, ProxyAgent, fetch' : undefined),
    },
    compactCode(),
  ],
  build: {
    ssr: 'src/index.ts',
    target: 'node24',
    sourcemap: true,
    rolldownOptions: {
      treeshake: { moduleSideEffects: [{ test: KUBERNETES_CLIENT, sideEffects: false }] },
      external: ['electron', '@napi-rs/keyring', /\.node$/],
      output: { entryFileNames: 'index.js' },
    },
  },
  ssr: { noExternal: true, external: [...builtinModules] },
});
