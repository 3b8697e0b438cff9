import { inject, injectable, postConstruct } from 'inversify';
import type { AnalyzedExtension } from '../AnalyzedExtension.ts';
import { ExtensionAnalyzer } from '../ExtensionAnalyzer.ts';
import { ExtensionSources } from './ExtensionSources.ts';

const OPTION = '--extension-folder';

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
    const folders: string[] = [];
    const words = this.sources.argv.values();
    for (const word of words) {
      const folder = word === OPTION ? words.next().value : undefined;
      if (folder) folders.push(folder);
    }
    this.#extensions = await this.extensionAnalyzer.analyzeExtensions(
      folders.map(extensionPath => ({ extensionPath, removable: false, devMode: true })),
    );
  }

  all(): readonly AnalyzedExtension[] {
    return this.#extensions;
  }
}
