/*
 * Goes through the YAML documents of a config file in order and answers with the first top-level
 * `name` that is a string, or with `kind` if there is none.
 */
import { readFile } from 'node:fs/promises';
import { toPlainData } from '@velkor-desktop/system/toPlainData';
import { parseAllDocuments } from 'yaml';

/** The name of the cluster that `kind` makes from the file. */
export async function getClusterNameFromConfigFile(configFilePath: string): Promise<string> {
  for (const document of parseAllDocuments(await readFile(configFilePath, 'utf-8'))) {
    const content = toPlainData(document);
    const name = typeof content === 'object' && content && 'name' in content ? content.name : undefined;
    if (typeof name === 'string') return name;
  }
  return 'kind';
}
