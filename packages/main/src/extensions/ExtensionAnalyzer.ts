/*
 * Reads an extension folder from disk into an `AnalyzedExtension`. The path is resolved first,
 * then the manifest is parsed and checked against its schema, and the readme is added if there is
 * one. Faults that still leave something to show end up in the record's `error`; those that leave
 * nothing make the analysis reject, which `analyzeExtensions` turns into a log entry.
 */
import { existsSync } from 'node:fs';
import { readFile, realpath } from 'node:fs/promises';
import { join } from 'node:path';
import { messageOf } from '@velkor-desktop/core-api/messageOf';
import { injectable } from 'inversify';
import { z } from 'zod';
import { AnalyzedExtension, type ExtensionFolder } from './AnalyzedExtension.ts';
import { type ExtensionManifest, ExtensionManifestSchema } from './manifest/ExtensionManifest.ts';
import { keepValidParts } from './manifest/keepValidParts.ts';

const REQUIRED = ['name', 'displayName', 'version', 'publisher', 'description'] as const;

/** Finds out what an extension folder holds. */
@injectable()
export class ExtensionAnalyzer {
  /** Fails when the folder or its manifest can't be read. A folder without a manifest gives a record with an error. */
  async analyzeExtension(folder: ExtensionFolder): Promise<AnalyzedExtension> {
    // This rejects for a folder that doesn't exist, so the record for a missing manifest is only
    // given for folders that do.
    const path = await realpath(folder.extensionPath);
    if (!existsSync(join(path, 'package.json'))) {
      const error = `Ignoring extension ${path} without package.json file`;
      console.warn(error);
      const unknown = '<unknown>';
      const manifest = { name: unknown, displayName: '', version: '', publisher: '', description: '' };
      return new AnalyzedExtension(folder, { manifest, path, readme: '', error });
    }

    const manifest = await this.loadManifest(path);
    // Goes by truthiness, so an empty text is as good as missing.
    const isComplete = REQUIRED.every(entry => manifest[entry]);
    const error = isComplete
      ? undefined
      : `Extension ${path} missing required manifest entry in package.json (${REQUIRED.join(', ')})`;
    if (error) console.warn(error);

    const readmePath = join(path, 'README.md');
    const readme = existsSync(readmePath) ? await readFile(readmePath, 'utf-8') : '';
    return new AnalyzedExtension(folder, { manifest, path, readme, error });
  }

  /** Leaves out the folders that can't be read. */
  async analyzeExtensions(folders: ExtensionFolder[]): Promise<AnalyzedExtension[]> {
    // One folder that fails must not cost the others their result, as it would with `Promise.all`.
    // The order of the folders is kept.
    const results = await Promise.allSettled(folders.map(folder => this.analyzeExtension(folder)));
    return results.flatMap(result => {
      if (result.status === 'fulfilled') return result.value;
      console.error('Something went wrong while trying to analyse an extension:', result.reason);
      return [];
    });
  }

  /** A manifest that breaks the rules is used as far as that goes. */
  async loadManifest(folder: string): Promise<ExtensionManifest> {
    const content = await readJson(join(folder, 'package.json'));
    const result = ExtensionManifestSchema.safeParse(content);
    if (result.success) return result.data;

    const problems = z.prettifyError(result.error);
    console.error(`Error while parsing manifest for extension ${folder}. ${problems}`);
    // Works on the raw content, as a failed parse gives no data. When nothing usable comes back,
    // the schema's complaints go into the error.
    const manifest = keepValidParts(ExtensionManifestSchema, content);
    if (!manifest) throw new Error(`The manifest of extension ${folder} isn't readable. ${problems}`);
    return manifest;
  }
}

async function readJson(path: string): Promise<unknown> {
  const text = await readFile(path, 'utf-8');
  try {
    return JSON.parse(text);
  } catch (cause: unknown) {
    // The parser's message doesn't say which file it was reading, so the path is put before it.
    throw new Error(`${path} isn't valid JSON. ${messageOf(cause)}`, { cause });
  }
}
