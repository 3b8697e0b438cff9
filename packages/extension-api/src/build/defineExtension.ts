import { cp, glob, readFile } from 'node:fs/promises';
import { builtinModules } from 'node:module';
import { join } from 'node:path';
import type { Plugin, UserConfig } from 'vite';
import { compactCode } from './compactCode.ts';

const UNBUILT = ['node_modules', 'src', 'dist'];

interface ExtensionBuildOptions {
  /** The module that has `activate`. */
  entry?: string;
  /** Patterns of the files that go with the bundle, beside the manifest. */
  files?: string[];
}

/**
 * Builds an extension into a folder that the application can load: the manifest, the files that it needs, and one CommonJS
 * bundle where the manifest's `main` says. The folder is the extension's own, and so its Vite root.
 */
export async function defineExtension(
  folder: string,
  { entry = 'src/extension.ts', files = ['README.md', '**/*.{png,svg,woff2}'] }: ExtensionBuildOptions = {},
): Promise<UserConfig> {
  const { main }: { main: string } = JSON.parse(await readFile(join(folder, 'package.json'), 'utf-8'));
  return {
    plugins: [copyFiles(folder, ['package.json', ...files]), compactCode()],
    build: {
      ssr: entry,
      target: 'node24',
      sourcemap: true,
      rolldownOptions: {
        // What libraries have compiled for one system is there for speed only: they do without it.
        external: ['@velkor-desktop/api', /\.node$/],
        output: { format: 'cjs', entryFileNames: join(main), codeSplitting: false },
      },
    },
    // The application hands out these modules; all others are part of the bundle.
    ssr: { noExternal: true, external: [...builtinModules] },
  };
}

function copyFiles(folder: string, patterns: string[]): Plugin {
  return {
    name: 'copy-extension-files',
    async writeBundle({ dir }) {
      if (!dir) return;
      for await (const file of glob(patterns, { cwd: folder, exclude: path => UNBUILT.includes(path) })) {
        await cp(join(folder, file), join(dir, file));
      }
    },
  };
}
