import { createTestProviderRegistry } from './createTestProviderRegistry.ts';

/** A provider `x` of the extension `me.x`, with the internal id 0, in the application's own registry. */
export async function createTestProvider() {
  const parts = await createTestProviderRegistry();
  const provider = parts.registry.createProvider('me.x', 'X', { id: 'x', name: 'X', status: 'installed' });
  return { ...parts, provider };
}
