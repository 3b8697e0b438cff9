/*
 * Runs the schema writer in a temporary folder: once without arguments, to check the default path
 * and the shape of the written JSON, and once with a relative output path, which has to be
 * refused.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { createTemporaryFolder } from '@velkor-desktop/testing/createTemporaryFolder';
import { expect, test } from 'vitest';
import { writeManifestSchema } from './writeManifestSchema.ts';

test('writes the schema for editors', async () => {
  const folder = await createTemporaryFolder();
  const path = await writeManifestSchema([], folder);
  expect(path).toBe(join(folder, 'schemas', 'extension-schema.json'));
  // Further properties are tolerated here, but `allOf` must have exactly two entries.
  expect(JSON.parse(await readFile(path, 'utf-8'))).toMatchObject({
    $schema: 'http://json-schema.org/draft-07/schema#',
    allOf: [
      {},
      { required: ['name', 'displayName', 'version', 'publisher', 'description'], additionalProperties: {} },
    ],
  });
  await expect(writeManifestSchema(['--output', 'schema.json'], folder)).rejects.toThrow(
    'the output path should be absolute',
  );
});
