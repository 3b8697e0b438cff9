/*
 * Checks the content of product.json and answers its remote extensions. The outer shape is checked
 * first, with the entries left unknown; then each entry is checked by itself, so that an error can
 * tell its index.
 */
import { z } from 'zod';
import type { RemoteExtensionConfig } from '../../product/ProductConfiguration.ts';

const text = (name: string) => z.string(`must have ${name} property as a valid string`);
const Extension = z.object({ name: text('name'), oci: text('oci') }, 'is invalid');
const Product = z.object(
  {
    extensions: z.object(
      { remote: z.array(z.unknown(), 'object extensions do not have a valid remote array') },
      'extensions property is not an object',
    ),
  },
  'content is not object',
);

/** The extensions that the product has from elsewhere. Whoever builds a product of their own writes that file by hand. */
export function getRemoteExtensionFromProductJSON(content: unknown): RemoteExtensionConfig[] {
  const { extensions } = read(Product, content);
  return extensions.remote.map((entry, index) => read(Extension, entry, `extension at index ${index} `));
}

function read<T>(schema: z.ZodType<T>, content: unknown, place = ''): T {
  const { data, error } = schema.safeParse(content);
  // Only the first issue is told, after the place: `extension at index 0 ` and `must have oci
  // property as a valid string` make one sentence.
  if (error) throw new Error(`malformed product.json: ${place}${error.issues[0]?.message}`);
  return data;
}
