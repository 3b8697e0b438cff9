/*
 * Looks through the folders of built-in and extra extensions once, when the container creates the
 * object, and keeps the analyzed result. `findExtensions` settles on one place per sub-folder, and
 * `all` hands out what was found. Until `init` has ended, that list is empty.
 */
import { existsSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { inject, injectable, postConstruct } from 'inversify';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ExtensionAnalyzer } from '../ExtensionAnalyzer.ts';
import { ExtensionSources } from './ExtensionSources.ts';

/** Finds the extensions that are shipped with the application. */
@injectable()
export class BundledExtensionsScanner {
  #extensions: AnalyzedExtension[] = [];

  constructor(
    @inject(ExtensionAnalyzer) private readonly extensionAnalyzer: ExtensionAnalyzer,
    @inject(ExtensionSources) private readonly sources: ExtensionSources,
  ) {}

  @postConstruct()
  async init(): Promise<void> {
    const { builtIn, build, extra } = this.sources;
    // The order of the places is their priority. For a folder `foo` that is `foo` in the build
    // folder, if there is one, then `builtin/foo.cdix` inside it, then the same below
    // `packages/extension`.
    const folders = await Promise.all([
      findExtensions(builtIn, name => [
        ...(build ? [join(build, name)] : []),
        join(builtIn, name, 'builtin', `${name}.cdix`),
        join(builtIn, name, 'packages', 'extension', 'builtin', `${name}.cdix`),
      ]),
      extra
        ? findExtensions(extra, name => [join(extra, name, 'packages', 'extension'), join(extra, name)])
        : [],
    ]);
    this.#extensions = await this.extensionAnalyzer.analyzeExtensions(
      folders.flat().map(extensionPath => ({ extensionPath, removable: false, bundled: true })),
    );
  }

  all(): readonly AnalyzedExtension[] {
    return this.#extensions;
  }
}

/** For each sub-folder the first place of the extension where there is a manifest. */
async function findExtensions(root: string, placesOf: (name: string) => string[]): Promise<string[]> {
  // A missing root counts as one without extensions, since `readdir` would throw.
  if (!existsSync(root)) return [];
  const entries = await readdir(root, { withFileTypes: true });
  // A symbolic link isn't a directory for these entries, so linked folders are passed over.
  const names = entries.filter(entry => entry.isDirectory() && entry.name !== 'node_modules');
  return names.flatMap(({ name }) => {
    const place = placesOf(name).find(folder => existsSync(join(folder, 'package.json')));
    if (!place) console.warn(`Ignoring ${join(root, name)}, where no built extension was found`);
    return place ?? [];
  });
}
