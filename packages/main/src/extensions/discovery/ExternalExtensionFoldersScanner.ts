/*
 * Reads the folders named by `--extension-folder` from the arguments once, when the container
 * creates the object, and keeps their analyzed extensions for `all`.
 */
import { parseArgs } from 'node:util';
import { inject, injectable, postConstruct } from 'inversify';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ExtensionAnalyzer } from '../ExtensionAnalyzer.ts';
import { ExtensionSources } from './ExtensionSources.ts';

/** Finds the extensions that the command line names. */
@injectable()
export class ExternalExtensionFoldersScanner {
  #extensions: AnalyzedExtension[] = [];

  constructor(
    @inject(ExtensionAnalyzer) private readonly extensionAnalyzer: ExtensionAnalyzer,
    @inject(ExtensionSources) private readonly sources: ExtensionSources,
  ) {}

  @postConstruct()
  async init(): Promise<void> {
    // The option may be repeated: `--extension-folder /a --extension-folder /b` gives both, in
    // that order. The arguments hold other options as well, and without `strict: false` an unknown
    // one would throw.
    const { values } = parseArgs({
      args: [...this.sources.argv],
      options: { 'extension-folder': { type: 'string', multiple: true } },
      strict: false,
    });
    // Without a folder after it, the option is only switched on.
    const folders = values['extension-folder']?.filter(value => typeof value === 'string') ?? [];
    // These are in development mode and can't be removed, as the command line decides on them.
    this.#extensions = await this.extensionAnalyzer.analyzeExtensions(
      folders.map(extensionPath => ({ extensionPath, removable: false, devMode: true })),
    );
  }

  all(): readonly AnalyzedExtension[] {
    return this.#extensions;
  }
}
